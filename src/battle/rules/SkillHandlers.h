#pragma once

#include <cstdint>

#include "base/Numbers.h"
#include "definitions/rows/Skills.h"

/// What the parameters of a skill mean, by the group of its type. A missing parameter is 0.
namespace ruvo {

namespace detail {

template <int32_t Index>
float RealParameter(const RuvoSkillData& skill) {
    return skill.GetSkillTypeParam(Index);
}

template <int32_t Index>
int32_t WholeParameter(const RuvoSkillData& skill) {
    return Truncate(skill.GetSkillTypeParam(Index));
}

}  // namespace detail

namespace CommonSkillHandler {
/// The strength of an attack skill; 0 for every group that doesn't attack by it.
float GetSkillATK(const RuvoSkillData& skill);
}  // namespace CommonSkillHandler

namespace BodySizeATKSkillHandler {
/// In place of the table's factor.
inline constexpr auto GetSizeParm = detail::RealParameter<1>;
}  // namespace BodySizeATKSkillHandler

namespace NatureATKSkillHandler {
/// On top of a nature factor above 1.
inline constexpr auto GetNatureParm = detail::RealParameter<1>;
}  // namespace NatureATKSkillHandler

namespace PoisonATKSkillHandler {
inline constexpr auto GetProbability = detail::RealParameter<1>;
/// The share of the maximum HP that each poisoning takes.
inline constexpr auto GetPoisonDamage = detail::RealParameter<2>;
}  // namespace PoisonATKSkillHandler

namespace ParalysisATKSkillHandler {
inline constexpr auto GetProbability = detail::RealParameter<1>;
/// The level at which the target is stunned.
inline constexpr auto GetParalysisMax = detail::WholeParameter<2>;
}  // namespace ParalysisATKSkillHandler

namespace ConfusionATKSkillHandler {
inline constexpr auto GetProbability = detail::RealParameter<1>;
}  // namespace ConfusionATKSkillHandler

namespace DeathATKSkillHandler {
inline constexpr auto GetProbability = detail::RealParameter<1>;
}  // namespace DeathATKSkillHandler

namespace TrueDamageATKSkillHandler {
/// For each level of the attacker.
inline constexpr auto GetDamage = detail::RealParameter<0>;
}  // namespace TrueDamageATKSkillHandler

namespace SuicideATKSkillHandler {
inline constexpr auto GetProbability = detail::RealParameter<2>;
}  // namespace SuicideATKSkillHandler

namespace VampireATKSkillHandler {
/// The share of the damage that the attacker gains.
inline constexpr auto GetHeal = detail::RealParameter<1>;
}  // namespace VampireATKSkillHandler

namespace HealSkillHandler {
/// A share of the maximum HP.
inline constexpr auto GetHeal = detail::RealParameter<0>;
}  // namespace HealSkillHandler

namespace DamageReflectSkillHandler {
inline constexpr auto GetReflectDamage = detail::RealParameter<0>;
inline constexpr auto GetMax = detail::WholeParameter<1>;
}  // namespace DamageReflectSkillHandler

namespace UndeathSkillHandler {
/// The HP that a lethal hit leaves.
inline constexpr auto GetHPLeft = detail::RealParameter<0>;
}  // namespace UndeathSkillHandler

/// Also that of the nature protection.
namespace ShieldSkillHandler {
inline constexpr auto GetDefParam = detail::RealParameter<0>;
inline constexpr auto GetMax = detail::WholeParameter<1>;
}  // namespace ShieldSkillHandler

namespace CritialSkillHandler {
inline constexpr auto GetCritParam = detail::RealParameter<0>;
}  // namespace CritialSkillHandler

namespace StateATKSkillHandler {
inline constexpr auto GetDamageParam = detail::RealParameter<0>;
}  // namespace StateATKSkillHandler

namespace ComboHitSkillHandler {
inline constexpr auto GetDamageParam = detail::RealParameter<0>;
/// How many skills must be played together.
inline constexpr auto GetSkillCount = detail::RealParameter<1>;
}  // namespace ComboHitSkillHandler

namespace TauntSkillHandler {
inline constexpr auto GetMax = detail::WholeParameter<0>;
}  // namespace TauntSkillHandler

namespace AttributeDamageSkillHandler {
/// Which attributes may be added to the attack.
inline constexpr auto GetAttrParam = detail::WholeParameter<1>;
}  // namespace AttributeDamageSkillHandler

namespace ChangeBallColorSkillHandler {
inline constexpr auto GetFromColor = detail::WholeParameter<0>;
inline constexpr auto GetToColor = detail::WholeParameter<1>;
}  // namespace ChangeBallColorSkillHandler

namespace ChangeBallColorOccurrenceRateSkillHandler {
inline constexpr auto GetColor = detail::WholeParameter<0>;
/// Below 1 balls go.
inline constexpr auto GetAmount = detail::WholeParameter<1>;
}  // namespace ChangeBallColorOccurrenceRateSkillHandler

namespace ChangeBallAmountSkillHandler {
/// Below 1 balls go.
inline constexpr auto GetAmount = detail::WholeParameter<0>;
}  // namespace ChangeBallAmountSkillHandler

namespace CommandRecordLimitSkillHandler {
inline constexpr auto GetLimit = detail::RealParameter<0>;
}  // namespace CommandRecordLimitSkillHandler

namespace FeverSkillHandler {
inline constexpr auto GetBuffParam = detail::RealParameter<0>;
}  // namespace FeverSkillHandler

namespace ExtraRewardSkillHandler {
inline constexpr auto GetParam = detail::RealParameter<0>;
}  // namespace ExtraRewardSkillHandler

namespace ForceDamageSkillHandler {
/// A share of the maximum HP.
inline constexpr auto GetPercent = detail::RealParameter<0>;
}  // namespace ForceDamageSkillHandler

namespace ResurrectSkillHandler {
/// A share of the maximum HP.
inline constexpr auto GetPercent = detail::RealParameter<0>;
}  // namespace ResurrectSkillHandler

}  // namespace ruvo
