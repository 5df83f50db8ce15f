#include "battle/rules/buffs/RuntimeBuff.h"

#include <algorithm>

#include "battle/rules/Battle.h"

namespace ruvo {

RuntimeBuff::RuntimeBuff(Battle& battle, const RuvoSkillData& skill)
    : battle(battle), data(skill), currentDuration(skill.SkillType().duration) {}

void RuntimeBuff::AddBuff(const RuvoSkillData& skill) {
    currentDuration = skill.SkillType().duration;
}

bool RuntimeBuff::IsBuffActived() const {
    return activeRound >= 1 && battle.currentRound >= activeRound;
}

StackableRuntimeBuff::StackableRuntimeBuff(Battle& battle, const RuvoSkillData& skill,
                                           Value valueOf, Limit maxOf)
    : RuntimeBuff(battle, skill),
      valueOf(valueOf),
      paramList(static_cast<std::size_t>(std::max(currentDuration, 0)), valueOf(skill)),
      maxStack(maxOf(skill)) {}

void StackableRuntimeBuff::AddBuff(const RuvoSkillData& skill) {
    const int32_t added = skill.SkillType().duration;
    const int32_t overflow = std::max(currentDuration + added - maxStack, 0);
    currentDuration += added - overflow;
    for (int32_t i = 0; i < added - overflow; ++i) OnAddParamList(skill);
}

void StackableRuntimeBuff::OnAddParamList(const RuvoSkillData& skill) {
    paramList.push_back(valueOf(skill));
}

void StackableRuntimeBuff::DecreaseDuration() {
    RuntimeBuff::DecreaseDuration();
    // If the buff lasts longer than its list of values, the last value stays in effect.
    if (paramList.size() > 1) paramList.erase(paramList.begin());
}

NextRoundRuntimeBuff::NextRoundRuntimeBuff(Battle& battle, const RuvoSkillData& skill,
                                           Value valueOf)
    : StackableRuntimeBuff(battle, skill, valueOf, [](const RuvoSkillData&) { return 2; }) {
    paramList.assign(1, valueOf(skill));
}

void NextRoundRuntimeBuff::AddBuff(const RuvoSkillData& skill) {
    if (IsBuffActived()) {
        StackableRuntimeBuff::AddBuff(skill);
    } else {
        OnAddParamList(skill);
    }
}

void NextRoundRuntimeBuff::OnAddParamList(const RuvoSkillData& skill) {
    const float value = valueOf(skill);
    const std::size_t round = IsBuffActived() ? 1 : 0;
    if (round == paramList.size()) {
        paramList.push_back(value);
    } else if (CanOverrideParam(paramList[round], value)) {
        paramList[round] = value;
    }
}

}  // namespace ruvo
