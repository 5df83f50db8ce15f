#pragma once

#include <vector>

#include "battle/rules/buffs/CharBuffContainer.h"

namespace ruvo {

/// Manages all buffs in a battle.
///
/// Buffs from BallPool and Special skills affect the player rather than a creature. For these
/// buffs, `AddBuff` ignores `character`, and the other functions expect null.
class BattleBuffMgr {
public:
    using SkillTypes = std::vector<const SkillTypeData*>;

    explicit BattleBuffMgr(Battle& battle) : battle(battle) {}

    /// Adds a skill's buff if `time` is the skill's trigger time. Returns true if the buff was
    /// accepted, even if it only cancelled out an existing one.
    ///
    /// May advance the random number generator even if the creature is immune.
    bool AddBuff(Def::SkillAddTime time, const RuvoSkillData& skill, ZeqCharacter* character);
    void ExecuteBuff(Def::SkillExecuteTime time, ZeqCharacter* character);
    /// Decrements the remaining duration of all active buffs that tick down at `time`. Returns
    /// their skill types.
    SkillTypes DecreaseDuration(Def::SkillDecreaseTime time, ZeqCharacter* character);
    /// Removes all active buffs that expire at the end of the round. Returns their skill types.
    SkillTypes ClearRoundEndBuff(ZeqCharacter* character);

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
