#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A confirmation popup for releasing creatures in return for coins.
class ExileRuvoConfirmHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::ExileRuvoConfirmHUD;
    /// The `setData` key for the UIDs of the creatures to release.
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

/// Returns the total number of coins received for releasing the creatures. Ignores creatures that
/// the player doesn't own.
int32_t GetTotalReleaseValue(const std::vector<std::string>& uids);
/// Sends a request to release the creatures permanently.
void SendReleaseRequest(const std::vector<std::string>& uids);

}  // namespace ruvo
