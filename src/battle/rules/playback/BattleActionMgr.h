#pragma once

#include <optional>
#include <ranges>
#include <vector>

#include "battle/rules/playback/BattleDisplayDetailData.h"

namespace ruvo {

class Battle;

/// Skills that were triggered together, or a fever attack.
struct BattleActivedSkillData {
    /// The time left on the countdown. Higher values are earlier.
    float time = 0;
    std::vector<const RuvoSkillData*> activedSkills;
    bool isFever = false;
    int32_t feverValue = 0;
};

/// Returns the step in which a skill is played, or `std::nullopt` for skills that take effect when
/// they are triggered.
std::optional<DisplayType> GetDisplayType(const SkillTypeData& skill);

/// An entry of the attack queue.
struct BattleActionClipData {
    float time = 0;
    Def::TeamSide side{};
    bool isFever = false;
    int32_t feverValue = 0;
    /// All triggered skills, in order.
    std::vector<const RuvoSkillData*> skills;

    /// Returns the skills that are played in the given step.
    auto SkillList(DisplayType type) const {
        return skills | std::views::filter([type](const RuvoSkillData* skill) {
                   return GetDisplayType(skill->SkillType()) == type;
               });
    }
    /// Returns the number of skills that have a playback step.
    int32_t SkillCount() const;
};

/// Actions that are played together: one team's action and, if any, the other team's response.
struct BattleActionGroupData {
    StaticVector<2, BattleActionClipData> group;
};

/// Orders and groups the skills of both teams for playback.
class BattleActionMgr {
public:
    using Batches = std::vector<BattleActivedSkillData>;

    /// Builds the attack queue. The skills of each side must be sorted by descending time. Ties are
    /// broken at random. Fevers come last.
    void GenerateAttackQueue(Battle& battle, Batches player, Batches enemy,
                             const std::optional<BattleActivedSkillData>& feverPlayer = {},
                             const std::optional<BattleActivedSkillData>& feverEnemy = {});
    /// Groups the queue for playback. Joins consecutive entries of the same side, then pairs them
    /// with the other side's response. Returns the queue indices that make up each joined entry.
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
