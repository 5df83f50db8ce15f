#pragma once

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/flow/BattleStage.h"
#include "battle/rules/flow/BattleTimer.h"
#include "battle/rules/input/BallPoolMgr.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// The outcome of a quick-time event (QTE) for the player.
enum class QTEResult : int32_t { Win = 0, Lose = 1, Draw = 2 };

class MainGameMgr;

/// The battle UI.
class BattleUI : public IBattleTimerDisplay {
public:
    /// Connects the UI to a battle. Implementations must subscribe to the battle's events and
    /// forward taps on balls to `MainGameMgr::OnReceiveBallInput`.
    virtual void Init(MainGameMgr& battle) = 0;
    virtual void UpdateRound(int32_t round, int32_t maxRound) = 0;

    virtual void ShowInputPanel(Callback onShown) = 0;
    /// Plays the tap effect for a ball.
    virtual void OnBallEffect(const BattleBallData& ball, Vector2 screenPos) = 0;
    /// Shows the number of skills triggered by a command.
    virtual void OnActionComboChange(int32_t combo) = 0;
    /// Notifies the player that a skill has changed the board.
    virtual void OnBallPoolBuffAdd(const RuvoSkillData& skill) = 0;
    virtual void StartReadyCounter(Callback onEnd) = 0;
    /// Shows the attack queue. Each element of `joinedIndices` contains the indices of consecutive
    /// `queue` entries that are played as one action.
    virtual void ShowAttackQueue(const std::vector<BattleActionClipData>& queue,
                                 const std::vector<std::vector<int32_t>>& joinedIndices,
                                 Callback onEnd) = 0;
    virtual void OnActionStart(int32_t group) = 0;
    virtual void HideUI() = 0;

    virtual void QTEGroup_PlayShowAnim(int32_t qteId, int32_t playerPetId, int32_t enemyPetId,
                                       Callback onEnd) = 0;
    virtual void QTEGroup_ShowResult(QTEResult result, int32_t resultId, int32_t skillId,
                                     Callback onEnd) = 0;
    virtual void QTEGroup_Hide() = 0;

    // Status bars above the creatures

    /// Initialises a creature's status bar. `hp` is the HP shown at first, 0 for revived creatures.
    virtual void InitStateDisplay(ZeqCharacter& character, float hp) = 0;
    virtual void ShowAllCharState() = 0;
    virtual void ChangeHpBarValue(ZeqCharacter& character) = 0;
    virtual void RemoveCharState(ZeqCharacter& character) = 0;
    /// Marks an enemy as the target, or removes the marker if `character` is null.
    virtual void UpdateSelectTarget(ZeqCharacter* character) = 0;

    /// Shows a popup while the battle is waiting for the opponent or the server.
    virtual void ShowWaitingPopup() = 0;
    /// Asks the player whether to keep waiting. Passes true to `onAnswer` to keep waiting, or false
    /// to leave the battle.
    virtual void ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) = 0;
    /// Closes the popups opened by `ShowWaitingPopup` and `ShowKeepWaitingConfirmation`.
    virtual void CloseWaitingPopups() = 0;
    /// Shows a non-blocking notice that the opponent has left.
    virtual void ShowOpponentLeftNotice() = 0;

    /// Disables all input and closes the battle's popups.
    virtual void OnGameEnd() = 0;
    virtual void ShowResult(const BattleResultData& result) = 0;
};

}  // namespace ruvo
