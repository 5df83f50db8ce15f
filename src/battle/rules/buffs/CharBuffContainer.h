#pragma once

#include <memory>
#include <vector>

#include "battle/rules/buffs/RuntimeBuff.h"

namespace ruvo {

/// The buffs of a creature, or of the player's side: at most one of each skill group, in the order
/// in which the groups came in.
class CharBuffContainer {
public:
    /// Shared, since a buff may end while it acts.
    using Buffs = std::vector<std::shared_ptr<RuntimeBuff>>;

    /// `handler` is the creature; the side has none.
    explicit CharBuffContainer(ZeqCharacter* handler = nullptr) : handler(handler) {}

    /// Adds a skill's buff, or strengthens the one that its group has. None when the group leaves
    /// no buff.
    std::shared_ptr<RuntimeBuff> Add(Battle& battle, const RuvoSkillData& skill);

    /// The group's buff, or none.
    RuntimeBuff* Get(Def::SkillTypeGroup group) const;
    template <class Buff>
    Buff* Get() const {
        return static_cast<Buff*>(Get(Buff::group));
    }
    bool ContainBuff(Def::SkillTypeGroup group) const { return Get(group) != nullptr; }
    const Buffs& GetAllBuff() const { return buffList; }
    Buffs GetBuffByExecuteTime(Def::SkillExecuteTime time) const;
    Buffs GetBuffByDecreaseTime(Def::SkillDecreaseTime time) const;

    /// Takes back what the buff did and drops it. One that has ended already stays so.
    void OnBuffEnd(const std::shared_ptr<RuntimeBuff>& buff);
    void Clear();

private:
    template <class Test>
    Buffs Select(Test test) const;

    ZeqCharacter* handler;
    Buffs buffList;
};

}  // namespace ruvo
