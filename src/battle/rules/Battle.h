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

/// How many skills the player fires by hand.
class ComboCounter {
public:
    /// The skills of one full command.
    void AddActionCombo(int32_t combo) { totalMaxCombo += combo; }
    /// Closes the round's count.
    void CalculateRoundCombo() {
        roundMaxCombo = totalMaxCombo - lastTotalMaxCombo;
        lastTotalMaxCombo = totalMaxCombo;
    }
    int32_t RoundMaxCombo() const { return roundMaxCombo; }
    int32_t TotalMaxCombo() const { return totalMaxCombo; }

private:
    int32_t roundMaxCombo = 0, totalMaxCombo = 0, lastTotalMaxCombo = 0;
};

/// What the rules of a battle read and change. It knows nothing of time, pictures and players'
/// hands; `MainGameMgr` leads through the battle.
class Battle {
public:
    enum class ResultState { NotYet = 0, Defeat = 1, Victory = 2, Draw = 3 };

    /// Both sides take their places and choose a target. Fails with MalformedData when one of them
    /// cannot fight.
    Battle(const StaticDataContainer& data, const BattleSetup& setup);
    Battle(const Battle&) = delete;
    Battle& operator=(const Battle&) = delete;

    ZeqCharacterControlManager& GetTeam(Def::TeamSide side) {
        return side == Def::TeamSide::Enemy ? enemyTeam : selfTeam;
    }
    const ZeqCharacterControlManager& GetTeam(Def::TeamSide side) const {
        return side == Def::TeamSide::Enemy ? enemyTeam : selfTeam;
    }
    /// Both sides, in the order in which the rules go through them. It is the same for both players
    /// of a real-time battle.
    const std::array<ZeqCharacterControlManager*, 2>& Teams() const { return teams; }
    /// A new one at each call.
    int32_t GetBattleUID() { return ++lastBattleUid; }

    bool IsRealTime() const { return gameMode == Def::GameBattleMode::PVPRealTime; }
    /// For choices that the rival's client doesn't make.
    RandomMgr& OneSidedRandom() { return IsRealTime() ? ownRandom : random; }

    /// Decides the battle when it can be decided. The first decision stands.
    bool CheckGameOver();
    bool IsGameEnd() const { return result != ResultState::NotYet; }
    ResultState Result() const { return result; }
    /// The player gives up.
    void Retire() { result = ResultState::Defeat; }
    /// The star missions that were earned in a dungeon.
    Def::RewardMask MissionRewardMask() const;

    const StaticDataContainer& data;
    const Def::GameBattleMode gameMode;
    /// None outside of dungeons.
    const DungeonLevelData* const dungeonLevel;
    RandomMgr random;
    /// For choices that must not move the common source.
    RandomMgr ownRandom;
    int32_t currentRound = 1;
    int32_t maxRound;

    BattleBuffMgr buffMgr{*this};
    /// What the player enters by hand.
    BallPoolMgr ballPoolManager;
    BattleBallRecordMgr ballRecordMgr;
    BattleFeverMgr feverMgr{*this};

    ZeqCharacterControlManager selfTeam{*this, Def::TeamSide::Player};
    ZeqCharacterControlManager enemyTeam{*this, Def::TeamSide::Enemy};

    BattleClearManager battleClearMgr;
    MissionRequirement missions;
    ComboCounter combos;

    /// The enemy who came last is a boss.
    bool isBossFight = false;
    /// The largest extra rates that the battle reached.
    float extraExp = 0, extraCoin = 0;

private:
    /// The balls and the fever, with what the items do that the player took along.
    void PrepareInput(const BattleSetup& setup);

    std::array<ZeqCharacterControlManager*, 2> teams{&selfTeam, &enemyTeam};
    int32_t lastBattleUid = 0;
    ResultState result = ResultState::NotYet;
};

}  // namespace ruvo
