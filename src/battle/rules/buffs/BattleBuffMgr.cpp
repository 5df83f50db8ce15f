#include "battle/rules/buffs/BattleBuffMgr.h"

#include "battle/rules/Battle.h"
#include "battle/rules/SkillHandlers.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

using enum Def::SkillTypeGroup;

CharBuffContainer& BattleBuffMgr::GetContainer(ZeqCharacter* character) {
    return character ? character->buffContainer : playerBuffs;
}

bool BattleBuffMgr::CanSuccess(const RuvoSkillData& skill) {
    const auto rollSuccess = [&](float probability) {
        return battle.random.RandomRange(0.0f, 1.0f) < probability;
    };
    switch (skill.SkillType().group) {
        case PoisonATK:
            return rollSuccess(PoisonATKSkillHandler::GetProbability(skill));
        case ParalysisATK:
            return rollSuccess(ParalysisATKSkillHandler::GetProbability(skill));
        case ConfusionATK:
            return rollSuccess(ConfusionATKSkillHandler::GetProbability(skill));
        case DeathATK:
            return rollSuccess(DeathATKSkillHandler::GetProbability(skill));
        case SuicideATK:
            return rollSuccess(SuicideATKSkillHandler::GetProbability(skill));
        default:
            return true;
    }
}

bool BattleBuffMgr::AddBuff(Def::SkillAddTime time, const RuvoSkillData& skill,
                            ZeqCharacter* character) {
    const SkillTypeData& type = skill.SkillType();
    if (type.duration == 0 || type.triggerTime != time) return false;
    if (!CanSuccess(skill)) return false;

    if (type.type == Def::SkillType::BallPool || type.type == Def::SkillType::Special) {
        character = nullptr;
    } else {
        if (!character || character->IsDead()) return false;
        const bool isStatusEffect = type.group == PoisonATK || type.group == ConfusionATK ||
                                    type.group == DeathATK || type.group == ParalysisATK;
        if (isStatusEffect && character->buffContainer.HasBuff(StateProtect)) return false;
    }
    if (const auto buff = GetContainer(character).Add(battle, skill)) {
        ActivateBuff(type.activeTime, buff, character);
    }
    return true;
}

void BattleBuffMgr::ActivateBuff(Def::SkillActiveTime time,
                                 const std::shared_ptr<RuntimeBuff>& buff,
                                 ZeqCharacter* character) {
    if (CheckBuffEnd(buff, GetContainer(character))) return;
    if (buff->ActiveRound() == -1) {
        const bool isNow = time == Def::SkillActiveTime::Now;
        if (!isNow && time != Def::SkillActiveTime::NextRound) return;
        buff->SetActiveRound(battle.currentRound + (isNow ? 0 : 1));
    }
    if (buff->IsBuffActived()) ExecuteBuff(Def::SkillExecuteTime::OnActive, character);
}

void BattleBuffMgr::ExecuteBuff(Def::SkillExecuteTime time, ZeqCharacter* character) {
    for (const auto& buff : GetContainer(character).GetBuffByExecuteTime(time)) {
        if (!buff->IsBuffActived()) continue;
        character ? buff->ExecuteBuff(*character) : buff->ExecuteBuff();
    }
}

BattleBuffMgr::SkillTypes BattleBuffMgr::DecreaseDuration(Def::SkillDecreaseTime time,
                                                          ZeqCharacter* character) {
    SkillTypes decreasedTypes;
    CharBuffContainer& container = GetContainer(character);
    for (const auto& buff : container.GetBuffByDecreaseTime(time)) {
        if (!buff->IsBuffActived()) continue;
        decreasedTypes.push_back(&buff->SkillType());
        buff->DecreaseDuration();
        CheckBuffEnd(buff, container);
    }
    return decreasedTypes;
}

BattleBuffMgr::SkillTypes BattleBuffMgr::ClearRoundEndBuff(ZeqCharacter* character) {
    SkillTypes removedTypes;
    CharBuffContainer& container = GetContainer(character);
    for (const auto& buff : CharBuffContainer::Buffs(container.GetAllBuff())) {
        if (!buff->IsBuffActived() || !buff->SkillType().clearRoundEnd) continue;
        removedTypes.push_back(&buff->SkillType());
        container.OnBuffEnd(buff);
    }
    return removedTypes;
}

bool BattleBuffMgr::CheckBuffEnd(const std::shared_ptr<RuntimeBuff>& buff,
                                 CharBuffContainer& container) {
    if (buff->CurrentDuration() > 0 && buff->CurrentLv() != 0) return false;
    container.OnBuffEnd(buff);
    return true;
}

}  // namespace ruvo
