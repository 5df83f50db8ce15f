#pragma once

#include <cstdint>
#include <vector>

#include "definitions/rows/Skills.h"

namespace ruvo {

class Battle;
class ZeqCharacter;

/// What a skill leaves behind for some rounds, on a creature or on the player's side as a whole.
/// This one only stands there; others act.
class RuntimeBuff {
public:
    RuntimeBuff(Battle& battle, const RuvoSkillData& skill);
    virtual ~RuntimeBuff() = default;

    /// Another skill of the same group meets the buff, and can change how long it lasts. When the
    /// buff acts and what limits it stay as the first one says.
    virtual void AddBuff(const RuvoSkillData& skill);
    virtual void ExecuteBuff(ZeqCharacter&) {}
    /// Acts for the whole side.
    virtual void ExecuteBuff() {}
    /// Takes back what the buff did to a creature.
    virtual void RemoveBuff(ZeqCharacter&) {}
    /// Takes back what the buff did for the whole side.
    virtual void RemoveBuff() {}
    virtual void DecreaseDuration() { --currentDuration; }

    /// The skill that made it.
    const RuvoSkillData& Data() const { return data; }
    const SkillTypeData& SkillType() const { return data.SkillType(); }
    int32_t CurrentDuration() const { return currentDuration; }
    int32_t CurrentLv() const { return currentLv; }
    /// The first round in which the buff is active; -1 until that is settled.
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

/// Has a value for each round that is left; the oldest skill's come first.
class StackableRuntimeBuff : public RuntimeBuff {
public:
    using Value = float (*)(const RuvoSkillData&);
    using Limit = int32_t (*)(const RuvoSkillData&);

    StackableRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value valueOf, Limit maxOf);

    void AddBuff(const RuvoSkillData& skill) override;
    void DecreaseDuration() override;

protected:
    /// Adds the value of one more round.
    virtual void OnAddParamList(const RuvoSkillData& skill);
    /// This round's value.
    float CurrentParam() const { return paramList.empty() ? 0 : paramList.front(); }

    Value valueOf;
    std::vector<float> paramList;

private:
    int32_t maxStack;
};

/// Has a value for this round and one for the next, which later skills replace.
class NextRoundRuntimeBuff : public StackableRuntimeBuff {
public:
    NextRoundRuntimeBuff(Battle& battle, const RuvoSkillData& skill, Value valueOf);

    void AddBuff(const RuvoSkillData& skill) override;

protected:
    void OnAddParamList(const RuvoSkillData& skill) override;
    virtual bool CanOverrideParam(float, float) const { return true; }
};

}  // namespace ruvo
