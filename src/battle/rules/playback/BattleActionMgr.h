#pragma once

#include <optional>
#include <ranges>
#include <vector>

#include "battle/rules/playback/BattleDisplayDetailData.h"

namespace ruvo {

class Battle;

/// A batch of skills triggered together, or a fever attack.
struct BattleActivedSkillData {
    /// The time left on the countdown when the skills were triggered, in seconds.
    float time = 0;
    std::vector<const RuvoSkillData*> activedSkills;
    bool isFever = false;
    int32_t feverValue = 0;
};

/// Returns the playback step for a skill, or `std::nullopt` if the skill takes effect as soon as it
/// is triggered.
std::optional<DisplayType> GetDisplayType(const SkillTypeData& skill);

/// An entry in the attack queue.
struct BattleActionClipData {
    float time = 0;
    Def::TeamSide side{};
    bool isFever = false;
    int32_t feverValue = 0;
    /// The skills, in the order in which they were triggered.
    std::vector<const RuvoSkillData*> skills;

    /// Returns the skills played in the given step.
    auto SkillList(DisplayType type) const {
        return skills | std::views::filter([type](const RuvoSkillData* skill) {
                   return GetDisplayType(skill->SkillType()) == type;
               });
    }
    /// Returns the number of skills that have a playback step.
    int32_t CountPlayableSkills() const;
};

/// A group of actions played together: one team's action and, optionally, the other team's
/// response.
struct BattleActionGroupData {
    StaticVector<2, BattleActionClipData> group;
};

/// Orders and groups both teams' skills for playback.
class BattleActionMgr {
public:
    using Batches = std::vector<BattleActivedSkillData>;

    /// Builds the attack queue from both teams' skills. Each team's batches must be sorted by
    /// remaining time in descending order. Ties between the teams are broken at random. Fever
    /// attacks come last.
    void GenerateAttackQueue(Battle& battle, Batches player, Batches enemy,
                             const std::optional<BattleActivedSkillData>& playerFever = {},
                             const std::optional<BattleActivedSkillData>& enemyFever = {});
    /// Groups the attack queue's entries for playback. Merges consecutive entries from the same
    /// team, except fever attacks, then pairs each action with the other team's response. Returns
    /// the queue indices of each set of merged entries.
    std::vector<std::vector<int32_t>> GroupAction();

    const std::vector<BattleActionClipData>& GetActionList() const { return attackQueue; }
    const std::vector<BattleActionGroupData>& GetActionGroupList() const { return actionGroup; }
    void Clear();

private:
    void EnqueueActionQueue(Def::TeamSide side, BattleActivedSkillData batch);

    std::vector<BattleActionClipData> attackQueue;
    std::vector<BattleActionGroupData> actionGroup;
};

}  // namespace ruvo
