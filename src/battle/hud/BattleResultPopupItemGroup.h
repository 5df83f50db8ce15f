#pragma once

#include <array>
#include <functional>
#include <vector>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Battles.h"
#include "host/motion/Particles.h"

namespace ruvo {

/// A reward item and its quantity.
struct BattleResultItem {
    int32_t ItemID = 0, Quantity = 0;

    bool operator==(const BattleResultItem&) const = default;
};

/// The first page of the result popup: the rewards.
class BattleResultPopupItemGroup : public host::Component {
public:
    void OnCreated() override;

    /// Shows the rewards and calls `onComplete` before returning.
    void SetData(const std::vector<BattleResultItem>& items, Def::GameBattleMode mode,
                 Def::RewardMask mask, const std::function<void()>& onComplete);

    host::RectTransform& rectTran() const { return *host::RectTransform::Of(&GetNode()); }

private:
    /// Scales the rewards down to fit within `maxHeight`.
    void FitRewards(float maxHeight);
    void EmitTrophyParticles(const std::vector<BattleResultItem>& items);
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

/// A grid cell for a reward and its quantity.
class BattleResultPopupGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void SetData(int32_t itemId, int32_t count);

private:
    /// Plays the reward's bounce-in animation.
    void PlayAnimationTrophy(host::RectTransform& target);

    host::Part<UIText> txtCount{this, "Count/Text"};
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<GameCharacterGridViewItemCell> itemIcon;
};

}  // namespace ruvo
