#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Asks before creatures go, and tells what they bring.
class ExileRuvoConfirmHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::ExileRuvoConfirmHUD;
    /// Their uids.
    static constexpr DataKey<std::vector<std::string>> kRuvo{"ruvoList"};

    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    host::Part<UIButton> btnYes{this, "Bg/Buttons/BtnYes"};
    host::Part<UIButton> btnNo{this, "Bg/Buttons/BtnNo"};
    host::Part<UIText> txtCoin{this, "Bg/GameObject/MoneyGroup/Coin"};
    std::array<host::Part<host::RectTransform>, 3> ruvoGroup{{{this, "Bg/GameObject/Ruvo0"},
                                                              {this, "Bg/GameObject/Ruvo1"},
                                                              {this, "Bg/GameObject/Ruvo2"}}};
    std::vector<host::Ref<GameCharacterGridViewItemCell>> ruvoIcons;
    std::vector<std::string> currentRuvoUID;
};

/// The coins for these creatures of the player's.
int32_t GetReleaseTotal(const std::vector<std::string>& uids);
/// Lets them go for good.
void SendRelease(const std::vector<std::string>& uids);

}  // namespace ruvo
