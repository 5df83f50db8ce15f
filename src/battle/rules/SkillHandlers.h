#pragma once

#include <cstdint>

#include "base/Numbers.h"
#include "definitions/rows/Skills.h"

/// Named accessors for the parameters of each skill group. Missing parameters default to 0.
namespace ruvo {

namespace detail {

template <int32_t Index>
float FloatParameter(const RuvoSkillData& skill) {
    return skill.GetSkillTypeParam(Index);
}

template <int32_t Index>
int32_t IntParameter(const RuvoSkillData& skill) {
    return Truncate(skill.GetSkillTypeParam(Index));
}

}  // namespace detail

namespace CommonSkillHandler {
/// Returns an attack skill's damage multiplier, or 0 if the skill's group has none.
float GetSkillATK(const RuvoSkillData& skill);
}  // namespace CommonSkillHandler

namespace BodySizeATKSkillHandler {
/// Returns the damage multiplier that replaces the one from the body size table.
inline constexpr auto GetSizeParm = detail::FloatParameter<1>;
}  // namespace BodySizeATKSkillHandler

namespace NatureATKSkillHandler {
/// Returns the extra damage multiplier against targets whose nature is weak to the skill's nature.
inline constexpr auto GetNatureParm = detail::FloatParameter<1>;
}  // namespace NatureATKSkillHandler

namespace PoisonATKSkillHandler {
inline constexpr auto GetProbability = detail::FloatParameter<1>;
/// Returns the damage per tick, as a fraction of the target's maximum HP.
inline constexpr auto GetPoisonDamage = detail::FloatParameter<2>;
}  // namespace PoisonATKSkillHandler

namespace ParalysisATKSkillHandler {
inline constexpr auto GetProbability = detail::FloatParameter<1>;
/// Returns the paralysis level at which the target is stunned.
inline constexpr auto GetParalysisMax = detail::IntParameter<2>;
}  // namespace ParalysisATKSkillHandler

namespace ConfusionATKSkillHandler {
inline constexpr auto GetProbability = detail::FloatParameter<1>;
}  // namespace ConfusionATKSkillHandler

namespace DeathATKSkillHandler {
inline constexpr auto GetProbability = detail::FloatParameter<1>;
}  // namespace DeathATKSkillHandler

namespace TrueDamageATKSkillHandler {
/// Returns the damage per attacker level.
inline constexpr auto GetDamage = detail::FloatParameter<0>;
}  // namespace TrueDamageATKSkillHandler

namespace SuicideATKSkillHandler {
inline constexpr auto GetProbability = detail::FloatParameter<2>;
}  // namespace SuicideATKSkillHandler

namespace VampireATKSkillHandler {
/// Returns the fraction of the damage dealt that the attacker regains as HP.
inline constexpr auto GetHeal = detail::FloatParameter<1>;
}  // namespace VampireATKSkillHandler

namespace HealSkillHandler {
/// Returns the fraction of the maximum HP that is restored.
inline constexpr auto GetHeal = detail::FloatParameter<0>;
}  // namespace HealSkillHandler

namespace DamageReflectSkillHandler {
inline constexpr auto GetReflectDamage = detail::FloatParameter<0>;
inline constexpr auto GetMax = detail::IntParameter<1>;
}  // namespace DamageReflectSkillHandler

namespace UndeathSkillHandler {
/// Returns the HP remaining after a lethal hit.
inline constexpr auto GetHPLeft = detail::FloatParameter<0>;
}  // namespace UndeathSkillHandler

/// Parameters of Shield and NatureProtect skills.
namespace ShieldSkillHandler {
inline constexpr auto GetDefParam = detail::FloatParameter<0>;
inline constexpr auto GetMax = detail::IntParameter<1>;
}  // namespace ShieldSkillHandler

namespace CritialSkillHandler {
inline constexpr auto GetCritParam = detail::FloatParameter<0>;
}  // namespace CritialSkillHandler

namespace StateATKSkillHandler {
inline constexpr auto GetDamageParam = detail::FloatParameter<0>;
}  // namespace StateATKSkillHandler

namespace ComboHitSkillHandler {
inline constexpr auto GetDamageParam = detail::FloatParameter<0>;
/// Returns the minimum number of skills that must be played together for the damage bonus.
inline constexpr auto GetSkillCount = detail::FloatParameter<1>;
}  // namespace ComboHitSkillHandler

namespace TauntSkillHandler {
inline constexpr auto GetMax = detail::IntParameter<0>;
}  // namespace TauntSkillHandler

namespace AttributeDamageSkillHandler {
/// Returns the ID of the attribute set from which the extra attack value is picked at random.
inline constexpr auto GetAttrParam = detail::IntParameter<1>;
}  // namespace AttributeDamageSkillHandler

namespace ChangeBallColorSkillHandler {
inline constexpr auto GetFromColor = detail::IntParameter<0>;
inline constexpr auto GetToColor = detail::IntParameter<1>;
}  // namespace ChangeBallColorSkillHandler

namespace ChangeBallColorOccurrenceRateSkillHandler {
inline constexpr auto GetColor = detail::IntParameter<0>;
/// Returns the number of balls to add. Negative values remove balls.
inline constexpr auto GetAmount = detail::IntParameter<1>;
}  // namespace ChangeBallColorOccurrenceRateSkillHandler

namespace ChangeBallAmountSkillHandler {
/// Returns the number of balls to add. Negative values remove balls.
inline constexpr auto GetAmount = detail::IntParameter<0>;
}  // namespace ChangeBallAmountSkillHandler

namespace CommandRecordLimitSkillHandler {
inline constexpr auto GetLimit = detail::FloatParameter<0>;
}  // namespace CommandRecordLimitSkillHandler

namespace FeverSkillHandler {
inline constexpr auto GetBuffParam = detail::FloatParameter<0>;
}  // namespace FeverSkillHandler

namespace ExtraRewardSkillHandler {
inline constexpr auto GetParam = detail::FloatParameter<0>;
}  // namespace ExtraRewardSkillHandler

namespace ForceDamageSkillHandler {
/// Returns the damage, as a fraction of the maximum HP.
inline constexpr auto GetPercent = detail::FloatParameter<0>;
}  // namespace ForceDamageSkillHandler

namespace ResurrectSkillHandler {
/// Returns the HP after revival, as a fraction of the maximum HP.
inline constexpr auto GetPercent = detail::FloatParameter<0>;
}  // namespace ResurrectSkillHandler

}  // namespace ruvo
