#include "app/menu/GameSettingHUD.h"

#include "app/GraphicManager.h"
#include "app/model/LocalDataMgr.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "ui/popups/RequirmentChecker.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void GameSettingHUD::OnCreated() {
    HUD::OnCreated();
    tgLang = languageGroup->GetAllInChildren<host::Toggle>();
    for (std::size_t i = 0; i < tgLang.size(); ++i) {
        Listen(tgLang[i]->ValueChanged, [this, i](bool isOn) {
            if (isOn) currentLang = static_cast<LanguageMgr::LanguageType>(i);
        });
    }
    for (host::Slider* const slider : {&*bgmSlider, &*sfxSlider}) {
        Listen(slider->ValueChanged,
               [this, slider](float volume) { OnVolumeChanged(*slider, volume); });
    }
    Listen(tgGlobalInvite[0]->ValueChanged,
           [](bool isOn) { Service<LobbyController>().SetIsGlobalInviteOn(isOn); });
    Listen(btnConfirm->Clicked, [this] {
        ApplySetting();
        Dismiss();
    });
}

void GameSettingHUD::Show() {
    HUD::Show();
    const auto& settings = LocalDataMgr::Instance();
    bgmSlider->SetValue(settings.BgmVolume);
    sfxSlider->SetValue(settings.SfxVolume);
    (settings.Notification ? tgNoticeOn : tgNoticeOff)->SetIsOn(true);
    const auto quality = GraphicManager::Instance().GetCurrentQualityLevel();
    tgVfx[static_cast<std::size_t>(quality)]->SetIsOn(true);
    currentLang = Service<LanguageMgr>().getLanguage();
    tgLang.at(static_cast<std::size_t>(currentLang))->SetIsOn(true);
    tgGlobalInvite[settings.IsGlobalInviteOn ? 0 : 1]->SetIsOn(true);
}

void GameSettingHUD::OnDisabled() {
    auto* const soundManager = SoundManager::TryGetInstance();
    if (!soundManager) return;
    const auto& settings = LocalDataMgr::Instance();
    soundManager->SetSoundEffectVolume(settings.SfxVolume);
    soundManager->SetBgmVolume(settings.BgmVolume);
    Service<LobbyController>().SetIsGlobalInviteOn(settings.IsGlobalInviteOn);
}

void GameSettingHUD::OnVolumeChanged(const host::Slider& slider, float volume) const {
    auto& soundManager = SoundManager::Instance();
    &slider == &*bgmSlider ? soundManager.SetBgmVolume(volume)
                           : soundManager.SetSoundEffectVolume(volume);
}

void GameSettingHUD::ApplySetting() {
    auto& settings = LocalDataMgr::Instance();
    settings.SfxVolume = sfxSlider->Value();
    settings.BgmVolume = bgmSlider->Value();
    settings.Notification = tgNoticeOn->IsOn();
    Service<LanguageMgr>().setLanguage(currentLang);
    using enum GraphicManager::QualityLevel;
    GraphicManager::Instance().SetQualityLevel(tgVfx[0]->IsOn()   ? LOW
                                               : tgVfx[2]->IsOn() ? HIGH
                                                                  : MID);
    settings.IsGlobalInviteOn = tgGlobalInvite[0]->IsOn();
}

void AccountEditHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { SubmitName(); });
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Listen(Me().OnPlayerNameChanged, [this](const std::string& name) { inputName->SetText(name); });
}

void AccountEditHUD::Show() {
    HUD::Show();
    inputName->SetText(Me().Alias());
    inputName->Focus();
}

void AccountEditHUD::SubmitName() {
    const std::string& name = inputName->GetText();
    if (!RequirmentChecker::CheckPlayerName(name)) return;
    Me().SendChangeNameRequest(name);
    Dismiss();
}

}  // namespace ruvo
