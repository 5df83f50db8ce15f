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
                                           Value getValue, LimitGetter getLimit)
    : RuntimeBuff(battle, skill),
      getValue(getValue),
      paramList(static_cast<std::size_t>(std::max(currentDuration, 0)), getValue(skill)),
      maxDuration(getLimit(skill)) {}

void StackableRuntimeBuff::AddBuff(const RuvoSkillData& skill) {
    const int32_t addedDuration = skill.SkillType().duration;
    const int32_t overflow = std::max(currentDuration + addedDuration - maxDuration, 0);
    currentDuration += addedDuration - overflow;
    for (int32_t i = 0; i < addedDuration - overflow; ++i) OnAddParamList(skill);
}

void StackableRuntimeBuff::OnAddParamList(const RuvoSkillData& skill) {
    paramList.push_back(getValue(skill));
}

void StackableRuntimeBuff::DecreaseDuration() {
    RuntimeBuff::DecreaseDuration();
    // If the buff lasts longer than its list of values, the last value stays in effect.
    if (paramList.size() > 1) paramList.erase(paramList.begin());
}

NextRoundRuntimeBuff::NextRoundRuntimeBuff(Battle& battle, const RuvoSkillData& skill,
                                           Value getValue)
    : StackableRuntimeBuff(battle, skill, getValue, [](const RuvoSkillData&) { return 2; }) {
    paramList.assign(1, getValue(skill));
}

void NextRoundRuntimeBuff::AddBuff(const RuvoSkillData& skill) {
    if (IsBuffActived()) {
        StackableRuntimeBuff::AddBuff(skill);
    } else {
        OnAddParamList(skill);
    }
}

void NextRoundRuntimeBuff::OnAddParamList(const RuvoSkillData& skill) {
    const float value = getValue(skill);
    const std::size_t index = IsBuffActived() ? 1 : 0;
    if (index == paramList.size()) {
        paramList.push_back(value);
    } else if (CanOverrideParam(paramList[index], value)) {
        paramList[index] = value;
    }
}

}  // namespace ruvo
