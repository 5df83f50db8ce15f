#include "battle/rules/DamageManager.h"

#include <algorithm>

#include "battle/rules/Battle.h"
#include "battle/rules/SkillHandlers.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

using enum Def::SkillTypeGroup;

float CommonSkillHandler::GetSkillATK(const RuvoSkillData& skill) {
    switch (skill.SkillType().group) {
        case ATK:
        case AOE:
        case PerforationATK:
        case BodySizeATK:
        case NatureATK:
        case PoisonATK:
        case ParalysisATK:
        case ConfusionATK:
        case DeathATK:
        case SuicideATK:
        case VampireATK:
        case ComboHitATK:
        case AttributeDamageATK:
            return skill.GetSkillTypeParam(0);
        default:
            return 0;
    }
}

namespace DamageManager {

namespace {

/// Returns the extra attack of an `AttributeDamageATK` skill, or 0 for other skills. The value is
/// one of three attributes, picked at random.
float GetExtraAttack(Battle& battle, const RuvoSkillData& skill, const ZeqCharacter& from) {
    if (skill.SkillType().group != AttributeDamageATK) return 0;
    const int32_t attributeIndex = battle.random.RandomRange(0, 3);
    const int32_t attributeSet = AttributeDamageSkillHandler::GetAttrParam(skill);
    if (attributeSet != 0 && attributeSet != 2) return 0;
    if (attributeIndex == 0) return from.Defense();
    if (attributeIndex == 2) return from.AbilityDefense();
    return attributeSet == 2 ? from.Attack() : from.AbilityAttack();
}

/// Returns the attack value of a skill. Buffs are applied twice, because `ZeqCharacter::Attack` and
/// `AbilityAttack` already include them.
float GetAttack(const RuvoSkillData& skill, const ZeqCharacter& from,
                std::optional<int32_t> actionSkillCount) {
    const float attack = skill.isTypeAP
                             ? from.AbilityAttack() * from.buffMultipliers.buffAbilityAtkRatio
                             : from.Attack() * from.buffMultipliers.buffAtkRatio;
    const bool isCombo =
        skill.SkillType().group == ComboHitATK && actionSkillCount &&
        static_cast<float>(*actionSkillCount) >= ComboHitSkillHandler::GetSkillCount(skill);
    return isCombo ? attack * ComboHitSkillHandler::GetDamageParam(skill) : attack;
}

float GetDefense(const RuvoSkillData& skill, const ZeqCharacter& to) {
    const auto group = skill.SkillType().group;
    if (group == PerforationATK || group == SuicideATK) return 1;
    return skill.isTypeAP ? to.AbilityDefense() * to.buffMultipliers.buffAbilityDefRatio
                          : to.Defense() * to.buffMultipliers.buffDefRatio;
}

float GetNatureDamage(const Battle& battle, const RuvoSkillData& skill, const ZeqCharacter& to) {
    float factor = battle.data.GetNatureDamage(skill.nature, to.Nature());
    if (factor > 1 && skill.SkillType().group == NatureATK) {
        factor = factor * NatureATKSkillHandler::GetNatureParm(skill);
    }
    if (to.buffContainer.HasBuff(NatureProtect)) {
        factor = factor * to.buffMultipliers.buffedNatureProtect;
    }
    return factor;
}

float GetBodySizeFactor(const Battle& battle, const RuvoSkillData& skill, const ZeqCharacter& from,
                        const ZeqCharacter& to) {
    if (skill.SkillType().group == BodySizeATK) return BodySizeATKSkillHandler::GetSizeParm(skill);
    return battle.data.GetBodySizeDamage(from.BodySize(), to.BodySize(), !skill.isTypeAP);
}

float GetDamageModifier(const ZeqCharacter& from, const ZeqCharacter& to) {
    const bool hasStatusEffect = to.IsStun() || to.buffContainer.HasBuff(PoisonATK) ||
                                 to.buffContainer.HasBuff(ConfusionATK);
    const float factor = hasStatusEffect ? from.buffMultipliers.buffedStateATK : 1;
    return to.buffContainer.HasBuff(Shield) ? factor * to.buffMultipliers.buffedShield : factor;
}

}  // namespace

float CalculateSingleTotalDamage(Battle& battle, const RuvoSkillData& skill,
                                 const ZeqCharacter& from, const ZeqCharacter& to, bool isCritical,
                                 bool isHit, std::optional<int32_t> actionSkillCount) {
    if (skill.SkillType().group == TrueDamageATK) return TrueDamageSkill::Execute(from, skill);
    if (!isHit) return 0;
    const float extra = GetExtraAttack(battle, skill, from);
    const float attack = GetAttack(skill, from, actionSkillCount);
    const float defence = GetDefense(skill, to);
    const auto level = static_cast<float>(from.Level());
    const float nature = GetNatureDamage(battle, skill, to);
    const float bodySizeFactor = GetBodySizeFactor(battle, skill, from, to);
    const float criticalFactor = isCritical ? battle.data.GetGMSetting("CriticalPower") : 1;
    const float skillAttack = CommonSkillHandler::GetSkillATK(skill);
    // Don't reorder these operations. That would change the rounding.
    const float base = std::max(extra + attack - defence, 1.0f) + (level * 5 + 5) / 10 + 5;
    const float damage = (skillAttack * GetDamageModifier(from, to)) *
                         (criticalFactor * (bodySizeFactor * (nature * base)));
    return static_cast<float>(RoundHalfEven(damage));
}

}  // namespace DamageManager

namespace {

float FractionOfMaxHP(const ZeqCharacter& character, float fraction) {
    return static_cast<float>(Ceil(character.MaxHP() * fraction));
}

}  // namespace

float HealRuntimeSkill::Execute(ZeqCharacter& character, const RuvoSkillData& skill) {
    const float amount = FractionOfMaxHP(character, HealSkillHandler::GetHeal(skill));
    character.OnHeal(amount);
    return amount;
}

float ResurrectRuntimeSkill::Execute(ZeqCharacter& character, const RuvoSkillData& skill) {
    const float amount = FractionOfMaxHP(character, ResurrectSkillHandler::GetPercent(skill));
    character.OnResurrect(amount);
    return amount;
}

float ForceDamageRuntimeSkill::Execute(ZeqCharacter& character, const RuvoSkillData& skill) {
    const float amount = FractionOfMaxHP(character, ForceDamageSkillHandler::GetPercent(skill));
    character.OnHurt(amount);
    return amount;
}

float TrueDamageSkill::Execute(const ZeqCharacter& from, const RuvoSkillData& skill) {
    const float damage =
        static_cast<float>(from.Level()) * TrueDamageATKSkillHandler::GetDamage(skill);
    return static_cast<float>(RoundHalfEven(damage));
}

}  // namespace ruvo
