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

/// Leads through a battle, from the opening to the result. It goes on whenever a partner reports
/// that it is done; of its own it has only the countdown and the pause between two rounds.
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

    /// They must outlive the battle.
    struct Partners {
        BattleStage& stage;
        BattleInterface& displayUI;
        BattleOutside& outside;
    };

    /// Starts the battle. Fails with MalformedData when a side cannot fight. Until then, what the
    /// server says is ignored.
    void Init(const BattleSetup& setup, const Partners& partners);
    /// Stops the battle and shows what the server gave for it.
    void OnGameEnd(const BattleReward& reward);

    GameState CurrentGameState() const { return currentGameState; }
    void SetGameState(GameState state);
    void NextState();
    /// What the server says in a real-time battle. A message that comes before its state is kept
    /// for it until the round ends.
    void OnReceivePacket(const BattlePacket& packet);
    /// Tells the server how the team stands and, once the battle is decided, how it ended. May be
    /// repeated until the connection has taken that.
    void SendRoundNext();
    /// It has begun, and its result is not yet known.
    bool IsRunning() const { return running && !isEnded; }
    /// Two players fight each other now.
    bool IsDuel() const { return IsRunning() && GetBattle().IsRealTime(); }
    /// Only the server can lead on: with the rival's step, or with what it gives for the battle.
    bool IsWaitingForServer() const;

    /// The rival of a real-time battle doesn't play any more.
    void OnRivalLeft();

    // What the player does

    /// A ball of the board was tapped.
    void OnReceiveBallInput(int32_t uid, Vector2 screenPos);
    void PauseGame(bool pause);
    void QuitGame();
    /// Not between two players.
    void TriggerAuto(bool value);
    void TriggerSpeedUp(bool value);
    void TriggerSlowDown(bool value);
    /// Aims at an enemy, or no longer at it. False when it is too late: the enemy has fallen, or
    /// the rival knows the target.
    bool OnSelectTargetChange(ZeqCharacter& character, bool isSelect);
    /// The whole team stands up again.
    void OnContinue();
    bool IsAuto() const { return isAuto; }
    bool IsPause() const { return isPause; }

    // What the states work with

    Battle& GetBattle() const { return running->battle; }
    BattleStage& Stage() const { return running->partners.stage; }
    BattleInterface& DisplayUI() const { return running->partners.displayUI; }
    BattleOutside& Outside() const { return running->partners.outside; }
    BattleSkillMgr& SkillMgr() const { return running->skillMgr; }
    const BattleSkillDetectMgr& SkillDetectMgr() const { return running->skillDetectMgr; }
    BattleQTEMgr& BattleQTEManager() const { return running->qteMgr; }
    IMainGameStateHandler& CurrentGameHandler() const { return *running->gameStateHandler; }
    BattleActionMgr& BattleActionManager() const { return running->actionMgr; }

    /// A callback for a partner. It goes on with the battle once, unless that has ended meanwhile
    /// or waits for something newer: it is for changes of state, not for what happens beside them.
    template <class Next>
    Callback Then(Next next);
    /// Shows what a step did, and then those who have fallen.
    void PlayRecord(BattleDisplayDetailData record, Callback onEnd);
    /// The bar of a fallen creature goes; that of an enemy goes together with its body.
    void RemoveCharState(ZeqCharacter& character);
    bool HasBody(const ZeqCharacter& character) const;
    /// When the player's target has fallen, the team aims at another one, drawn from `random`.
    void LeaveFallenTarget(RandomMgr& random);
    /// What the computer triggers for a side in this round.
    BattleActionMgr::Batches ComputerInput(Def::TeamSide side);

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
    /// What there is once a battle has begun.
    struct Running {
        Running(const BattleSetup& setup, const Partners& partners);
        ~Running();

        Battle battle;
        Partners partners;
        std::unique_ptr<IMainGameStateHandler> gameStateHandler;
        BattleSkillDetectMgr skillDetectMgr;
        BattleSkillMgr skillMgr;
        BattleActionMgr actionMgr;
        BattleQTEMgr qteMgr;
        Robot robot, playerRobot;
        std::vector<Subscription> subscriptions;
        std::vector<BattlePacket> earlyPackets;
        /// The fallen whose bar has gone.
        std::set<const ZeqCharacter*> withoutBar;
    };

    BattleStateBaseHandler& HandlerOf(GameState state) const {
        return *handlers.at(static_cast<std::size_t>(state));
    }
    void ListenTo(ZeqCharacterControlManager& team);
    void ListenToInput();
    /// Who has won shows it.
    void Cheer();
    host::Routine EndRound();
    void NextRound();
    void UpdateTimeScale();

    /// By `GameState`.
    const std::array<BattleStateBaseHandler*, 8> handlers{
        &opening, &roundStart, &qte, &oneTimeSkill, &input, &attack, &result, &refill};
    std::unique_ptr<Running> running;
    GameState currentGameState = GameState::Opening;
    /// Counts what the battle has waited for; only the newest wait goes on.
    int64_t waits = 0;
    float currentTimeScale = 1;
    bool isAuto = false, speedUp = false, isPause = false, isEnded = false;
};

template <class Next>
Callback MainGameMgr::Then(Next next) {
    return [battle = host::Ref(this), wait = ++waits, next = std::move(next)] {
        if (!battle || battle->waits != wait) return;
        ++battle->waits;
        next();
    };
}

}  // namespace ruvo
