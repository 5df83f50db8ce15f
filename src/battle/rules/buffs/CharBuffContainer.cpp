#include "battle/rules/buffs/CharBuffContainer.h"

#include <algorithm>
#include <iterator>

#include "battle/rules/buffs/RuntimeBuffs.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

std::shared_ptr<RuntimeBuff> CharBuffContainer::Add(Battle& battle, const RuvoSkillData& skill) {
    for (const auto& buff : buffList) {
        if (buff->SkillType().group != skill.SkillType().group) continue;
        buff->AddBuff(skill);
        return buff;
    }
    auto buff = CreateRuntimeBuff(battle, skill);
    if (buff) buffList.push_back(buff);
    return buff;
}

RuntimeBuff* CharBuffContainer::Get(Def::SkillTypeGroup group) const {
    for (const auto& buff : buffList) {
        if (buff->SkillType().group == group) return buff.get();
    }
    return nullptr;
}

template <class Test>
CharBuffContainer::Buffs CharBuffContainer::Filter(Test test) const {
    Buffs selected;
    std::ranges::copy_if(buffList, std::back_inserter(selected),
                         [&](const auto& buff) { return test(buff->SkillType()); });
    return selected;
}

CharBuffContainer::Buffs CharBuffContainer::GetBuffByExecuteTime(Def::SkillExecuteTime time) const {
    return Filter([&](const SkillTypeData& type) { return type.executeTime == time; });
}

CharBuffContainer::Buffs CharBuffContainer::GetBuffByDecreaseTime(
    Def::SkillDecreaseTime time) const {
    return Filter([&](const SkillTypeData& type) { return type.decreaseTime == time; });
}

void CharBuffContainer::OnBuffEnd(const std::shared_ptr<RuntimeBuff>& buff) {
    const auto position = std::ranges::find(buffList, buff);
    if (position == buffList.end()) return;
    const auto endingBuff = *position;
    buffList.erase(position);
    if (handler) endingBuff->RemoveBuff(*handler);
    endingBuff->RemoveBuff();
}

void CharBuffContainer::Clear() {
    while (!buffList.empty()) OnBuffEnd(Buffs::value_type(buffList.front()));
}

}  // namespace ruvo
