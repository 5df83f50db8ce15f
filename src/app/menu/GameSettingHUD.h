#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Language, sound, graphics and what may disturb the player. Everything counts once it is
/// confirmed; until then volumes and calls to duels can be tried.
class GameSettingHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::GameSettingHUD;

    void OnCreated() override;
    void Show() override;
    /// However it goes, the stored volumes are heard again.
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
    /// On and off.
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

/// Lets the player choose another name.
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
