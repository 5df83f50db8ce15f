#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup for language, sound, graphics, notification and duel invitation settings. Settings are
/// stored when the player confirms. Until then, changes to the volume and duel invitations are
/// applied as a preview.
class GameSettingHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::GameSettingHUD;

    void OnCreated() override;
    void Show() override;
    /// Ends the preview by applying the stored settings.
    void OnDisabled() override;

private:
    void OnVolumeChanged(const host::Slider& slider, float v) const;
    void ApplySetting();

    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
    host::Part<host::Toggle> tgNoticeOn{this, "Bg/Content/NoticeGroup/TgGroup/tgOpen"};
    host::Part<host::Toggle> tgNoticeOff{this, "Bg/Content/NoticeGroup/TgGroup/tgClose"};
    host::Part<host::Toggle> tgVfx[3] = {{this, "Bg/Content/VfxGroup/TgGroup/tgLow"},
                                         {this, "Bg/Content/VfxGroup/TgGroup/tgMid"},
                                         {this, "Bg/Content/VfxGroup/TgGroup/tgHigh"}};
    /// The on and off toggles.
    host::Part<host::Toggle> tgGlobalInvite[2] = {
        {this, "Bg/Content/GlobalInviteGroup/TgGroup/tgOpen"},
        {this, "Bg/Content/GlobalInviteGroup/TgGroup/tgClose"}};
    host::Part<host::Slider> bgmSlider{this, "Bg/Content/BgmGroup/SettingSlider"};
    host::Part<host::Slider> sfxSlider{this, "Bg/Content/SfxGroup/SettingSlider"};
    host::Part<host::Node> languages{this, "Bg/Content/LangGroup/TgGroup"};
    /// In the order of `LanguageType`.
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
    void Confirm();

    host::Part<host::InputField> inputName{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
};

}  // namespace ruvo
