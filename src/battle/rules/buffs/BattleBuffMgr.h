#pragma once

#include <vector>

#include "battle/rules/buffs/CharBuffContainer.h"

namespace ruvo {

/// Adds buffs, lets them act and counts them down, each at its own moment.
///
/// Skills for the player's board and rewards leave their buff on the side as a whole; for these the
/// creature is none.
class BattleBuffMgr {
public:
    using Types = std::vector<const SkillTypeData*>;

    explicit BattleBuffMgr(Battle& battle) : battle(battle) {}

    /// Whether the skill's buff was accepted. When `time` is the skill's own, the chance is drawn
    /// even if the creature then refuses the buff.
    bool AddBuff(Def::SkillAddTime time, const RuvoSkillData& skill, ZeqCharacter* character);
    void ExecuteBuff(Def::SkillExecuteTime time, ZeqCharacter* character);
    /// Gives the types that were counted down.
    Types DecreaseDuration(Def::SkillDecreaseTime time, ZeqCharacter* character);
    /// Ends what does not outlast a round, and gives its types.
    Types ClearRoundEndBuff(ZeqCharacter* character);

    const CharBuffContainer& PlayerBuffs() const { return playerBuffs; }

private:
    CharBuffContainer& ContainerOf(ZeqCharacter* character);
    bool CanSuccess(const RuvoSkillData& skill);
    void ActiveBuff(Def::SkillActiveTime time, const std::shared_ptr<RuntimeBuff>& buff,
                    ZeqCharacter* character);
    bool CheckBuffEnd(const std::shared_ptr<RuntimeBuff>& buff, CharBuffContainer& container);

    Battle& battle;
    CharBuffContainer playerBuffs;
};

}  // namespace ruvo
