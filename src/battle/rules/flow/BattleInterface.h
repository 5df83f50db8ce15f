#pragma once

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/flow/BattleStage.h"
#include "battle/rules/flow/BattleTimer.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// How a QTE ended for the player.
enum class QTEResult : int32_t { Win = 0, Lose = 1, Draw = 2 };

/// What the player reads and touches during a battle.
class BattleInterface : public IBattleTimerDisplay {
public:
    virtual void Init(Battle& battle, bool isAuto) = 0;
    virtual void UpdateRound(int32_t round, int32_t maxRound) = 0;

    virtual void ShowInput(Callback onShown) = 0;
    virtual void StartReadyCounter(Callback onEnd) = 0;
    /// The order of the actions. `joined` are the places that one side plays in a row.
    virtual void ShowAttackQueue(const std::vector<BattleActionClipData>& queue,
                                 const std::vector<std::vector<int32_t>>& joined,
                                 Callback onEnd) = 0;
    virtual void OnActionStart(int32_t group) = 0;
    virtual void HideUI() = 0;

    virtual void QTEGroup_PlayShowAnim(int32_t qteId, int32_t playerPetId, int32_t enemyPetId,
                                       Callback onEnd) = 0;
    virtual void QTEGroup_ShowResult(QTEResult result, int32_t resultId, int32_t skillId,
                                     Callback onEnd) = 0;
    virtual void QTEGroup_Hide() = 0;

    // The bars above the creatures

    virtual void InitStateDisplay(ZeqCharacter& character) = 0;
    virtual void ShowAllCharState() = 0;
    virtual void ChangeHpBarValue(ZeqCharacter& character) = 0;
    virtual void RemoveCharState(ZeqCharacter& character) = 0;
    /// Marks the chosen enemy, or none.
    virtual void UpdateSelectTarget(ZeqCharacter* character) = 0;

    virtual void OnGameEnd() = 0;
    virtual void ShowResult(const BattleResultData& result) = 0;
};

}  // namespace ruvo
