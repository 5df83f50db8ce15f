#pragma once

#include <functional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Creatures.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup for speeding up the hatching of an egg or the release of a captive creature.
class HatchBoostHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::HatchBoostHUD;
    /// Key for the ID of the item that represents the egg or captive creature.
    static constexpr DataKey<int32_t> kItemId{"itemId"};
    /// Key for the price in gems. If not set, the player can't pay with gems.
    static constexpr DataKey<int32_t> kBoostGem{"boostGem"};
    static constexpr DataKey<Def::SoundID> kGemBtnSound{"kGemBtnSound"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

    /// Called with the selected boost after the popup closes.
    std::function<void(Def::HatchBoostType)> boostCallback;

private:
    void SelectBoost(Def::HatchBoostType type);
    void RefreshIcon(int32_t itemId);
    void UpdateGemText(std::optional<int32_t> gems);

    host::Ref<GameCharacterGridViewItemCell> icon;
    host::Part<host::RectTransform> iconLocator{this, "Bg/Content/IconLocator"};
    host::Part<UIButton> btnGem{this, "Bg/Buttons/Gems/BtnGem"};
    host::Part<UIButton> btnVideo{this, "Bg/Buttons/Video/BtnVideo"};
    host::Part<host::Image> imgGem{this, "Bg/Buttons/Gems/Icon"};
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIText> txtGem{this, "Bg/Buttons/Gems/txtCost"};
    host::Part<UIText> txtGemLabel{this, "Bg/Buttons/Gems/UIText"};
    host::Part<UIText> videoLabel{this, "Bg/Buttons/Video/UIText"};
};

}  // namespace ruvo
