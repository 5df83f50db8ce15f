#pragma once

#include <array>
#include <map>
#include <vector>

#include "battle/hud/BattleUIActionQCharIcon.h"
#include "battle/rules/playback/BattleActionMgr.h"
#include "core/NodePool.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"

namespace ruvo {

/// A listener for the end of `BattleUIActionQ` animations.
class IBattleUIActionQ {
public:
    virtual ~IBattleUIActionQ() = default;
    virtual void OnAddActionEnd() = 0;
    virtual void OnCombineActionEnd() = 0;
};

/// The display of a round's action queue. Consecutive actions of the same side are merged with an
/// animation.
class BattleUIActionQ final : public host::Component {
public:
    void OnCreated() override;

    void SetHandler(IBattleUIActionQ* h) { handler = h; }
    /// Sets the actions to show. Each list in `combine` contains the indices of consecutive actions
    /// to merge.
    void CacheData(std::vector<BattleActionClipData> add,
                   std::vector<std::vector<int32_t>> combine);
    void PlayAddAction();
    void PlayCombineAction();
    /// Highlights the actions that are being played.
    void HighlightActions(const BattleActionGroupData& group);
    /// Highlights one action of a group: the first action if `idx` is 0, or the other side's
    /// response if it is 1.
    void ActiveIcon(int32_t idx, const BattleActionGroupData& group);
    void Reset();

private:
    using Icon = BattleUIActionQCharIcon;

    Icon& CreateIcon();
    Icon& CreateCharAction(int32_t key);
    void ReturnPool(int32_t key);
    /// Returns the species ID of the side's first living creature, or -1 if there is none.
    static int32_t GetTeamLeaderPid(Def::TeamSide side);
    void MoveCombineAction(const std::vector<int32_t>& places);
    void OnCombineAnimEnd();

    host::Ref<IBattleUIActionQ> handler;
    std::vector<BattleActionClipData> addData;
    std::vector<std::vector<int32_t>> combineData;

    /// Keyed by position in the queue.
    std::map<int32_t, host::Ref<Icon>> inUseIcon;
    NodePool<Icon> iconPool;
    std::vector<host::TweenHandle> mergeTweens;
    int32_t combineAnimCount = 0;
    std::array<int32_t, 2> activingIcon{-1, -1};
    int32_t lastActiveIconIndex = -1;

    host::Part<host::RectTransform> container{this, "Containner"};
};

}  // namespace ruvo
