#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/UpTo.h"
#include "battle/rules/ZeqCharacter.h"

/// What a step of the battle did, for those who show it.
namespace ruvo {

/// The steps of an action, in their order, and the one that closes the round.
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

/// A buff as it stands after a change; one that is gone has neither rounds nor a level.
struct BattleDisplayBuff {
    /// The skill type.
    int32_t buffID = 0;
    int32_t round = 0, level = 0;
};

struct BattleDisplayATKChange {
    float oldHP = 0, newHP = 0;
    /// The most is a heal and a reflection for each of three targets.
    UpTo<6, DamageData> damage;
    /// One entry for each buff, with its last state.
    std::vector<BattleDisplayBuff> buffList;
};

struct BattleDisplayATKChar {
    ZeqCharacter* ruvo = nullptr;
    BattleDisplayATKChange change;
};

/// One use of an attack skill.
struct BattleDisplayATK {
    const RuvoSkillData* skill = nullptr;
    UpTo<3, BattleDisplayATKChar> to;
    /// What the attacker got out of it.
    BattleDisplayATKChange fromAttr;
};

struct BattleDisplayATKDescript {
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayATK> atkList;
};

/// One use of another skill on one target.
struct BattleDisplayBuffInfo {
    const RuvoSkillData* skill = nullptr;
    BattleDisplayATKChar to;
};

struct BattleDisplayBuffDescript {
    /// None for the skill that a QTE has won.
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayBuffInfo> record;
};

/// A step's outcome. Its type says which list is filled; each has one entry for a creature, in the
/// order in which they came in.
struct BattleDisplayDetailData {
    DisplayType type{};
    /// SingleAttack and AOE, by attacker.
    std::vector<BattleDisplayATKDescript> attacks;
    /// Buff and Debuff, by caster.
    std::vector<BattleDisplayBuffDescript> buffs;
    /// Fever, ActionEnd and RoundEnd, by the creature that they meet.
    std::vector<BattleDisplayATKChar> changes;
    /// The next step plays skills, too.
    bool isFollowed = false;

    bool IsEmpty() const { return attacks.empty() && buffs.empty() && changes.empty(); }
};

}  // namespace ruvo
