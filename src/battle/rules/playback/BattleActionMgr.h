#pragma once

#include <optional>
#include <ranges>
#include <vector>

#include "battle/rules/playback/BattleDisplayDetailData.h"

namespace ruvo {

class Battle;

/// Skills that were triggered together, or the attack of a fever.
struct BattleActivedSkillData {
    /// What was left of the countdown: more means earlier.
    float time = 0;
    std::vector<const RuvoSkillData*> activedSkills;
    bool isFever = false;
    int32_t feverValue = 0;
};

/// The step in which a skill is played. None for skills that act when they are triggered.
std::optional<DisplayType> DisplayTypeOf(const SkillTypeData& skill);

/// One entry of the attack queue.
struct BattleActionClipData {
    float time = 0;
    Def::TeamSide side{};
    bool isFever = false;
    int32_t feverValue = 0;
    /// All that were triggered, in order.
    std::vector<const RuvoSkillData*> skills;

    /// Those that one step plays.
    auto SkillList(DisplayType type) const {
        return skills | std::views::filter([type](const RuvoSkillData* skill) {
                   return DisplayTypeOf(skill->SkillType()) == type;
               });
    }
    /// How many are played.
    int32_t SkillCount() const;
};

/// What is played in one go: a clip, and perhaps the one by which the other side answers.
struct BattleActionGroupData {
    UpTo<2, BattleActionClipData> group;
};

/// Turns what both sides have triggered in a round into the order in which it is played.
class BattleActionMgr {
public:
    using Batches = std::vector<BattleActivedSkillData>;

    /// Both lists go down in time. Equal times are decided by chance.
    void GenerateAttackQueue(Battle& battle, Batches player, Batches enemy,
                             const std::optional<BattleActivedSkillData>& feverPlayer = {},
                             const std::optional<BattleActivedSkillData>& feverEnemy = {});
    /// Joins what one side does in a row and pairs it with the other side's answer. Gives the
    /// places in the queue that were joined.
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
