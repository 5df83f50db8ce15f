#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The settings popup. Changes are saved when the player confirms them. The volume and the
/// setting for random duels change immediately, but are reverted unless the player confirms.
class GameSettingHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::GameSettingHUD;

    void OnCreated() override;
    void Show() override;
    /// Reverts unconfirmed changes by restoring the saved settings.
    void OnDisabled() override;

private:
    void OnVolumeChanged(const host::Slider& slider, float volume) const;
    void ApplySetting();

    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
    host::Part<host::Toggle> tgNoticeOn{this, "Bg/Content/NoticeGroup/TgGroup/tgOpen"};
    host::Part<host::Toggle> tgNoticeOff{this, "Bg/Content/NoticeGroup/TgGroup/tgClose"};
    host::Part<host::Toggle> tgVfx[3] = {{this, "Bg/Content/VfxGroup/TgGroup/tgLow"},
                                         {this, "Bg/Content/VfxGroup/TgGroup/tgMid"},
                                         {this, "Bg/Content/VfxGroup/TgGroup/tgHigh"}};
    /// The toggles that turn invitations to random duels on and off.
    host::Part<host::Toggle> tgGlobalInvite[2] = {
        {this, "Bg/Content/GlobalInviteGroup/TgGroup/tgOpen"},
        {this, "Bg/Content/GlobalInviteGroup/TgGroup/tgClose"}};
    host::Part<host::Slider> bgmSlider{this, "Bg/Content/BgmGroup/SettingSlider"};
    host::Part<host::Slider> sfxSlider{this, "Bg/Content/SfxGroup/SettingSlider"};
    host::Part<host::Node> languageGroup{this, "Bg/Content/LangGroup/TgGroup"};
    /// The language toggles, indexed by `LanguageType`.
    std::vector<host::Toggle*> tgLang;
    LanguageMgr::LanguageType currentLang{};
};

/// The popup for changing the player's name.
class AccountEditHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::AccountEditHUD;

    void OnCreated() override;
    void Show() override;

private:
    void SubmitName();

    host::Part<host::InputField> inputName{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
};

}  // namespace ruvo
