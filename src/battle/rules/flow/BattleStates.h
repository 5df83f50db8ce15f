#pragma once

#include <set>

#include "battle/rules/flow/BattleInterface.h"
#include "battle/rules/flow/BattleOutside.h"

/// The states of a battle. Each is entered by `Active` and left by `OnFinish`.
namespace ruvo {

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

    bool IsActive() const { return isActive; }
    int32_t EnteredRound() const { return enteredRound; }

protected:
    virtual void Active() = 0;

    MainGameMgr& mgr;

private:
    bool isActive = false;
    int32_t enteredRound = 0;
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

private:
    void Active() override;
};

/// A duel at the start of a round, whose winner fires a skill.
class BattleStateQTEHandler : public BattleStateBaseHandler, public IBattleTimer {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnQTEFinish(QTEResult result);

    float GetCountDownTime() override;
    void OnTimeEnd() override;

private:
    void Active() override;
    void PlaySkill(QTEResult result);
    void End();
};

/// Comes once, in the first round.
class BattleStateOneTimeSkillHandler : public BattleStateBaseHandler {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;

private:
    void Active() override { OnFinish(); }
};

/// The player enters commands. On auto this is over at once.
class BattleStateInputHandler : public BattleStateBaseHandler, public IBattleTimer {
public:
    using BattleStateBaseHandler::BattleStateBaseHandler;
    void OnReceiveInputEnd(int32_t enemyFever);
    void OnReceivePacket(const BattlePacket& packet) override;

    float GetCountDownTime() override;
    void OnTimeEnd() override;

private:
    void Active() override;

    /// The state ends when both are done.
    bool isTimeOver = false, isRivalDone = false;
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
    void End();

    /// The present group.
    std::size_t idx = 0;
};

/// The fallen enemies go, and others come from the reserve.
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
