#pragma once

#include <array>
#include <map>
#include <vector>

#include "battle/hud/BattleUIActionQCharIcon.h"
#include "battle/rules/playback/BattleActionMgr.h"
#include "core/Spares.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"

namespace ruvo {

/// Hears when the order of actions stands there and when it is merged.
class IBattleUIActionQ {
public:
    virtual ~IBattleUIActionQ() = default;
    virtual void OnAddActionEnd() = 0;
    virtual void OnCombineActionEnd() = 0;
};

/// Shows the order in which a round is played, from the top down. What one side does in a row
/// becomes one action before the eyes of the player.
class BattleUIActionQ final : public host::Component {
public:
    void OnCreated() override;

    void SetHandler(IBattleUIActionQ* h) { handler = h; }
    /// `combine` are the places in the queue that are merged, each list in a row.
    void CacheData(std::vector<BattleActionClipData> add,
                   std::vector<std::vector<int32_t>> combine);
    void PlayAddAction();
    void PlayCombineAction();
    /// Marks the actions that are played now.
    void PlayActiveIcon(const BattleActionGroupData& group);
    /// The first clip of a group or the second, by which the other side answers.
    void ActiveIcon(int32_t idx, const BattleActionGroupData& group);
    void Reset();

private:
    using Icon = BattleUIActionQCharIcon;

    Icon& NewIcon();
    Icon& CreateCharAction(int32_t key);
    void ReturnPool(int32_t key);
    /// The species of a side's first living creature, or -1.
    static int32_t GetTeamLeaderPid(Def::TeamSide side);
    void MoveCombineAction(const std::vector<int32_t>& places);
    void OnCombineAnimEnd();

    host::Ref<IBattleUIActionQ> handler;
    std::vector<BattleActionClipData> addData;
    std::vector<std::vector<int32_t>> combineData;

    /// By their places in the queue.
    std::map<int32_t, host::Ref<Icon>> inUseIcon;
    Spares<Icon> spareIcons;
    std::vector<host::TweenHandle> merges;
    int32_t combineAnimCount = 0;
    std::array<int32_t, 2> activingIcon{-1, -1};
    int32_t lastActivingIconIdx = -1;

    host::Part<host::RectTransform> container{this, "Containner"};
};

}  // namespace ruvo
