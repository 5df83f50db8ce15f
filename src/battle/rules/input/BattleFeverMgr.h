#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"
#include "definitions/NetBattleData.h"

namespace ruvo {

class Battle;

/// The fever gauge. It fills as the player taps balls. When it is full, a fever ball appears on the
/// board. Tapping the fever ball starts the fever: for a few seconds, all tapped balls are
/// collected for an attack on all enemies.
class BattleFeverMgr {
public:
    enum class FeverState { Charge = 0, Active = 1 };

    static constexpr float MaxFeverValue = 100;
    static constexpr float DefaultIncrementBuff = 1;

    explicit BattleFeverMgr(Battle& battle) : battle(battle) {}

    /// Calculates how much each ball adds to the gauge, based on the number of colours in the
    /// team's commands.
    void Init(const std::vector<NetBattleData>& team, float baseIncrement);
    void ChangeIncrement_FeverBuff(float value) { incrementBuff = value; }
    float CurrentIncrement() const { return increment * (incrementBuff * baseIncrement); }

    void OnReceiveBallInput(int32_t ballId);
    void ChangeFeverValue(float value);
    /// True if the gauge is full and the fever ball is on the board.
    bool IsReady() const;
    void ActiveFever();
    void StopFever();
    void Update(float deltaTime);

    FeverState State() const { return state; }
    float FeverValue() const { return feverValue; }

    /// True if the player started a fever in this round.
    bool WasActivatedThisRound() const;
    /// Calculates the damage that this round's fever does to each enemy. Depends on the collected
    /// balls and the attack of the living creatures.
    int32_t CalculateFeverDamage();
    int32_t FeverDamage_Player() const { return feverDamage; }

    Event<FeverState, float> OnFeverValueChanged;

    /// The damage of the rival's fever in this round.
    int32_t feverDamage_Enemy = 0;

private:
    void EmitEvent() const { OnFeverValueChanged(state, feverValue); }

    Battle& battle;
    FeverState state = FeverState::Charge;
    float feverValue = 0;
    float increment = 0, baseIncrement = 1, incrementBuff = DefaultIncrementBuff;
    /// True while the fever ball is on the board.
    bool isFeverBallOnBoard = false;
    float activeDuration = 0, totalActiveDuration = 0;
    int32_t lastActiveRound = -1;
    /// The balls collected in `lastActiveRound`.
    std::vector<int32_t> commandRecord;
    int32_t feverDamage = 0;
};

}  // namespace ruvo
