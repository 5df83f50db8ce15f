#pragma once

#include <vector>

#include "battle/rules/buffs/CharBuffContainer.h"

namespace ruvo {

/// Manages the buffs of a battle. Skill types specify when their buffs are added, executed and
/// counted down.
///
/// BallPool and Special skills affect the player instead of a creature. For their buffs,
/// `character` is null.
class BattleBuffMgr {
public:
    using Types = std::vector<const SkillTypeData*>;

    explicit BattleBuffMgr(Battle& battle) : battle(battle) {}

    /// Tries to add a skill's buff. Returns true on success. Does nothing unless `time` is the
    /// skill's trigger time. May advance the random generator even if the creature is immune.
    bool AddBuff(Def::SkillAddTime time, const RuvoSkillData& skill, ZeqCharacter* character);
    void ExecuteBuff(Def::SkillExecuteTime time, ZeqCharacter* character);
    /// Decreases the duration of all buffs that are counted down at `time`. Returns their types.
    Types DecreaseDuration(Def::SkillDecreaseTime time, ZeqCharacter* character);
    /// Removes all buffs that end with the round. Returns their types.
    Types ClearRoundEndBuff(ZeqCharacter* character);

    const CharBuffContainer& PlayerBuffs() const { return playerBuffs; }

private:
    CharBuffContainer& GetContainer(ZeqCharacter* character);
    bool CanSuccess(const RuvoSkillData& skill);
    void ActivateBuff(Def::SkillActiveTime time, const std::shared_ptr<RuntimeBuff>& buff,
                      ZeqCharacter* character);
    bool CheckBuffEnd(const std::shared_ptr<RuntimeBuff>& buff, CharBuffContainer& container);

    Battle& battle;
    CharBuffContainer playerBuffs;
};

}  // namespace ruvo
