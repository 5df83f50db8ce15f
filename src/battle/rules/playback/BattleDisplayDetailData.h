#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/StaticVector.h"
#include "battle/rules/ZeqCharacter.h"

/// The data needed to animate a battle step.
namespace ruvo {

/// The steps of an action, in order, and the last step of a round.
enum class DisplayType : int32_t {
    Buff = 0,
    Debuff = 1,
    SingleAttack = 2,
    AOE = 3,
    Fever = 4,
    ActionEnd = 5,
    Normal_Total = 6,
    RoundEnd = 7
};

/// The state of a buff after a change. If the buff has ended, `round` and `level` are 0.
struct BattleDisplayBuff {
    /// The ID of the skill type.
    int32_t buffID = 0;
    int32_t round = 0, level = 0;
};

struct BattleDisplayATKChange {
    float oldHP = 0, newHP = 0;
    /// Large enough for one heal and one reflected hit per target.
    StaticVector<6, DamageData> damage;
    /// The latest state of each affected buff.
    std::vector<BattleDisplayBuff> buffList;
};

struct BattleDisplayATKChar {
    ZeqCharacter* ruvo = nullptr;
    BattleDisplayATKChange change;
};

/// One use of an attack skill.
struct BattleDisplayATK {
    const RuvoSkillData* skill = nullptr;
    StaticVector<3, BattleDisplayATKChar> to;
    /// The effects on the attacker.
    BattleDisplayATKChange fromAttr;
};

struct BattleDisplayATKDescript {
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayATK> atkList;
};

/// One use of a non-attack skill on one target.
struct BattleDisplayBuffInfo {
    const RuvoSkillData* skill = nullptr;
    BattleDisplayATKChar to;
};

struct BattleDisplayBuffDescript {
    /// Null for QTE skills.
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayBuffInfo> record;
};

/// The outcome of a step. `type` determines which list is filled. Each list has one entry per
/// creature, in the order in which the creatures were first involved.
struct BattleDisplayDetailData {
    DisplayType type{};
    /// For SingleAttack and AOE, grouped by attacker.
    std::vector<BattleDisplayATKDescript> attacks;
    /// For Buff and Debuff, grouped by caster.
    std::vector<BattleDisplayBuffDescript> buffs;
    /// For Fever, ActionEnd and RoundEnd, one per affected creature.
    std::vector<BattleDisplayATKChar> changes;
    /// True if more skills are played directly after this step.
    bool hasFollowUp = false;

    bool IsEmpty() const { return attacks.empty() && buffs.empty() && changes.empty(); }
};

}  // namespace ruvo
