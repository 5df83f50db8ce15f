#pragma once

#include "definitions/rows/Dungeons.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// What a level can give: for the first victory, for each one, and with some luck.
class HUDDungeonRewardInfo : public HUD {
public:
    static constexpr auto kTemplate = Def::DungeonRewardInfoHUD;
    static constexpr DataKey<const DungeonLevelData*> kDungeon{"kDungeon"};

    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void RefreshFirstReward();
    void RefreshFixReward();
    void RefreshRandomReward();

    const DungeonLevelData* level = nullptr;

    host::Part<host::Node> firstGroup{this, "bg/Content/FirstRewardGroup"};
    host::Part<host::Node> firstReward{this, "bg/Content/FirstRewardGroup/Container"};
    host::Part<UIText> txtExp{this, "bg/Content/FixRewardGroup/Exp/content"};
    host::Part<UIText> txtCoin{this, "bg/Content/FixRewardGroup/Coin/content"};
    host::Part<host::Node> randomGroup{this, "bg/Content/RandomRewardGroup"};
    host::Part<host::RectTransform> randomReward{this, "bg/Content/RandomRewardGroup/Items"};
};

}  // namespace ruvo
