#pragma once

#include "definitions/rows/Dungeons.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// A popup that lists a dungeon level's rewards: first-clear rewards, fixed rewards and random
/// drops.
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

    host::Part<host::RectTransform> view{this, "bg/View"};
    host::Part<host::RectTransform> content{this, "bg/View/Content"};
    host::Part<host::Node> firstRewardGroup{this, "bg/View/Content/FirstRewardGroup"};
    host::Part<host::Node> firstReward{this, "bg/View/Content/FirstRewardGroup/Container"};
    host::Part<UIText> txtExp{this, "bg/View/Content/FixRewardGroup/Exp/content"};
    host::Part<UIText> txtCoin{this, "bg/View/Content/FixRewardGroup/Coin/content"};
    host::Part<host::Node> randomRewardGroup{this, "bg/View/Content/RandomRewardGroup"};
    host::Part<host::RectTransform> randomRewardContainer{
        this, "bg/View/Content/RandomRewardGroup/Items"};
};

}  // namespace ruvo
