#pragma once

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/flow/BattleStage.h"
#include "battle/rules/flow/BattleTimer.h"
#include "battle/rules/input/BallPoolMgr.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// How a QTE ended for the player.
enum class QTEResult : int32_t { Win = 0, Lose = 1, Draw = 2 };

class MainGameMgr;

/// What the player reads and touches during a battle. The board, the command, the fever and the QTE
/// tell of their changes themselves; the battle has them all.
class BattleInterface : public IBattleTimerDisplay {
public:
    /// Taps go to `MainGameMgr::OnReceiveBallInput`.
    virtual void Init(MainGameMgr& battle) = 0;
    virtual void UpdateRound(int32_t round, int32_t maxRound) = 0;

    virtual void ShowInput(Callback onShown) = 0;
    /// A ball was tapped at this place.
    virtual void OnBallEffect(const BattleBallData& ball, Vector2 screenPos) = 0;
    /// How many skills a command has fired.
    virtual void OnActionComboChange(int32_t combo) = 0;
    /// A skill has changed the board.
    virtual void OnBallPoolBuffAdd(const RuvoSkillData& skill) = 0;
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

    /// Begins with so many HP.
    virtual void InitStateDisplay(ZeqCharacter& character, float hp) = 0;
    virtual void ShowAllCharState() = 0;
    virtual void ChangeHpBarValue(ZeqCharacter& character) = 0;
    virtual void RemoveCharState(ZeqCharacter& character) = 0;
    /// Marks the chosen enemy, or none.
    virtual void UpdateSelectTarget(ZeqCharacter* character) = 0;

    /// The battle waits for the rival or the server.
    virtual void ShowWaiting() = 0;
    /// Nothing has come from them for long. The answer tells whether the player
    /// waits on or leaves.
    virtual void AskToWaitOn(std::function<void(bool)> onAnswer) = 0;
    /// They have spoken, so that there is nothing to show or to ask any more.
    virtual void StopAsking() = 0;
    /// The rival has left, and the battle goes on meanwhile.
    virtual void TellRivalLeft() = 0;

    /// Nothing is entered or asked any more.
    virtual void OnGameEnd() = 0;
    virtual void ShowResult(const BattleResultData& result) = 0;
};

}  // namespace ruvo
