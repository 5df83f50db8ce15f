#pragma once

#include <memory>
#include <vector>

#include "battle/rules/buffs/RuntimeBuff.h"

namespace ruvo {

/// The buffs on a creature or the player, in insertion order. Holds at most one buff per skill
/// group.
class CharBuffContainer {
public:
    /// Shared pointers keep a buff alive if it is removed while executing.
    using Buffs = std::vector<std::shared_ptr<RuntimeBuff>>;

    /// Creates an empty container. `handler` is the creature that carries the buffs, or null for
    /// the player.
    explicit CharBuffContainer(ZeqCharacter* handler = nullptr) : handler(handler) {}

    /// Adds a skill's buff, or merges it into the existing buff of the same skill group. Returns
    /// null if the group doesn't create buffs.
    std::shared_ptr<RuntimeBuff> Add(Battle& battle, const RuvoSkillData& skill);

    /// Returns the skill group's buff, or null if there is none.
    RuntimeBuff* Get(Def::SkillTypeGroup group) const;
    template <class Buff>
    Buff* Get() const {
        return static_cast<Buff*>(Get(Buff::group));
    }
    bool HasBuff(Def::SkillTypeGroup group) const { return Get(group) != nullptr; }
    const Buffs& GetAllBuff() const { return buffList; }
    Buffs GetBuffByExecuteTime(Def::SkillExecuteTime time) const;
    Buffs GetBuffByDecreaseTime(Def::SkillDecreaseTime time) const;

    /// Removes a buff and undoes its effects. Does nothing if the buff has already been removed.
    void OnBuffEnd(const std::shared_ptr<RuntimeBuff>& buff);
    void Clear();

private:
    template <class Test>
    Buffs Filter(Test test) const;

    ZeqCharacter* handler;
    Buffs buffList;
};

}  // namespace ruvo
