#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"
#include "definitions/NetBattleData.h"

namespace ruvo {

class Battle;

/// Manages the fever gauge, which fills as the player taps balls. When the gauge is full, a fever
/// ball appears on the board. Tapping it starts a fever, during which tapped balls are collected
/// for an attack on all enemies.
class BattleFeverMgr {
public:
    enum class FeverState { Charge = 0, Active = 1 };

    static constexpr float MaxFeverValue = 100;
    static constexpr float DefaultIncrementBuff = 1;

    explicit BattleFeverMgr(Battle& battle) : battle(battle) {}

    /// Sets how much each tapped ball fills the gauge. The amount depends on how many ball colours
    /// the team's commands use. `itemMultiplier` is the multiplier granted by the player's items.
    void Init(const std::vector<NetBattleData>& team, float itemMultiplier);
    void ChangeIncrement_FeverBuff(float value) { incrementBuff = value; }
    float CurrentIncrement() const { return increment * (incrementBuff * itemMultiplier); }

    void OnReceiveBallInput(int32_t ballId);
    void ChangeFeverValue(float value);
    /// Returns true if the gauge is full and the fever ball is on the board.
    bool IsFeverReady() const;
    void ActiveFever();
    void StopFever();
    void Update(float deltaTime);

    FeverState State() const { return state; }
    float FeverValue() const { return feverValue; }

    /// Returns true if the player started a fever this round.
    bool WasActivatedThisRound() const;
    /// Calculates the damage that this round's fever attack deals to each enemy. The damage depends
    /// on the collected balls and the attack attributes of the player's living creatures.
    int32_t CalculateFeverDamage();
    int32_t FeverDamage_Player() const { return feverDamage; }

    Event<FeverState, float> OnFeverValueChanged;

    /// The damage dealt by the opponent's fever attack this round.
    int32_t feverDamage_Enemy = 0;

private:
    void EmitEvent() const { OnFeverValueChanged(state, feverValue); }

    Battle& battle;
    FeverState state = FeverState::Charge;
    float feverValue = 0;
    float increment = 0, itemMultiplier = 1, incrementBuff = DefaultIncrementBuff;
    /// Whether the fever ball is on the board.
    bool isFeverBallOnBoard = false;
    float activeDuration = 0, totalActiveDuration = 0;
    int32_t lastActiveRound = -1;
    /// The balls collected during the fever in round `lastActiveRound`.
    std::vector<int32_t> commandRecord;
    int32_t feverDamage = 0;
};

}  // namespace ruvo
