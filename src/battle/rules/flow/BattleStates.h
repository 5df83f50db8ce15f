#pragma once

#include <set>

#include "battle/rules/flow/BattleServices.h"
#include "battle/rules/flow/BattleUI.h"
#include "battle/rules/skills/BattleSkillMgr.h"

/// The states of the battle state machine. Each state starts with `Active` and ends with
/// `OnFinish`.
namespace ruvo {

struct BattlePacket;
class MainGameMgr;

class BattleStateBaseHandler {
public:
    explicit BattleStateBaseHandler(MainGameMgr& game) : game(game) {}
    virtual ~BattleStateBaseHandler() = default;

    void Enter();
    /// Transitions to the next state. Does nothing if this state is no longer active.
    void OnFinish();
    /// Deactivates the state when the battle ends.
    void Stop() { isActive = false; }
    virtual void OnReceivePacket(const BattlePacket&) {}
    virtual void OnReceiveBallInput(const BattleBallData&) {}
    /// Called when the opponent leaves the battle. Implementations must stop waiting for the
    /// opponent.
    virtual void OnOpponentLeft() {}
    /// Returns true while the state needs the opponent's next step to continue.
    virtual bool IsWaitingForOpponent() const { return false; }

    bool IsActive() const { return isActive; }
    int32_t LastEnteredRound() const { return lastEnteredRound; }

protected:
    virtual void Active() = 0;

    MainGameMgr& game;

private:
    bool isActive = false;
    int32_t lastEnteredRound = 0;
};

/// A synchronisation point that both players must reach before the battle continues.
class SyncPoint {
public:
    /// Marks a side as arrived. Returns true exactly once, when both sides have arrived.
    bool MarkArrived(Def::TeamSide side) {
        (side == Def::TeamSide::Player ? hasPlayerArrived : hasOpponentArrived) = true;
        return hasPlayerArrived && hasOpponentArrived && !std::exchange(isCompleted, true);
    }
    bool IsWaitingForOpponent() const { return hasPlayerArrived && !hasOpponentArrived; }

private:
    bool hasPlayerArrived = false, hasOpponentArrived = false, isCompleted = false;
};

/// Introduces both teams at the start of the battle.
class BattleStateOpeningHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
};

/// Starts a round. In real-time battles, first waits for the server's message.
class BattleStateStartHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnInitFinish();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnOpponentLeft() override { OnInitFinish(); }
    bool IsWaitingForOpponent() const override { return start.IsWaitingForOpponent(); }

private:
    void Active() override;
    void ShowRound();

    SyncPoint start;
};

/// Base class for states in which the player taps balls during a countdown. Taps outside the
/// countdown are ignored.
class BattleStateTapHandler : public BattleStateBaseHandler, public IBattleTimer {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnReceiveBallInput(const BattleBallData& ball) final;
    void OnTimeEnd() final;
    bool IsCountDownRunning() const { return IsActive() && isCountDownStart; }

protected:
    /// Clears the previous input and resets the timer.
    void Prepare();
    void StartCountDown();

    bool isCountDownStart = false;

private:
    virtual void OnBallTapped(const BattleBallData& ball) = 0;
    virtual void OnInputEnd() = 0;
};

/// Runs the quick-time event (QTE) at the start of a round. The winner triggers a skill.
class BattleStateQTEHandler : public BattleStateTapHandler {
public:
    using BattleStateTapHandler::BattleStateTapHandler;
    void OnReceiveInputEnd(int32_t enemyScore);
    void OnOpponentFinished();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnOpponentLeft() override;
    bool IsWaitingForOpponent() const override {
        return inputEnd.IsWaitingForOpponent() || result.IsWaitingForOpponent();
    }

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBallTapped(const BattleBallData& ball) override;
    void OnInputEnd() override;
    void ShowResult();
    void PlaySkill(const std::optional<QTESkillGroup>& skill);
    void End();

    SyncPoint inputEnd, result;
};

/// A no-op placeholder state. Only used in the first round.
class BattleStateOneTimeSkillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override { OnFinish(); }
};

/// Lets the player enter commands. Skips the countdown in auto mode.
class BattleStateInputHandler : public BattleStateTapHandler {
public:
    using BattleStateTapHandler::BattleStateTapHandler;
    void OnRecordFull(const std::vector<int32_t>& record);
    /// Applies a triggered skill immediately if it affects the player's board, command or fever
    /// gauge.
    void OnActiveSkill(Def::TeamSide from, const RuvoSkillData& skill);
    void OnReceiveInputEnd(int32_t enemyFever);
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnOpponentLeft() override { OnReceiveInputEnd(0); }
    bool IsWaitingForOpponent() const override { return inputEnd.IsWaitingForOpponent(); }
    /// Returns true if this round's input has already been sent to the opponent.
    bool IsInputSent() const;

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBallTapped(const BattleBallData& ball) override;
    void OnInputEnd() override;

    SyncPoint inputEnd;
    int32_t lastSentRound = 0;
};

/// Executes the skills that both teams triggered this round, and plays their animations.
class BattleStateAttackHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    /// Builds the attack queue and groups its entries for playback. See
    /// `BattleActionMgr::GroupAction` for the return value.
    std::vector<std::vector<int32_t>> BuildAttackQueue();
    void Next();
    /// Plays the current action group, starting at the given step.
    void PlayStep(DisplayType type);
    /// Returns true if more skills follow this step, in either the current group or the next.
    bool IsFollowedBySkills(DisplayType type) const;
    void End();

    /// The index of the current action group.
    std::size_t groupIndex = 0;
};

/// Ends a round and replaces dead enemies with reserves. Real-time battles have no reserves. Their
/// dead creatures stay in the team to keep both clients in sync.
class BattleStateRefillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    void OnCharDeadAnimEnd(ZeqCharacter& character);
    void RefillEnemyTeam();

    /// The battle UIDs of dead creatures that are still fading out.
    std::set<int32_t> deadID;
};

/// The state entered when the player quits the battle.
class BattleStateResultHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override {}
};

}  // namespace ruvo
