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
    tgLang = languages->GetAllInChildren<host::Toggle>();
    for (std::size_t i = 0; i < tgLang.size(); ++i) {
        Listen(tgLang[i]->ValueChanged, [this, i](bool isOn) {
            if (isOn) currentLang = static_cast<LanguageMgr::LanguageType>(i);
        });
    }
    for (host::Slider* const slider : {&*bgmSlider, &*sfxSlider}) {
        Listen(slider->ValueChanged, [this, slider](float v) { OnVolumeChanged(*slider, v); });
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
    const auto& stored = LocalDataMgr::Instance();
    bgmSlider->SetValue(stored.BgmVolume);
    sfxSlider->SetValue(stored.SfxVolume);
    (stored.Notification ? tgNoticeOn : tgNoticeOff)->SetIsOn(true);
    const auto quality = GraphicManager::Instance().GetCurrentQualityLevel();
    tgVfx[static_cast<std::size_t>(quality)]->SetIsOn(true);
    currentLang = Service<LanguageMgr>().getLanguage();
    tgLang.at(static_cast<std::size_t>(currentLang))->SetIsOn(true);
    tgGlobalInvite[stored.IsGlobalInviteOn ? 0 : 1]->SetIsOn(true);
}

void GameSettingHUD::OnDisabled() {
    auto* const sounds = SoundManager::TryGetInstance();
    if (!sounds) return;
    const auto& stored = LocalDataMgr::Instance();
    sounds->SetSoundEffectVolume(stored.SfxVolume);
    sounds->SetBgmVolume(stored.BgmVolume);
    Service<LobbyController>().SetIsGlobalInviteOn(stored.IsGlobalInviteOn);
}

void GameSettingHUD::OnVolumeChanged(const host::Slider& slider, float v) const {
    auto& sounds = SoundManager::Instance();
    &slider == &*bgmSlider ? sounds.SetBgmVolume(v) : sounds.SetSoundEffectVolume(v);
}

void GameSettingHUD::ApplySetting() {
    auto& stored = LocalDataMgr::Instance();
    stored.SfxVolume = sfxSlider->Value();
    stored.BgmVolume = bgmSlider->Value();
    stored.Notification = tgNoticeOn->IsOn();
    Service<LanguageMgr>().setLanguage(currentLang);
    using enum GraphicManager::QualityLevel;
    GraphicManager::Instance().SetQualityLevel(tgVfx[0]->IsOn()   ? LOW
                                               : tgVfx[2]->IsOn() ? HIGH
                                                                  : MID);
    stored.IsGlobalInviteOn = tgGlobalInvite[0]->IsOn();
}

void AccountEditHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { Confirm(); });
    if (!Service<ProfileManager>().IsSignedIn()) return;
    Listen(Me().OnPlayerNameChanged, [this](const std::string& name) { inputName->SetText(name); });
}

void AccountEditHUD::Show() {
    HUD::Show();
    inputName->SetText(Me().Alias());
    inputName->Focus();
}

void AccountEditHUD::Confirm() {
    const std::string& name = inputName->GetText();
    if (!RequirmentChecker::CheckName(name)) return;
    Me().SendChangeNameRequest(name);
    Dismiss();
}

}  // namespace ruvo
