#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/StaticVector.h"
#include "battle/rules/ZeqCharacter.h"

/// Records of executed battle steps, used for animation playback.
namespace ruvo {

/// The playback steps of an action, in order, followed by the end-of-round step.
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

/// The state of a buff after a change. `duration` and `level` are 0 if the buff has ended.
struct BattleDisplayBuff {
    int32_t skillTypeId = 0;
    int32_t duration = 0, level = 0;
};

/// The changes to a creature's HP and buffs during a battle step.
struct BattleDisplayATKChange {
    float oldHP = 0, newHP = 0;
    /// The hits and heals, in order. There are at most six, because an attacker can receive one
    /// heal and one reflected hit for each of three targets.
    StaticVector<6, DamageData> damage;
    /// The latest state of each affected buff.
    std::vector<BattleDisplayBuff> buffList;
};

struct BattleDisplayATKChar {
    ZeqCharacter* ruvo = nullptr;
    BattleDisplayATKChange change;
};

/// A single use of an attack skill.
struct BattleDisplayATK {
    const RuvoSkillData* skill = nullptr;
    StaticVector<3, BattleDisplayATKChar> targets;
    /// The changes to the attacker's own HP and buffs, for example from reflected damage.
    BattleDisplayATKChange attackerChange;
};

struct BattleDisplayATKDescript {
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayATK> attacks;
};

/// A single use of a non-attack skill on one target.
struct BattleDisplayBuffInfo {
    const RuvoSkillData* skill = nullptr;
    BattleDisplayATKChar target;
};

struct BattleDisplayBuffDescript {
    /// The caster, or null for QTE skills.
    ZeqCharacter* from = nullptr;
    std::vector<BattleDisplayBuffInfo> record;
};

/// The outcome of a battle step. Only the list that corresponds to `type` is populated. It has one
/// entry per creature, in order of first appearance.
struct BattleDisplayDetailData {
    DisplayType type{};
    /// The attacks in a `SingleAttack` or `AOE` step, grouped by attacker.
    std::vector<BattleDisplayATKDescript> attacks;
    /// The skills used in a `Buff` or `Debuff` step, grouped by caster.
    std::vector<BattleDisplayBuffDescript> buffs;
    /// The changes to each target of a `Fever` step, or to each creature that was alive before an
    /// `ActionEnd` or `RoundEnd` step.
    std::vector<BattleDisplayATKChar> changes;
    /// Whether more skills follow immediately after this step.
    bool hasFollowUpSkills = false;

    bool IsEmpty() const { return attacks.empty() && buffs.empty() && changes.empty(); }
};

}  // namespace ruvo
