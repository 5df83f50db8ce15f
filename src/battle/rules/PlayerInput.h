#pragma once

#include <cstdint>
#include <vector>

/// What the player enters by hand in a battle. On auto nothing is tapped, so that these keep still.
namespace ruvo {

/// The balls that can be tapped.
class BallPoolMgr {
public:
    /// The share of each colour.
    void Init(std::vector<float> probability) { ballRatio = std::move(probability); }
    const std::vector<float>& BallRatio() const { return ballRatio; }

private:
    std::vector<float> ballRatio;
};

/// The balls of the command that is being entered.
class BattleBallRecordMgr {
public:
    static constexpr int32_t defaultMaxRecord = 4;

    void ChangeMaxRecord(int32_t max) { maxRecord = max; }
    int32_t MaxRecord() const { return maxRecord; }

private:
    int32_t maxRecord = defaultMaxRecord;
};

/// The gauge that tapped balls fill, and the attack that it allows.
class BattleFeverMgr {
public:
    static constexpr float DefaultIncrementBuff = 1;

    void Init(float increment) { baseIncrement = increment; }
    void ChangeIncrement_FeverBuff(float value) { incrementBuff = value; }
    float CurrentIncrement() const { return incrementBuff * baseIncrement; }

    bool IsActivedThisRound(int32_t round) const { return round == lastActiveRound; }
    int32_t FeverDamage_Player() const { return feverDamage; }

    /// What the rival's fever does in this round.
    int32_t feverDamage_Enemy = 0;

private:
    float baseIncrement = 1, incrementBuff = DefaultIncrementBuff;
    int32_t lastActiveRound = -1;
    int32_t feverDamage = 0;
};

}  // namespace ruvo
