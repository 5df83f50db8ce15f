#pragma once

#include <cstdint>
#include <vector>

#include "definitions/rows/Skills.h"

namespace ruvo {

class Battle;
class ZeqCharacter;

/// A lasting skill effect on a creature or the player.
class RuntimeBuff {
public:
    RuntimeBuff(Battle& battle, const RuvoSkillData& skill);
    virtual ~RuntimeBuff() = default;

    /// Merges another skill of the same group into this buff. This may change the buff's duration,
    /// but the first skill's timing and limit still apply.
    virtual void AddBuff(const RuvoSkillData& skill);
    virtual void ExecuteBuff(ZeqCharacter&) {}
    /// Applies the buff's effects to the player.
    virtual void ExecuteBuff() {}
    /// Undoes the buff's effects on a creature.
    virtual void RemoveBuff(ZeqCharacter&) {}
    /// Undoes the buff's effects on the player.
    virtual void RemoveBuff() {}
    virtual void DecreaseDuration() { --currentDuration; }

    /// Returns the skill that created the buff.
    const RuvoSkillData& Data() const { return data; }
    const SkillTypeData& SkillType() const { return data.SkillType(); }
    int32_t CurrentDuration() const { return currentDuration; }
    int32_t CurrentLv() const { return currentLv; }
    /// Returns the first round in which the buff is active, or -1 if not yet known.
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

/// A buff with a separate value for each remaining round. Values are consumed in the order in which
/// the skills were triggered.
class StackableRuntimeBuff : public RuntimeBuff {
public:
    using Value = float (*)(const RuvoSkillData&);
    using LimitGetter = int32_t (*)(const RuvoSkillData&);

    StackableRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value getValue,
                         LimitGetter getLimit);

    void AddBuff(const RuvoSkillData& skill) override;
    void DecreaseDuration() override;

protected:
    /// Appends the skill's value for one more round.
    virtual void OnAddParamList(const RuvoSkillData& skill);
    /// Returns the value for the current round.
    float CurrentParam() const { return paramList.empty() ? 0 : paramList.front(); }

    Value getValue;
    std::vector<float> paramList;

private:
    int32_t maxDuration;
};

/// A buff with one value for the current round and one for the next. Skills used later in the round
/// may replace the next round's value.
class NextRoundRuntimeBuff : public StackableRuntimeBuff {
public:
    NextRoundRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value getValue);

    void AddBuff(const RuvoSkillData& skill) override;

protected:
    void OnAddParamList(const RuvoSkillData& skill) override;
    /// Returns true if the new value (second argument) may replace the existing one (first
    /// argument).
    virtual bool CanOverrideParam(float, float) const { return true; }
};

}  // namespace ruvo
