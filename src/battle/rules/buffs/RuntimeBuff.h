#pragma once

#include <cstdint>
#include <vector>

#include "definitions/rows/Skills.h"

namespace ruvo {

class Battle;
class ZeqCharacter;

/// A skill's lasting effect on a creature or the player. Buffs that only need to be present, such
/// as StateProtect, use this base class directly.
class RuntimeBuff {
public:
    RuntimeBuff(Battle& battle, const RuvoSkillData& skill);
    virtual ~RuntimeBuff() = default;

    /// Merges another skill of the same group into this buff. This may change the duration, but not
    /// the timing or the limit, which come from the first skill.
    virtual void AddBuff(const RuvoSkillData& skill);
    virtual void ExecuteBuff(ZeqCharacter&) {}
    /// Executes a buff that affects the player.
    virtual void ExecuteBuff() {}
    /// Undoes the buff's effects on a creature.
    virtual void RemoveBuff(ZeqCharacter&) {}
    /// Undoes the buff's effects on the player.
    virtual void RemoveBuff() {}
    virtual void DecreaseDuration() { --currentDuration; }

    /// The skill that created the buff.
    const RuvoSkillData& Data() const { return data; }
    const SkillTypeData& SkillType() const { return data.SkillType(); }
    int32_t CurrentDuration() const { return currentDuration; }
    int32_t CurrentLv() const { return currentLv; }
    /// The first round in which the buff is active, or -1 if not yet known.
    int32_t ActiveRound() const { return activeRound; }
    void SetActiveRound(int32_t round) { activeRound = round; }
    bool IsBuffActived() const;

protected:
    Battle& battle;
    const RuvoSkillData& data;
    int32_t currentDuration;
    int32_t currentLv = 1;

private:
    int32_t activeRound = -1;
};

/// A buff with a separate value for each remaining round. The values of earlier skills are used
/// first.
class StackableRuntimeBuff : public RuntimeBuff {
public:
    using Value = float (*)(const RuvoSkillData&);
    using Limit = int32_t (*)(const RuvoSkillData&);

    StackableRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value valueOf, Limit maxOf);

    void AddBuff(const RuvoSkillData& skill) override;
    void DecreaseDuration() override;

protected:
    /// Adds the value for one more round.
    virtual void OnAddParamList(const RuvoSkillData& skill);
    /// Returns the value for this round.
    float CurrentParam() const { return paramList.empty() ? 0 : paramList.front(); }

    Value valueOf;
    std::vector<float> paramList;

private:
    int32_t maxStack;
};

/// A buff with one value for this round and one for the next. Later skills may replace the next
/// round's value.
class NextRoundRuntimeBuff : public StackableRuntimeBuff {
public:
    NextRoundRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value valueOf);

    void AddBuff(const RuvoSkillData& skill) override;

protected:
    void OnAddParamList(const RuvoSkillData& skill) override;
    virtual bool CanOverrideParam(float, float) const { return true; }
};

}  // namespace ruvo
