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

/// Listener interface for the end of `BattleUIActionQ` animations.
class IBattleUIActionQ {
public:
    virtual ~IBattleUIActionQ() = default;
    virtual void OnAddActionEnd() = 0;
    virtual void OnCombineActionEnd() = 0;
};

/// The queue of actions in a round. Consecutive actions by the same side share one icon.
class BattleUIActionQ final : public host::Component {
public:
    void OnCreated() override;

    void SetHandler(IBattleUIActionQ* value) { handler = value; }
    /// Sets the actions to show. Each entry of `mergeGroups` lists the indices of consecutive
    /// actions whose icons merge.
    void CacheData(std::vector<BattleActionClipData> actions,
                   std::vector<std::vector<int32_t>> mergeGroups);
    void PlayAddAction();
    void PlayCombineAction();
    /// Highlights the icons of all actions in a group.
    void HighlightActions(const BattleActionGroupData& group);
    /// Highlights the icon of one action in a group. `index` is 0 for the first action and 1 for
    /// the opposing team's response.
    void ActiveIcon(int32_t index, const BattleActionGroupData& group);
    void Reset();

private:
    using Icon = BattleUIActionQCharIcon;

    Icon& CreateIcon();
    Icon& CreateCharAction(int32_t queueIndex);
    void ReturnPool(int32_t queueIndex);
    /// Returns the species ID of the first living creature on `side`, or -1 if there is none.
    static int32_t GetTeamLeaderPid(Def::TeamSide side);
    void MoveCombineAction(const std::vector<int32_t>& queueIndices);
    void OnCombineAnimEnd();

    host::Ref<IBattleUIActionQ> handler;
    std::vector<BattleActionClipData> addData;
    std::vector<std::vector<int32_t>> combineData;

    /// The visible icons, keyed by queue index.
    std::map<int32_t, host::Ref<Icon>> inUseIcon;
    NodePool<Icon> iconPool;
    std::vector<host::TweenHandle> mergeTweens;
    int32_t combineAnimCount = 0;
    std::array<int32_t, 2> activingIcon{-1, -1};
    int32_t lastActiveIconIndex = -1;

    host::Part<host::RectTransform> container{this, "Containner"};
};

}  // namespace ruvo
