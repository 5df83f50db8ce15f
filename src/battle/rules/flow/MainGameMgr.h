#pragma once

#include <array>
#include <memory>
#include <set>
#include <vector>

#include "battle/rules/Battle.h"
#include "battle/rules/ai/Robot.h"
#include "battle/rules/flow/BattleQTEMgr.h"
#include "battle/rules/flow/BattleStates.h"
#include "battle/rules/skills/BattleSkillDetectMgr.h"
#include "battle/rules/skills/BattleSkillMgr.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

class IMainGameStateHandler;

/// The state machine that runs a battle, from the opening to the result.
class MainGameMgr : public SingletonBehaviour<MainGameMgr> {
public:
    enum class GameState : int32_t {
        Opening = 0,
        RoundStart = 1,
        QTE = 2,
        OneTimeSkill = 3,
        Input = 4,
        AttackPlaybackStart = 5,
        Result = 6,
        FillCharacter = 7
    };

    /// The battle's external dependencies. They must outlive the battle.
    struct Dependencies {
        BattleStage& stage;
        BattleUI& ui;
        BattleServices& services;
    };

    /// Starts the battle. Server messages received before this call are ignored. Throws
    /// `MalformedDataError` if the setup is invalid.
    void Init(const BattleSetup& setup, const Dependencies& dependencies);
    /// Ends the battle and shows the result with the reward granted by the server.
    void OnGameEnd(const BattleReward& reward);

    GameState CurrentGameState() const { return currentGameState; }
    void SetGameState(GameState state);
    void NextState();
    /// Forwards a server message to the state that handles it. Messages for a later state are
    /// queued until that state is entered, and discarded at the end of the round.
    void OnReceivePacket(const BattlePacket& packet);
    /// Reports the end of the round and the team's HP to the server. In battles against the AI,
    /// only reports the final result. If sending the result fails, call this again to retry.
    void SendRoundNext();
    /// Returns true from the start of the battle until its result arrives.
    bool IsRunning() const { return runningBattle && !isEnded; }
    /// Returns true during a real-time battle.
    bool IsDuel() const { return IsRunning() && GetBattle().IsRealTime(); }
    /// Returns true while the battle is waiting for the server to send the opponent's next step or
    /// the reward.
    bool IsWaitingForServer() const;

    /// Called when the opponent leaves a real-time battle. The battle continues against the AI.
    void OnOpponentLeft();

    // Player actions

    /// Handles a tap on a ball.
    void OnReceiveBallInput(int32_t uid, Vector2 screenPos);
    /// Pauses or resumes the battle. Does nothing in real-time battles or while the tutorial
    /// prevents pausing.
    void PauseGame(bool pause);
    /// Forfeits the battle, or resumes it if already decided. Does nothing in real-time battles.
    void QuitGame();
    /// Turns auto mode on or off. Does nothing in real-time battles.
    void TriggerAuto(bool value);
    void TriggerSpeedUp(bool value);
    void TriggerSlowDown(bool value);
    /// Targets the given enemy, or a random one if `isSelect` is false. Returns false if the given
    /// enemy is dead or this round's target has already been sent to the opponent.
    bool OnSelectTargetChange(ZeqCharacter& character, bool isSelect);
    /// Revives the player's team with full HP, then calls `SendRoundNext`.
    void OnContinue();
    bool IsAutoBattle() const { return isAuto; }
    bool IsPause() const { return isPause; }

    // Used by the states

    Battle& GetBattle() const { return runningBattle->battle; }
    BattleStage& GetStage() const { return runningBattle->dependencies.stage; }
    BattleUI& GetUI() const { return runningBattle->dependencies.ui; }
    BattleServices& GetServices() const { return runningBattle->dependencies.services; }
    BattleSkillMgr& SkillMgr() const { return runningBattle->skillMgr; }
    const BattleSkillDetectMgr& SkillDetectMgr() const { return runningBattle->skillDetectMgr; }
    BattleQTEMgr& BattleQTEManager() const { return runningBattle->qteMgr; }
    IMainGameStateHandler& CurrentGameHandler() const { return *runningBattle->gameStateHandler; }
    BattleActionMgr& BattleActionManager() const { return runningBattle->actionMgr; }

    /// Returns a callback that invokes `next` at most once. The callback does nothing if a newer
    /// one has been created or the battle has ended, so use it only for operations that the battle
    /// waits for.
    template <class Next>
    Callback CreateContinuation(Next next);
    /// Plays back a recorded battle step, followed by any death animations.
    void PlayRecord(BattleDisplayDetailData record, Callback onEnd);
    /// Removes a dead creature's status bar. For enemies, call this after the body has faded out.
    void RemoveCharState(ZeqCharacter& character);
    bool IsBodyVisible(const ZeqCharacter& character) const;
    /// Picks a new target at random if the current one is dead.
    void ReplaceDeadTarget(RandomMgr& random);
    /// Selects a team's target and returns the skills that the AI triggers for it this round.
    BattleActionMgr::Batches RunAI(Def::TeamSide side);

    BattleTimer gameTimer;
    BattleStateOpeningHandler opening{*this};
    BattleStateStartHandler roundStart{*this};
    BattleStateQTEHandler qte{*this};
    BattleStateOneTimeSkillHandler oneTimeSkill{*this};
    BattleStateInputHandler input{*this};
    BattleStateAttackHandler attack{*this};
    BattleStateResultHandler result{*this};
    BattleStateRefillHandler refill{*this};

    void OnFrame() override;
    void OnInstanceDestroyed() override;

private:
    /// The state of a running battle, created by `Init`.
    struct RunningBattle {
        RunningBattle(const BattleSetup& setup, const Dependencies& dependencies);
        ~RunningBattle();

        Battle battle;
        Dependencies dependencies;
        std::unique_ptr<IMainGameStateHandler> gameStateHandler;
        BattleSkillDetectMgr skillDetectMgr;
        BattleSkillMgr skillMgr;
        BattleActionMgr actionMgr;
        BattleQTEMgr qteMgr;
        Robot robot, playerRobot;
        std::vector<Subscription> subscriptions;
        std::vector<BattlePacket> queuedPackets;
        /// Dead creatures whose status bars have been removed.
        std::set<const ZeqCharacter*> charactersWithoutStatusBar;
    };

    BattleStateBaseHandler& GetHandler(GameState state) const {
        return *handlers.at(static_cast<std::size_t>(state));
    }
    void SubscribeToTeam(ZeqCharacterControlManager& team);
    void SubscribeToInput();
    /// Plays the surviving creatures' victory animations if the player has won.
    void PlayWinAnimations();
    host::Coroutine EndRound();
    void NextRound();
    void UpdateTimeScale();

    /// The state handlers, indexed by `GameState`.
    const std::array<BattleStateBaseHandler*, 8> handlers{
        &opening, &roundStart, &qte, &oneTimeSkill, &input, &attack, &result, &refill};
    std::unique_ptr<RunningBattle> runningBattle;
    GameState currentGameState = GameState::Opening;
    /// The ID of the callback from `CreateContinuation` that may still run, if any.
    int64_t pendingCallbackId = 0;
    float currentTimeScale = 1;
    bool isAuto = false, speedUp = false, isPause = false, isEnded = false;
};

template <class Next>
Callback MainGameMgr::CreateContinuation(Next next) {
    return [battle = host::Ref(this), wait = ++pendingCallbackId, next = std::move(next)] {
        if (!battle || battle->pendingCallbackId != wait) return;
        ++battle->pendingCallbackId;
        next();
    };
}

}  // namespace ruvo
