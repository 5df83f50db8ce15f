#pragma once

#include <set>

#include "battle/rules/flow/BattleServices.h"
#include "battle/rules/flow/BattleUI.h"
#include "battle/rules/skills/BattleSkillMgr.h"

/// The states of a battle. Each state starts with `Active` and ends with `OnFinish`.
namespace ruvo {

struct BattlePacket;
class MainGameMgr;

class BattleStateBaseHandler {
public:
    explicit BattleStateBaseHandler(MainGameMgr& mgr) : mgr(mgr) {}
    virtual ~BattleStateBaseHandler() = default;

    void Enter();
    /// Transitions to the next state. Does nothing if this state is no longer active.
    void OnFinish();
    /// Deactivates the state when the battle ends.
    void Stop() { isActive = false; }
    virtual void OnReceivePacket(const BattlePacket&) {}
    virtual void OnReceiveBallInput(const BattleBallData&) {}
    /// Called when the rival leaves. Stops waiting for the rival.
    virtual void OnRivalLeft() {}
    /// True if the player has finished but the rival hasn't.
    virtual bool IsWaitingForRival() const { return false; }

    bool IsActive() const { return isActive; }
    int32_t EnteredRound() const { return enteredRound; }

protected:
    virtual void Active() = 0;

    MainGameMgr& mgr;

private:
    bool isActive = false;
    int32_t enteredRound = 0;
};

/// A synchronisation point that both players must reach before the battle continues.
class SyncPoint {
public:
    /// Marks a side as arrived. Returns true only once, when both sides have arrived.
    bool Reach(Def::TeamSide side) {
        (side == Def::TeamSide::Player ? hasPlayerArrived : hasRivalArrived) = true;
        return hasPlayerArrived && hasRivalArrived && !std::exchange(isCompleted, true);
    }
    bool IsWaitingForRival() const { return hasPlayerArrived && !hasRivalArrived; }

private:
    bool hasPlayerArrived = false, hasRivalArrived = false, isCompleted = false;
};

/// Introduces both teams at the start of the battle.
class BattleStateOpeningHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
};

/// Starts a round. In real-time battles, the server decides when.
class BattleStateStartHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnInitFinish();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override { OnInitFinish(); }
    bool IsWaitingForRival() const override { return start.IsWaitingForRival(); }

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
    bool IsCountDownStart() const { return IsActive() && isCountDownStart; }

protected:
    /// Clears the previous input and resets the timer.
    void Prepare();
    void StartCountDown();

    bool isCountDownStart = false;

private:
    virtual void OnBallTapped(const BattleBallData& ball) = 0;
    virtual void OnTapsEnd() = 0;
};

/// Runs the QTE at the start of a round. The winner triggers a skill.
class BattleStateQTEHandler : public BattleStateTapHandler {
public:
    using BattleStateTapHandler::BattleStateTapHandler;
    void OnReceiveInputEnd(int32_t enemyScore);
    void OnReceiveResultEnd();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override;
    bool IsWaitingForRival() const override {
        return tapsEnd.IsWaitingForRival() || result.IsWaitingForRival();
    }

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBallTapped(const BattleBallData& ball) override;
    void OnTapsEnd() override;
    void ShowResult();
    void PlaySkill(const std::optional<QTESkillGroup>& skill);
    void End();

    SyncPoint tapsEnd, result;
};

/// A placeholder state that does nothing. Only used in the first round.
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
    /// Applies a triggered skill immediately if it affects the board, the command or the fever.
    void OnActiveSkill(Def::TeamSide from, const RuvoSkillData& skill);
    void OnReceiveInputEnd(int32_t enemyFever);
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override { OnReceiveInputEnd(0); }
    bool IsWaitingForRival() const override { return tapsEnd.IsWaitingForRival(); }
    /// True if this round's input has already been sent to the rival.
    bool IsInputSent() const;

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBallTapped(const BattleBallData& ball) override;
    void OnTapsEnd() override;

    SyncPoint tapsEnd;
    int32_t sentRound = 0;
};

/// Plays the skills that both teams have triggered.
class BattleStateAttackHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    /// Builds the attack queue and groups it for playback. See `BattleActionMgr::GroupAction` for
    /// the return value.
    std::vector<std::vector<int32_t>> PlanActions();
    void Next();
    /// Plays the current action group, starting at the given step.
    void PlayStep(DisplayType type);
    /// True if more skills follow this step, either in the current group or in the next.
    bool IsFollowedBySkills(DisplayType type) const;
    void End();

    /// The index of the current action group.
    std::size_t idx = 0;
};

/// Ends a round and replaces dead enemies from the reserve. In real-time battles there is no
/// reserve, and dead creatures stay in their team to keep both clients in sync.
class BattleStateRefillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    void OnCharDeadAnimEnd(ZeqCharacter& character);
    void FillTeam();

    /// The battle UIDs of creatures that are still fading out.
    std::set<int32_t> deadID;
};

/// The final state after the player has quit the battle.
class BattleStateResultHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override {}
};

}  // namespace ruvo
