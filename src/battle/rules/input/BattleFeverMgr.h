#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"
#include "definitions/NetBattleData.h"

namespace ruvo {

class Battle;

/// The gauge that tapped balls fill. When it is full, a ball comes that starts the fever: for some
/// seconds balls are collected for an attack on all enemies.
class BattleFeverMgr {
public:
    enum class FeverState { Charge = 0, Active = 1 };

    static constexpr float MaxFeverValue = 100;
    static constexpr float DefaultIncrementBuff = 1;

    explicit BattleFeverMgr(Battle& battle) : battle(battle) {}

    /// The fewer colours a team's commands use, the less a ball counts.
    void Init(const std::vector<NetBattleData>& team, float baseIncrement);
    void ChangeIncrement_FeverBuff(float value) { incrementBuff = value; }
    float CurrentIncrement() const { return increment * (incrementBuff * baseIncrement); }

    void OnReceiveBallInput(int32_t ballId);
    void ChangeFeverValue(float value);
    /// The gauge is full, and its ball waits on the board.
    bool IsReady() const;
    void ActiveFever();
    void StopFever();
    void Update(float deltaTime);

    FeverState State() const { return state; }
    float FeverValue() const { return feverValue; }

    /// Whether the player started a fever in this round.
    bool IsActivedThisRound() const;
    /// What the round's fever does to each enemy, by the strength of those who live.
    int32_t CalculateFeverDamage();
    int32_t FeverDamage_Player() const { return feverDamage; }

    Event<FeverState, float> OnFeverValueChanged;

    /// What the rival's fever does in this round.
    int32_t feverDamage_Enemy = 0;

private:
    void EmitEvent() const { OnFeverValueChanged(state, feverValue); }

    Battle& battle;
    FeverState state = FeverState::Charge;
    float feverValue = 0;
    float increment = 0, baseIncrement = 1, incrementBuff = DefaultIncrementBuff;
    /// The fever's ball has been made and not been tapped.
    bool feverActiveReady = false;
    float activeDuration = 0, totalActiveDuration = 0;
    int32_t lastActiveRound = -1;
    /// What was collected in that round.
    std::vector<int32_t> commandRecord;
    int32_t feverDamage = 0;
};

}  // namespace ruvo
