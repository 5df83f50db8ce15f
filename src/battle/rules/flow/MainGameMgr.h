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

/// The state machine of a battle, from the opening to the result. Driven by callbacks from its
/// `Dependencies`, server messages and timers.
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

    /// The interfaces that the battle depends on. They must outlive it.
    struct Dependencies {
        BattleStage& stage;
        BattleUI& displayUI;
        BattleServices& services;
    };

    /// Starts the battle. Server messages received before this call are ignored. Throws
    /// MalformedData if the setup is invalid.
    void Init(const BattleSetup& setup, const Dependencies& dependencies);
    /// Ends the battle and shows the result, including the server's reward.
    void OnGameEnd(const BattleReward& reward);

    GameState CurrentGameState() const { return currentGameState; }
    void SetGameState(GameState state);
    void NextState();
    /// Forwards a server message to the state that handles it. Messages for later states are queued
    /// until the end of the round.
    void OnReceivePacket(const BattlePacket& packet);
    /// Reports the end of a round and the team's HP to the server. Battles against the AI only
    /// report their final result. Can be called again if sending the result fails.
    void SendRoundNext();
    /// True from the start of the battle until its result arrives.
    bool IsRunning() const { return runningBattle && !isEnded; }
    /// True during a battle between two players.
    bool IsDuel() const { return IsRunning() && GetBattle().IsRealTime(); }
    /// True if the battle is waiting for a server message, either the rival's next step or the
    /// reward.
    bool IsWaitingForServer() const;

    /// Called when the rival leaves a real-time battle. The battle continues against the AI.
    void OnRivalLeft();

    // Player actions

    /// Handles a tap on a ball.
    void OnReceiveBallInput(int32_t uid, Vector2 screenPos);
    /// `PauseGame`, `QuitGame` and `TriggerAuto` do nothing in real-time battles.
    void PauseGame(bool pause);
    void QuitGame();
    void TriggerAuto(bool value);
    void TriggerSpeedUp(bool value);
    void TriggerSlowDown(bool value);
    /// Selects or deselects an enemy as the target. Returns false if the enemy is dead, or if this
    /// round's target has already been sent to the rival.
    bool OnSelectTargetChange(ZeqCharacter& character, bool isSelect);
    /// Revives the player's whole team to continue the battle.
    void OnContinue();
    bool IsAuto() const { return isAuto; }
    bool IsPause() const { return isPause; }

    // Used by the states

    Battle& GetBattle() const { return runningBattle->battle; }
    BattleStage& Stage() const { return runningBattle->dependencies.stage; }
    BattleUI& DisplayUI() const { return runningBattle->dependencies.displayUI; }
    BattleServices& GetServices() const { return runningBattle->dependencies.services; }
    BattleSkillMgr& SkillMgr() const { return runningBattle->skillMgr; }
    const BattleSkillDetectMgr& SkillDetectMgr() const { return runningBattle->skillDetectMgr; }
    BattleQTEMgr& BattleQTEManager() const { return runningBattle->qteMgr; }
    IMainGameStateHandler& CurrentGameHandler() const { return *runningBattle->gameStateHandler; }
    BattleActionMgr& BattleActionManager() const { return runningBattle->actionMgr; }

    /// Returns a callback that runs `next` once. The callback becomes invalid when `ContinueWith`
    /// is called again or the battle ends, so only use it for operations that the battle waits for.
    template <class Next>
    Callback ContinueWith(Next next);
    /// Plays the animations of a step, followed by the death animations.
    void PlayRecord(BattleDisplayDetailData record, Callback onEnd);
    /// Removes a dead creature's status bar. For enemies, call this after the body has faded out.
    void RemoveCharState(ZeqCharacter& character);
    bool HasBody(const ZeqCharacter& character) const;
    /// If the player's team targets a dead enemy, picks a new target at random.
    void ReplaceDeadTarget(RandomMgr& random);
    /// Returns the skills that the AI triggers for a team in this round.
    BattleActionMgr::Batches GetAIInput(Def::TeamSide side);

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
        /// Dead creatures whose status bar has been removed.
        std::set<const ZeqCharacter*> charactersWithoutBar;
    };

    BattleStateBaseHandler& GetHandler(GameState state) const {
        return *handlers.at(static_cast<std::size_t>(state));
    }
    void ListenTo(ZeqCharacterControlManager& team);
    void ListenToInput();
    /// Plays the winning animations if the player has won.
    void PlayWinAnimations();
    host::Routine EndRound();
    void NextRound();
    void UpdateTimeScale();

    /// Indexed by `GameState`.
    const std::array<BattleStateBaseHandler*, 8> handlers{
        &opening, &roundStart, &qte, &oneTimeSkill, &input, &attack, &result, &refill};
    std::unique_ptr<RunningBattle> runningBattle;
    GameState currentGameState = GameState::Opening;
    /// Identifies the latest callback from `ContinueWith`. Older callbacks do nothing.
    int64_t lastCallbackId = 0;
    float currentTimeScale = 1;
    bool isAuto = false, speedUp = false, isPause = false, isEnded = false;
};

template <class Next>
Callback MainGameMgr::ContinueWith(Next next) {
    return [battle = host::Ref(this), wait = ++lastCallbackId, next = std::move(next)] {
        if (!battle || battle->lastCallbackId != wait) return;
        ++battle->lastCallbackId;
        next();
    };
}

}  // namespace ruvo
