#include "battle/rules/MissionHelper.h"

#include <algorithm>

namespace ruvo::MissionHelper {

namespace {

bool IsFulfilled(const DungeonMission& mission, const MissionRequirement& values) {
    const auto filter = [&](std::size_t index) {
        return index < mission.filter.size() ? mission.filter[index] : 0;
    };
    const auto hasSpecies = [&] { return std::ranges::count(values.speciesIds, filter(0)) > 0; };
    using enum Def::DungeonStarRewardType;
    switch (mission.type) {
        case MissionVictory:
            return values.isWin;
        case MissonZeroDied:
            return values.diedCount == 0;
        case MissionRound:
            return values.isWin && values.roundCount <= filter(0);
        case MissionTeamMember: {
            const auto nature = static_cast<std::size_t>(filter(1));
            return nature < values.natureCount.size() && values.natureCount[nature] >= filter(0);
        }
        case MissionRoundNumCmd:
            return values.maxRoundCmdCount >= filter(0);
        case MissionBattleNumCmd:
            return values.maxBattleCmdCount >= filter(0);
        case MissionContainsSPRuvo:
            return hasSpecies();
        case MissionNorContainsSPRuvo:
            return !hasSpecies();
        case None:
        case MissionCountDown:
            break;
    }
    return false;
}

Def::RewardMask ClearMask(std::size_t index) {
    using enum Def::RewardMask;
    constexpr Def::RewardMask stars[] = {kFirstMissionClear, kSecondRewardClear, kThirdRewardClear};
    return index < std::size(stars) ? stars[index] : kNoReward;
}

}  // namespace

Def::RewardMask Check(const DungeonLevelData& level, const MissionRequirement& values) {
    auto completedMissions = Def::RewardMask::kNotEnter;
    for (std::size_t i = 0; i < level.dungeonMissions.size(); ++i) {
        if (IsFulfilled(level.dungeonMissions[i], values))
            completedMissions = completedMissions | ClearMask(i);
    }
    return completedMissions;
}

}  // namespace ruvo::MissionHelper
