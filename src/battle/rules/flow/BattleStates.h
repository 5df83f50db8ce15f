#pragma once

#include <set>

#include "battle/rules/flow/BattleInterface.h"
#include "battle/rules/flow/BattleOutside.h"
#include "battle/rules/skills/BattleSkillMgr.h"

/// The states of a battle. Each is entered by `Active` and left by `OnFinish`.
namespace ruvo {

struct BattlePacket;
class MainGameMgr;

class BattleStateBaseHandler {
public:
    explicit BattleStateBaseHandler(MainGameMgr& mgr) : mgr(mgr) {}
    virtual ~BattleStateBaseHandler() = default;

    void Enter();
    /// Goes on to the next state, once for each time that the state was entered.
    void OnFinish();
    /// The battle is over, wherever it stands.
    void Stop() { isActive = false; }
    virtual void OnReceivePacket(const BattlePacket&) {}
    virtual void OnReceiveBallInput(const BattleBallData&) {}
    /// Whatever the state still awaits from the rival doesn't come any more.
    virtual void OnRivalLeft() {}
    /// Whether the player has done everything, and only the rival is missing.
    virtual bool IsWaiting() const { return false; }

    bool IsActive() const { return isActive; }
    int32_t EnteredRound() const { return enteredRound; }

protected:
    virtual void Active() = 0;

    MainGameMgr& mgr;

private:
    bool isActive = false;
    int32_t enteredRound = 0;
};

/// A point that both players must reach before the battle goes on.
class Rendezvous {
public:
    /// True for the one who comes last, and only once.
    bool Reach(Def::TeamSide side) {
        (side == Def::TeamSide::Player ? isPlayerHere : isRivalHere) = true;
        return isPlayerHere && isRivalHere && !std::exchange(isOver, true);
    }
    bool IsWaiting() const { return isPlayerHere && !isRivalHere; }

private:
    bool isPlayerHere = false, isRivalHere = false, isOver = false;
};

/// Shows both sides.
class BattleStateOpeningHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
};

/// Prepares a round. In a real-time battle the server starts it.
class BattleStateStartHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnInitFinish();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override { OnInitFinish(); }
    bool IsWaiting() const override { return start.IsWaiting(); }

private:
    void Active() override;
    void ShowRound();

    Rendezvous start;
};

/// A state in which the player taps balls against the clock. They count from the end of the ready
/// counter to the end of the time.
class BattleStateTapHandler : public BattleStateBaseHandler, public IBattleTimer {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnReceiveBallInput(const BattleBallData& ball) final;
    void OnTimeEnd() final;
    bool IsCountDownStart() const { return IsActive() && isCountDownStart; }

protected:
    /// Forgets what was entered before, and sets the clock.
    void Prepare();
    void StartCountDown();

    bool isCountDownStart = false;

private:
    virtual void OnBall(const BattleBallData& ball) = 0;
    virtual void OnTapsEnd() = 0;
};

/// A duel at the start of a round, whose winner fires a skill.
class BattleStateQTEHandler : public BattleStateTapHandler {
public:
    using BattleStateTapHandler::BattleStateTapHandler;
    void OnReceiveInputEnd(int32_t enemyScore);
    void OnReceiveResultEnd();
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override;
    bool IsWaiting() const override { return taps.IsWaiting() || result.IsWaiting(); }

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBall(const BattleBallData& ball) override;
    void OnTapsEnd() override;
    void ShowResult();
    void PlaySkill(const std::optional<QTESkillGroup>& skill);
    void End();

    Rendezvous taps, result;
};

/// Comes once, in the first round.
class BattleStateOneTimeSkillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override { OnFinish(); }
};

/// The player enters commands. On auto this is over at once.
class BattleStateInputHandler : public BattleStateTapHandler {
public:
    using BattleStateTapHandler::BattleStateTapHandler;
    void OnRecordFull(const std::vector<int32_t>& record);
    /// Some skills act on the board, the command or the fever as soon as they are fired.
    void OnActiveSkill(Def::TeamSide from, const RuvoSkillData& skill);
    void OnReceiveInputEnd(int32_t enemyFever);
    void OnReceivePacket(const BattlePacket& packet) override;
    void OnRivalLeft() override { OnReceiveInputEnd(0); }
    bool IsWaiting() const override { return taps.IsWaiting(); }
    /// Whether the rival knows already what the player does in this round.
    bool IsSent() const;

    float GetCountDownTime() override;

private:
    void Active() override;
    void OnBall(const BattleBallData& ball) override;
    void OnTapsEnd() override;

    Rendezvous taps;
    int32_t sentRound = 0;
};

/// Plays what both sides have triggered.
class BattleStateAttackHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    /// Gives the places in the queue that one side plays in a row.
    std::vector<std::vector<int32_t>> PlanActions();
    void Next();
    /// Plays a step of the present group and those behind it.
    void PlayStep(DisplayType type);
    /// Whether more skills come right after that step of the present group.
    bool IsFollowedBySkills(DisplayType type) const;
    void End();

    /// The present group.
    std::size_t idx = 0;
};

/// The fallen enemies go, and others come from the reserve. In a real-time battle there is none,
/// and the fallen stay in their team, so that both players have the same one.
class BattleStateRefillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override;
    void OnCharDeadAnimEnd(ZeqCharacter& character);
    void FillTeam();

    /// The battle ids of those who still fade out.
    std::set<int32_t> deadID;
};

/// Here a battle rests that was given up.
class BattleStateResultHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override {}
};

}  // namespace ruvo
