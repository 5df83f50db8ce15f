#pragma once

#include <array>

#include "battle/rules/BattleClearManager.h"
#include "battle/rules/BattleSetup.h"
#include "battle/rules/MissionHelper.h"
#include "battle/rules/RandomMgr.h"
#include "battle/rules/ZeqCharacterControlManager.h"
#include "battle/rules/buffs/BattleBuffMgr.h"
#include "battle/rules/input/BallPoolMgr.h"
#include "battle/rules/input/BattleBallRecordMgr.h"
#include "battle/rules/input/BattleFeverMgr.h"

namespace ruvo {

/// Counts the skills that the player triggers manually.
class ComboCounter {
public:
    /// Adds the number of skills triggered by one full command.
    void AddActionCombo(int32_t combo) { totalMaxCombo += combo; }
    /// Updates the value returned by `RoundMaxCombo`. Must be called exactly once per input phase,
    /// at its end.
    void CalculateRoundCombo() {
        roundMaxCombo = totalMaxCombo - lastTotalMaxCombo;
        lastTotalMaxCombo = totalMaxCombo;
    }
    int32_t RoundMaxCombo() const { return roundMaxCombo; }
    int32_t TotalMaxCombo() const { return totalMaxCombo; }

private:
    int32_t roundMaxCombo = 0, totalMaxCombo = 0, lastTotalMaxCombo = 0;
};

/// The game state of a battle, independent of timing and presentation.
class Battle {
public:
    enum class ResultState { NotYet = 0, Defeat = 1, Victory = 2, Draw = 3 };

    /// Places both teams on the field and picks their targets. Throws `MalformedDataError` if the
    /// setup is invalid.
    Battle(const StaticDataContainer& data, const BattleSetup& setup);
    Battle(const Battle&) = delete;
    Battle& operator=(const Battle&) = delete;

    ZeqCharacterControlManager& GetTeam(Def::TeamSide side) {
        return side == Def::TeamSide::Enemy ? enemyTeam : selfTeam;
    }
    const ZeqCharacterControlManager& GetTeam(Def::TeamSide side) const {
        return side == Def::TeamSide::Enemy ? enemyTeam : selfTeam;
    }
    /// Returns both teams in processing order. The order is the same on both clients of a real-time
    /// battle.
    const std::array<ZeqCharacterControlManager*, 2>& Teams() const { return teams; }
    /// Returns a new ID that is unique within the battle.
    int32_t GetBattleUID() { return ++lastBattleUid; }

    bool IsRealTime() const { return gameMode == Def::GameBattleMode::PVPRealTime; }
    /// Returns the random number generator for decisions made only on this client.
    RandomMgr& LocalRandom() { return IsRealTime() ? localRandom : random; }

    /// Sets the result if the battle is decided. Returns true if the battle is over.
    bool CheckGameOver();
    bool IsGameEnd() const { return result != ResultState::NotYet; }
    ResultState Result() const { return result; }
    /// Forfeits the battle.
    void Retire() { result = ResultState::Defeat; }
    /// Returns a bitmask of the completed star missions, or `kNotEnter` outside dungeons.
    Def::RewardMask MissionRewardMask() const;

    const StaticDataContainer& data;
    const Def::GameBattleMode gameMode;
    /// The battle's dungeon level, or null outside dungeons or if its ID is unknown.
    const DungeonLevelData* const dungeonLevel;
    RandomMgr random;
    /// The random number generator for decisions made only on this client. Using `random` for them
    /// would desynchronise the clients in real-time battles.
    RandomMgr localRandom;
    int32_t currentRound = 1;
    int32_t maxRound;

    BattleBuffMgr buffMgr{*this};
    /// The board of balls that the player taps.
    BallPoolMgr ballPoolMgr;
    /// The command that the player is entering.
    BattleBallRecordMgr ballRecordMgr;
    /// The fever gauge, which fills as the player taps balls.
    BattleFeverMgr feverMgr{*this};

    ZeqCharacterControlManager selfTeam{*this, Def::TeamSide::Player};
    ZeqCharacterControlManager enemyTeam{*this, Def::TeamSide::Enemy};

    BattleClearManager battleClearMgr;
    MissionRequirement missionProgress;
    ComboCounter comboCounter;

    /// True if the last enemy to enter the field is a boss.
    bool isBossFight = false;
    /// The highest experience and coin bonuses among the skills used in the battle.
    float extraExp = 0, extraCoin = 0;

private:
    /// Initialises the ball ratios and the fever gauge, and applies the effects of the player's
    /// items.
    void PrepareInput(const BattleSetup& setup);

    std::array<ZeqCharacterControlManager*, 2> teams{&selfTeam, &enemyTeam};
    int32_t lastBattleUid = 0;
    ResultState result = ResultState::NotYet;
};

}  // namespace ruvo
