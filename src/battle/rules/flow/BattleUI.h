#pragma once

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/flow/BattleStage.h"
#include "battle/rules/flow/BattleTimer.h"
#include "battle/rules/input/BallPoolMgr.h"
#include "battle/rules/playback/BattleActionMgr.h"

namespace ruvo {

/// The result of a QTE (quick-time event) from the player's point of view.
enum class QTEResult : int32_t { Win = 0, Lose = 1, Draw = 2 };

class MainGameMgr;

/// The user interface of a battle. To display the board, the command, the fever and the QTE,
/// implementations subscribe to the battle's events.
class BattleUI : public IBattleTimerDisplay {
public:
    /// Connects the user interface to a battle. Implementations must forward taps on balls to
    /// `MainGameMgr::OnReceiveBallInput`.
    virtual void Init(MainGameMgr& battle) = 0;
    virtual void UpdateRound(int32_t round, int32_t maxRound) = 0;

    virtual void ShowInput(Callback onShown) = 0;
    /// Plays the effect of a tapped ball.
    virtual void OnBallEffect(const BattleBallData& ball, Vector2 screenPos) = 0;
    /// Shows the number of skills that a command has triggered.
    virtual void OnActionComboChange(int32_t combo) = 0;
    /// Shows that a skill has changed the board.
    virtual void OnBallPoolBuffAdd(const RuvoSkillData& skill) = 0;
    virtual void StartReadyCounter(Callback onEnd) = 0;
    /// Shows the attack queue. Each entry of `joined` lists consecutive indices in `queue` that are
    /// played as one action.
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

    // Status bars above the creatures

    /// Shows a creature's status bar, starting at `hp`.
    virtual void InitStateDisplay(ZeqCharacter& character, float hp) = 0;
    virtual void ShowAllCharState() = 0;
    virtual void ChangeHpBarValue(ZeqCharacter& character) = 0;
    virtual void RemoveCharState(ZeqCharacter& character) = 0;
    /// Marks the selected enemy, or removes the marker if `character` is null.
    virtual void UpdateSelectTarget(ZeqCharacter* character) = 0;

    /// Shows that the battle is waiting for the rival or the server.
    virtual void ShowWaitingPopup() = 0;
    /// Asks the player whether to keep waiting. `onAnswer` receives false if the player wants to
    /// leave.
    virtual void ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) = 0;
    /// Closes the popups of `ShowWaitingPopup` and `ShowKeepWaitingConfirmation`.
    virtual void CloseWaitingPopups() = 0;
    /// Informs the player that the rival has left, without interrupting the battle.
    virtual void ShowRivalLeft() = 0;

    /// Disables all input and closes any open popups.
    virtual void OnGameEnd() = 0;
    virtual void ShowResult(const BattleResultData& result) = 0;
};

}  // namespace ruvo
