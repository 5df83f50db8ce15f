#pragma once

#include <array>
#include <functional>
#include <vector>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Battles.h"
#include "host/motion/Particles.h"

namespace ruvo {

/// One thing that a victory brings.
struct BattleResultItem {
    int32_t ItemID = 0, Quantity = 0;

    bool operator==(const BattleResultItem&) const = default;
};

/// The result's first page: what the player gets, and the stars of a dungeon.
class BattleResultPopupItemGroup : public host::Component {
public:
    void OnCreated() override;

    /// Reports at once, since nothing of the page keeps the player waiting.
    void SetData(const std::vector<BattleResultItem>& items, Def::GameBattleMode mode,
                 Def::RewardMask mask, const std::function<void()>& onComplete);

    host::RectTransform& rectTran() const { return *host::RectTransform::Of(&GetNode()); }

private:
    /// Shows all rewards in so much height.
    void FitRewards(float room);
    void EmitTrophies(const std::vector<BattleResultItem>& items);
    void RefreshStar();

    std::array<bool, 3> starActive{};
    host::Part<host::RectTransform> itemLayout{this, "ItemLayout"};
    host::Part<host::Node> rectStarGroup{this, "StarGroup"};
    std::array<host::Part<host::Node>, 3> imgStars{
        {{this, "StarGroup/0/Image"}, {this, "StarGroup/1/Image"}, {this, "StarGroup/2/Image"}}};
    host::Ref<host::Particles> trophyEffect;

public:
    static constexpr auto fields =
        Fields(Field("trophyEffect", &BattleResultPopupItemGroup::trophyEffect));
};

/// A reward, with its count.
class BattleResultPopupGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void SetData(int32_t itemId, int32_t count);

private:
    /// Lets it pop up to its own size.
    void PlayAnimationTrophy(host::RectTransform& target);

    host::Part<UIText> txtCount{this, "Count/Text"};
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<GameCharacterGridViewItemCell> itemIcon;
};

}  // namespace ruvo
