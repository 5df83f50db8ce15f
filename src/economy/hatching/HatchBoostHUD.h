#pragma once

#include <functional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Creatures.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup for hatching an egg or releasing a captive sooner, by paying gems or watching a video.
class HatchBoostHUD final : public HUD {
public:
    static constexpr auto kTemplate = Def::HatchBoostHUD;
    /// The item that represents the egg or creature.
    static constexpr DataKey<int32_t> kItemId{"itemId"};
    /// The price in gems. If it isn't set, the player can't pay with gems.
    static constexpr DataKey<int32_t> kBoostGem{"boostGem"};
    static constexpr DataKey<Def::SoundID> kGemBtnSound{"kGemBtnSound"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

    /// Called with the player's choice, after the popup has closed.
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
    host::Part<UIText> txtVideoLabel{this, "Bg/Buttons/Video/UIText"};
};

}  // namespace ruvo
