#include <algorithm>

#include "battle/rules/Battle.h"
#include "battle/rules/DamageManager.h"
#include "battle/rules/playback/GrenerateHandlers.h"
#include "definitions/rows/Skills.h"

// Both clients of a duel must generate the same random numbers. Don't reorder calls to the random
// number generator in this file.
namespace ruvo {

namespace {

/// Returns the team that a skill affects. An area skill affects the whole team, even if its target
/// is the creature with the lowest HP.
const ZeqCharacterControlManager& GetTargetTeam(const SkillTypeData& buff,
                                                const ZeqCharacterControlManager& myTeam) {
    const bool isOwnTeam = buff.targetSide == Def::SkillBuffTarget::Self ||
                           buff.targetSide == Def::SkillBuffTarget::LessHP_self;
    return isOwnTeam ? myTeam : myTeam.OpposingTeam();
}

/// Returns the creature with the lowest HP, or the team's current target if `living` is empty.
ZeqCharacter* GetLowestHP(const FieldCharacters& living, const ZeqCharacterControlManager& myTeam) {
    const auto lowest = std::ranges::min_element(living, {}, &ZeqCharacter::HP);
    return lowest == living.end() ? myTeam.GetTarget() : *lowest;
}

}  // namespace

void GrenerateBattleDisplayBuffHandler::Execute(const BattleActionGroupData& group) {
    for (const BattleActionClipData& clip : group.group) {
        for (const RuvoSkillData* skill : clip.SkillList(detail.type)) {
            ApplyPlaybackBuff(*skill, battle.GetTeam(clip.side));
        }
    }
}

void GrenerateBattleDisplayBuffHandler::ExecuteQTE(const BattleActionGroupData& group) {
    for (const BattleActionClipData& clip : group.group) {
        for (const RuvoSkillData* skill : clip.skills) {
            ApplyQTEBuff(*skill, battle.GetTeam(clip.side));
        }
    }
}

void GrenerateBattleDisplayBuffHandler::ApplyPlaybackBuff(const RuvoSkillData& skill,
                                                          ZeqCharacterControlManager& myTeam) {
    const SkillTypeData& buff = skill.SkillType();
    for (ZeqCharacter* caster : GetCharacterBySkill(myTeam, skill)) {
        if (buff.targetCount == Def::SkillTargetCount::Single) {
            DoSingleApplyBuff(caster, FindSingleTarget_normal(buff, myTeam, *caster), skill);
        } else if (buff.targetCount == Def::SkillTargetCount::AOE) {
            for (ZeqCharacter* target : GetTargetTeam(buff, myTeam).GetNotDeadCharacters()) {
                DoSingleApplyBuff(caster, target, skill);
            }
        }
    }
}

ZeqCharacter* GrenerateBattleDisplayBuffHandler::FindSingleTarget_normal(
    const SkillTypeData& buff, const ZeqCharacterControlManager& myTeam, ZeqCharacter& from) const {
    switch (buff.targetSide) {
        case Def::SkillBuffTarget::Self:
            return &from;
        case Def::SkillBuffTarget::LessHP_self:
        case Def::SkillBuffTarget::LessHP_enemy:
            return GetLowestHP(GetTargetTeam(buff, myTeam).GetNotDeadCharacters(), myTeam);
        case Def::SkillBuffTarget::Target:
            break;
    }
    return myTeam.GetTarget();
}

void GrenerateBattleDisplayBuffHandler::ApplyQTEBuff(const RuvoSkillData& skill,
                                                     ZeqCharacterControlManager& winningTeam) {
    const SkillTypeData& buff = skill.SkillType();
    if (buff.targetCount == Def::SkillTargetCount::Single) {
        DoSingleApplyBuff(nullptr, FindSingleTarget_QTE(buff, winningTeam), skill);
    } else if (buff.targetCount == Def::SkillTargetCount::AOE) {
        for (ZeqCharacter* target : GetTargetTeam(buff, winningTeam).GetNotDeadCharacters()) {
            DoSingleApplyBuff(nullptr, target, skill);
        }
    }
}

ZeqCharacter* GrenerateBattleDisplayBuffHandler::FindSingleTarget_QTE(
    const SkillTypeData& buff, const ZeqCharacterControlManager& winningTeam) {
    const auto pickRandom = [&](const FieldCharacters& candidates) {
        return candidates.empty() ? winningTeam.GetTarget()
                                  : candidates[battle.random.RandomRange(0, candidates.size())];
    };
    if (buff.group == Def::SkillTypeGroup::Resurrect)
        return pickRandom(winningTeam.GetAllDeadCharacters());
    const FieldCharacters living = GetTargetTeam(buff, winningTeam).GetNotDeadCharacters();
    switch (buff.targetSide) {
        case Def::SkillBuffTarget::Self:
        case Def::SkillBuffTarget::Target:
            return pickRandom(living);
        case Def::SkillBuffTarget::LessHP_self:
        case Def::SkillBuffTarget::LessHP_enemy:
            return GetLowestHP(living, winningTeam);
    }
    return winningTeam.GetTarget();
}

void GrenerateBattleDisplayBuffHandler::DoSingleApplyBuff(ZeqCharacter* from, ZeqCharacter* target,
                                                          const RuvoSkillData& skill) {
    if (!target) return;
    BattleDisplayBuffInfo info{&skill, {target, {}}};
    BattleDisplayATKChange& change = info.target.change;
    change.oldHP = target->HP();
    const auto recordHeal = [&](float amount) {
        change.damage.push_back(DamageData::Heal(amount, target->HP() - change.oldHP));
    };
    switch (skill.SkillType().group) {
        case Def::SkillTypeGroup::Resurrect:
            recordHeal(ResurrectRuntimeSkill::Execute(*target, skill));
            break;
        case Def::SkillTypeGroup::ForceDamage:
            change.damage.emplace_back(ForceDamageRuntimeSkill::Execute(*target, skill), false,
                                       true);
            break;
        case Def::SkillTypeGroup::Heal:
            recordHeal(HealRuntimeSkill::Execute(*target, skill));
            break;
        default: {
            const auto time = detail.type == DisplayType::Buff ? Def::SkillAddTime::Buff
                                                               : Def::SkillAddTime::Debuff;
            if (battle.buffMgr.AddBuff(time, skill, target)) {
                RecordBuffChange(change, *target, skill.SkillType());
            }
        }
    }
    change.newHP = target->HP();

    auto& buffs = detail.buffs;
    auto entry = std::ranges::find(buffs, from, &BattleDisplayBuffDescript::from);
    if (entry == buffs.end()) entry = buffs.insert(entry, {from, {}});
    entry->record.push_back(std::move(info));
}

}  // namespace ruvo
