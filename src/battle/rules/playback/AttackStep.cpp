#include "base/Numbers.h"
#include "battle/rules/Battle.h"
#include "battle/rules/DamageManager.h"
#include "battle/rules/SkillHandlers.h"
#include "battle/rules/buffs/RuntimeBuffs.h"
#include "battle/rules/playback/GrenerateHandlers.h"
#include "definitions/rows/Skills.h"

// Both clients of a duel must generate the same random numbers. Don't reorder calls to the random
// number generator in this file.
namespace ruvo {

void GrenerateBattleDisplayATKHandler::Execute(const BattleActionGroupData& group) {
    for (const BattleActionClipData& clip : group.group) {
        auto skills = clip.SkillList(detail.type);
        if (skills.empty()) continue;
        actionSkillCount += clip.CountPlayableSkills();
        for (const RuvoSkillData* skill : skills) ExecuteAttack(*skill, battle.GetTeam(clip.side));
    }
}

void GrenerateBattleDisplayATKHandler::ExecuteAttack(const RuvoSkillData& skill,
                                                     ZeqCharacterControlManager& myTeam) {
    for (ZeqCharacter* from : GetCharacterBySkill(myTeam, skill)) {
        if (detail.type == DisplayType::AOE) {
            DoDamage(*from, FindAllTargets(myTeam.OpposingTeam()), skill);
        } else if (ZeqCharacter* target = FindSingleTarget(myTeam, *from)) {
            FieldCharacters targets;
            targets.push_back(target);
            DoDamage(*from, targets, skill);
        }
    }
}

ZeqCharacter* GrenerateBattleDisplayATKHandler::FindSingleTarget(ZeqCharacterControlManager& myTeam,
                                                                 ZeqCharacter& from) {
    const FieldCharacters opponents = myTeam.OpposingTeam().GetNotDeadCharacters();
    if (from.IsConfusion()) {
        auto& targets = from.targetManager;
        if (!targets.overrideAttackTarget && !opponents.empty()) {
            targets.overrideAttackTarget =
                opponents[battle.random.RandomRange(0, opponents.size())];
        }
        return targets.GetTarget();
    }
    for (ZeqCharacter* opponent : opponents) {
        if (const auto* tauntBuff = opponent->buffContainer.Get<TauntRuntimeBuff>()) {
            tauntBuff->ExecuteBuff(myTeam, *opponent);
        }
    }
    return myTeam.GetTarget();
}

FieldCharacters GrenerateBattleDisplayATKHandler::FindAllTargets(
    const ZeqCharacterControlManager& enemyTeam) const {
    if (!battle.IsRealTime()) return enemyTeam.AllCharacters();
    // In real-time battles, both teams keep their dead creatures, so those that died in earlier
    // rounds must be skipped.
    FieldCharacters targets;
    for (ZeqCharacter* character : enemyTeam.AllCharacters()) {
        if (!character->IsDead() || character->DeathRound() == battle.currentRound) {
            targets.push_back(character);
        }
    }
    return targets;
}

void GrenerateBattleDisplayATKHandler::DoDamage(ZeqCharacter& from, const FieldCharacters& targets,
                                                const RuvoSkillData& skill) {
    if (from.IsStun()) return;
    BattleDisplayATK attack;
    attack.skill = &skill;
    attack.attackerChange.oldHP = std::trunc(from.HP());
    for (ZeqCharacter* to : targets) ApplyDamage(from, *to, attack);

    ApplyStateBuff(Def::SkillBuffTarget::Self, from, skill, attack.attackerChange);
    ExecuteBuff(Def::SkillExecuteTime::Attack, from, attack.attackerChange);
    DecreaseAllBuffDuration(Def::SkillDecreaseTime::Attack, from, attack.attackerChange);

    auto& attacks = detail.attacks;
    auto entry = std::ranges::find(attacks, &from, &BattleDisplayATKDescript::from);
    if (entry == attacks.end()) entry = attacks.insert(entry, {&from, {}});
    entry->attacks.push_back(std::move(attack));
}

void GrenerateBattleDisplayATKHandler::ApplyDamage(ZeqCharacter& from, ZeqCharacter& to,
                                                   BattleDisplayATK& attack) {
    const bool isHit = CalculateAccuary(from, to);
    const bool isCritical = CalculateCritical(from);
    const float amount = DamageManager::CalculateSingleTotalDamage(
        battle, *attack.skill, from, to, isCritical, isHit, actionSkillCount);
    const DamageData damage(amount, isCritical, isHit);

    BattleDisplayATKChange& change =
        attack.targets.emplace_back(&to, BattleDisplayATKChange()).change;
    change.oldHP = to.HP();
    OnHurt(to, damage, change);
    ApplyDamage_Attacker(from, to, damage, attack);

    ApplyStateBuff(Def::SkillBuffTarget::Target, to, *attack.skill, change);
    ExecuteBuff(Def::SkillExecuteTime::GetHurt, to, change);
    DecreaseAllBuffDuration(Def::SkillDecreaseTime::GetHurt, to, change);
}

bool GrenerateBattleDisplayATKHandler::CalculateAccuary(const ZeqCharacter& from,
                                                        const ZeqCharacter& to) {
    return battle.random.RandomRange(0.0f, 1.0f) < from.Accuary() / to.Evasion();
}

bool GrenerateBattleDisplayATKHandler::CalculateCritical(const ZeqCharacter& from) {
    const float rate = from.buffMultipliers.buffedCriticalRatio;
    return rate > 0 && battle.random.RandomRange(0.0f, 1.0f) <= rate;
}

void GrenerateBattleDisplayATKHandler::ApplyDamage_Attacker(ZeqCharacter& from, ZeqCharacter& to,
                                                            const DamageData& damage,
                                                            BattleDisplayATK& attack) {
    if (damage.isHit) {
        if (attack.skill->SkillType().group == Def::SkillTypeGroup::VampireATK) {
            const float fraction = VampireATKSkillHandler::GetHeal(*attack.skill);
            OnHeal(from, fraction * damage.damage, attack.attackerChange);
        }
        const auto* reflectionBuff = to.buffContainer.Get<ReflectDamageRuntimeBuff>();
        if (reflectionBuff &&
            reflectionBuff->SkillType().executeTime == Def::SkillExecuteTime::GetHurt) {
            OnHurt(from, DamageData(reflectionBuff->ExecuteBuff(damage.damage), false, true),
                   attack.attackerChange);
        }
    }
    attack.attackerChange.newHP = from.HP();
}

void GrenerateBattleDisplayATKHandler::OnHeal(ZeqCharacter& character, float heal,
                                              BattleDisplayATKChange& change) {
    const auto amount = static_cast<float>(Ceil(heal));
    const float previousHP = character.HP();
    character.OnHeal(amount);
    change.damage.push_back(DamageData::Heal(amount, character.HP() - previousHP));
    change.newHP = character.HP();
}

void GrenerateBattleDisplayATKHandler::ApplyStateBuff(Def::SkillBuffTarget target,
                                                      ZeqCharacter& character,
                                                      const RuvoSkillData& skill,
                                                      BattleDisplayATKChange& change) {
    const SkillTypeData& type = skill.SkillType();
    if (type.targetSide != target) return;
    if (!battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, skill, &character)) return;
    change.newHP = character.HP();
    RecordBuffChange(change, character, type);
}

void GrenerateBattleDisplayATKHandler::ExecuteBuff(Def::SkillExecuteTime time,
                                                   ZeqCharacter& character,
                                                   BattleDisplayATKChange& change) {
    battle.buffMgr.ExecuteBuff(time, &character);
    change.newHP = character.HP();
}

}  // namespace ruvo
