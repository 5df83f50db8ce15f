#include "battle/rules/Battle.h"

#include <algorithm>
#include <limits>

#include "base/Errors.h"
#include "base/Numbers.h"
#include "battle/rules/ai/AIUtils.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"

namespace ruvo {

Battle::Battle(const StaticDataContainer& data, const BattleSetup& setup)
    : data(data),
      gameMode(setup.gameMode),
      dungeonLevel(gameMode == Def::GameBattleMode::PVE
                       ? data.GetDungeonLevelDataByID(setup.dungeonId)
                       : nullptr),
      random(setup.seed),
      localRandom(setup.seed),
      maxRound(IsRealTime() ? Truncate(data.GetGMSetting("PvPMaxRound"))
                            : std::numeric_limits<int32_t>::max()),
      battleClearMgr(dungeonLevel) {
    if (gameMode < Def::GameBattleMode::PVE || gameMode > Def::GameBattleMode::PVPRescue) {
        throw MalformedDataError("Unknown battle mode");
    }
    if (IsRealTime() && setup.opponentUuid < setup.playerUuid) std::swap(teams[0], teams[1]);
    selfTeam.Init(setup.playerData, Def::MainGameTeamTotalCost);
    enemyTeam.Init(setup.enemyData,
                   dungeonLevel ? dungeonLevel->maxCost : Def::MainGameTeamTotalCost);
    for (const NetBattleData& entry : setup.playerData) {
        ++missionProgress.natureCount[static_cast<std::size_t>(entry.enermy.nature)];
    }
    isBossFight = setup.enemyData.front().isBoss;
    for (auto* team : teams) team->SetRandomTarget(random);
    PrepareInput(setup);
}

void Battle::PrepareInput(const BattleSetup& setup) {
    const auto getItemMultiplier = [&](Def::ItemCategory category) {
        const auto item = std::ranges::find(setup.useItems, category, &ItemInstance::category);
        const bool isUsed = item != setup.useItems.end() && gameMode == Def::GameBattleMode::PVE;
        return isUsed ? static_cast<float>(data.GetItemData()[item->id].amount) : 1;
    };
    feverMgr.Init(setup.playerData, getItemMultiplier(Def::ItemCategory::DoubleFever));

    std::vector<float> ballRatio(6, 0.16f);
    if (dungeonLevel) ballRatio = dungeonLevel->ballRates;
    const float commandMultiplier = getItemMultiplier(Def::ItemCategory::FriendlyCommand);
    if (commandMultiplier != 1) {
        // The order must match the team screen's, so that both find the same best command.
        FieldCharacters team = selfTeam.AllCharacters();
        std::ranges::stable_sort(team, {}, &ZeqCharacter::PetID);
        const auto commands = AIUtils::findBestCombination(team);
        const auto balls = commands.empty() ? std::vector<int32_t>() : commands.front().value;
        for (const int32_t ball : balls) {
            const auto index = static_cast<std::size_t>(ball - 1);
            if (index < ballRatio.size()) ballRatio[index] *= commandMultiplier;
        }
    }
    ballPoolMgr.SetBallRatio(std::move(ballRatio));
}

bool Battle::CheckGameOver() {
    if (IsGameEnd()) return true;
    const bool isPlayerTeamDead = selfTeam.IsAllDead(), isEnemyTeamDead = enemyTeam.IsAllDead();
    if ((IsRealTime() && currentRound >= maxRound) || (isPlayerTeamDead && isEnemyTeamDead)) {
        result = ResultState::Draw;
    } else if (battleClearMgr.Complete(*this)) {
        result = ResultState::Victory;
    } else if (battleClearMgr.Defeat(*this) || isPlayerTeamDead) {
        result = ResultState::Defeat;
    } else if (isEnemyTeamDead) {
        result = ResultState::Victory;
    }
    return IsGameEnd();
}

Def::RewardMask Battle::MissionRewardMask() const {
    if (gameMode != Def::GameBattleMode::PVE) return Def::RewardMask::kNotEnter;
    auto rewardMask = Def::RewardMask::kNoReward;
    if (!dungeonLevel) return rewardMask;
    MissionRequirement values = missionProgress;
    values.isWin = result == ResultState::Victory;
    for (const ZeqCharacter* character : selfTeam.AllCharacters()) {
        values.diedCount += character->HP() <= 0 ? 1 : 0;
        values.speciesIds.push_back(character->PetID());
    }
    return rewardMask | MissionHelper::Check(*dungeonLevel, values);
}

}  // namespace ruvo
