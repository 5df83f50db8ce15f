#include "battle/rules/buffs/RuntimeBuffs.h"

#include <algorithm>

#include "battle/rules/Battle.h"
#include "battle/rules/SkillHandlers.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

class PoisonRuntimeBuff : public RuntimeBuff {
public:
    using RuntimeBuff::RuntimeBuff;

    /// Reduces the carrier's HP, but never below 1.
    void ExecuteBuff(ZeqCharacter& carrier) override {
        const float fraction = PoisonATKSkillHandler::GetPoisonDamage(data);
        const auto amount = static_cast<float>(RoundHalfEven(carrier.MaxHP() * fraction));
        carrier.OnHurt(carrier.HP() - amount > 0 ? amount : carrier.HP() - 1);
    }
};

/// A buff whose level rises with each additional paralysis skill. At the maximum level, the carrier
/// is stunned.
class StunRuntimeBuff : public RuntimeBuff {
public:
    using RuntimeBuff::RuntimeBuff;

    void AddBuff(const RuvoSkillData& skill) override {
        RuntimeBuff::AddBuff(skill);
        currentLv = std::max(std::min(currentLv + 1, StunLevel()), 0);
    }
    void ExecuteBuff(ZeqCharacter& carrier) override {
        if (currentLv == StunLevel()) carrier.OnStun(true);
    }
    void RemoveBuff(ZeqCharacter& carrier) override { carrier.OnStun(false); }

private:
    int32_t StunLevel() const { return ParalysisATKSkillHandler::GetParalysisMax(data); }
};

class ConfusionRuntimeBuff : public RuntimeBuff {
public:
    using RuntimeBuff::RuntimeBuff;

    void ExecuteBuff(ZeqCharacter& carrier) override { carrier.OnConfusion(true); }
    void RemoveBuff(ZeqCharacter& carrier) override {
        carrier.OnConfusion(false);
        carrier.targetManager.overrideAttackTarget = nullptr;
    }
};

class DeathRuntimeBuff : public RuntimeBuff {
public:
    using RuntimeBuff::RuntimeBuff;

    void ExecuteBuff(ZeqCharacter& carrier) override {
        if (IsBuffActived()) carrier.OnHurt(carrier.HP());
    }
};

/// A buff that sets one of its carrier's multipliers.
class MultiplierRuntimeBuff : public RuntimeBuff {
public:
    MultiplierRuntimeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target,
                          float neutralValue)
        : RuntimeBuff(battle, skill), target(target), neutralValue(neutralValue) {}

    void ExecuteBuff(ZeqCharacter& carrier) override {
        if (IsBuffActived()) carrier.buffMultipliers.*target = Value();
    }
    void RemoveBuff(ZeqCharacter& carrier) override {
        carrier.buffMultipliers.*target = neutralValue;
    }

private:
    virtual float Value() const { return data.GetSkillTypeParam(0); }

    float BuffMultiper::* target;
    float neutralValue;
};

/// A buff that raises or lowers an attribute in steps. Opposing skills cancel each other out.
class BattleAttributeBuff : public MultiplierRuntimeBuff {
public:
    BattleAttributeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target,
                        Def::SkillBuffAttribute attribute)
        : MultiplierRuntimeBuff(battle, skill, target, 1), attribute(attribute) {
        currentLv = ClampLevel(GetSteps(skill));
    }

    void AddBuff(const RuvoSkillData& skill) override {
        currentLv = ClampLevel(currentLv + GetSteps(skill));
        RuntimeBuff::AddBuff(skill);
    }

private:
    /// Returns the number of steps. Only the skill type's parameters count, not the skill's own.
    static int64_t GetSteps(const RuvoSkillData& skill) {
        const auto& param = skill.SkillType().param;
        return param.empty() ? 0 : Truncate(param.front());
    }
    static int32_t ClampLevel(int64_t level) {
        return static_cast<int32_t>(std::clamp<int64_t>(level, -3, 3));
    }
    float Value() const override { return battle.data.GetBuffValue(attribute, currentLv); }

    Def::SkillBuffAttribute attribute;
};

/// A buff that multiplies the damage to its carrier. The factor can change every round.
class ShieldRuntimeBuff : public StackableRuntimeBuff {
public:
    ShieldRuntimeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target)
        : StackableRuntimeBuff(battle, skill, ShieldSkillHandler::GetDefParam,
                               ShieldSkillHandler::GetMax),
          target(target) {}

    void ExecuteBuff(ZeqCharacter& character) override {
        if (!IsBuffActived()) return;
        carrier = &character;
        character.buffMultipliers.*target = CurrentParam();
    }
    void DecreaseDuration() override {
        StackableRuntimeBuff::DecreaseDuration();
        if (carrier) ExecuteBuff(*carrier);
    }
    void RemoveBuff(ZeqCharacter& character) override { character.buffMultipliers.*target = 0; }

private:
    float BuffMultiper::* target;
    ZeqCharacter* carrier = nullptr;
};

class CommandRecordLimitRuntimeBuff : public NextRoundRuntimeBuff {
public:
    CommandRecordLimitRuntimeBuff(Battle& battle, const RuvoSkillData& skill)
        : NextRoundRuntimeBuff(battle, skill, CommandRecordLimitSkillHandler::GetLimit) {}

    void ExecuteBuff() override {
        if (IsBuffActived()) battle.ballRecordMgr.ChangeMaxRecord(Truncate(CurrentParam()));
    }
    void RemoveBuff(ZeqCharacter&) override { RemoveBuff(); }
    void RemoveBuff() override {
        battle.ballRecordMgr.ChangeMaxRecord(BattleBallRecordMgr::defaultMaxRecord);
    }
};

class FeverRuntimeBuff : public NextRoundRuntimeBuff {
public:
    FeverRuntimeBuff(Battle& battle, const RuvoSkillData& skill)
        : NextRoundRuntimeBuff(battle, skill, FeverSkillHandler::GetBuffParam) {}

    void ExecuteBuff() override {
        if (IsBuffActived()) battle.feverMgr.ChangeIncrement_FeverBuff(CurrentParam());
    }
    void RemoveBuff() override {
        battle.feverMgr.ChangeIncrement_FeverBuff(BattleFeverMgr::DefaultIncrementBuff);
    }

private:
    bool CanOverrideParam(float currentValue, float value) const override {
        return value <= currentValue;
    }
};

/// A buff that increases the player's rewards.
class ExtraRewardRuntimeBuff : public RuntimeBuff {
public:
    ExtraRewardRuntimeBuff(Battle& battle, const RuvoSkillData& skill, float Battle::* rate)
        : RuntimeBuff(battle, skill), rate(rate) {}

    void ExecuteBuff() override {
        battle.*rate = std::max(battle.*rate, ExtraRewardSkillHandler::GetParam(data));
    }

private:
    float Battle::* rate;
};

float ConstantOne(const RuvoSkillData&) {
    return 1;
}

template <class Buff, auto... Details>
std::shared_ptr<RuntimeBuff> MakeBuff(Battle& battle, const RuvoSkillData& skill) {
    return std::make_shared<Buff>(battle, skill, Details...);
}

struct BuffFactory {
    Def::SkillTypeGroup group;
    std::shared_ptr<RuntimeBuff> (*make)(Battle& battle, const RuvoSkillData& skill);
};

using enum Def::SkillTypeGroup;
using Multiplier = BuffMultiper;
using Attribute = Def::SkillBuffAttribute;

constexpr BuffFactory buffFactories[] = {
    {PoisonATK, MakeBuff<PoisonRuntimeBuff>},
    {ParalysisATK, MakeBuff<StunRuntimeBuff>},
    {ConfusionATK, MakeBuff<ConfusionRuntimeBuff>},
    {DeathATK, MakeBuff<DeathRuntimeBuff>},
    {SuicideATK, MakeBuff<DeathRuntimeBuff>},
    {DamageReflect, MakeBuff<ReflectDamageRuntimeBuff, DamageReflectSkillHandler::GetReflectDamage,
                             DamageReflectSkillHandler::GetMax>},
    {Undeath, MakeBuff<UndeathRuntimeBuff>},
    {Shield, MakeBuff<ShieldRuntimeBuff, &Multiplier::buffedShield>},
    {NatureProtect, MakeBuff<ShieldRuntimeBuff, &Multiplier::buffedNatureProtect>},
    {Critical, MakeBuff<MultiplierRuntimeBuff, &Multiplier::buffedCriticalRatio, 0.0f>},
    {StateATK, MakeBuff<MultiplierRuntimeBuff, &Multiplier::buffedStateATK, 1.0f>},
    {StateProtect, MakeBuff<RuntimeBuff>},
    {Taunt, MakeBuff<TauntRuntimeBuff, ConstantOne, TauntSkillHandler::GetMax>},
    {CommandRecordLimit, MakeBuff<CommandRecordLimitRuntimeBuff>},
    {Fever, MakeBuff<FeverRuntimeBuff>},
    {EXPExtraReward, MakeBuff<ExtraRewardRuntimeBuff, &Battle::extraExp>},
    {COINSExtraReward, MakeBuff<ExtraRewardRuntimeBuff, &Battle::extraCoin>},
    {AD, MakeBuff<BattleAttributeBuff, &Multiplier::buffAtkRatio, Attribute::AD>},
    {AR, MakeBuff<BattleAttributeBuff, &Multiplier::buffDefRatio, Attribute::AR>},
    {AP, MakeBuff<BattleAttributeBuff, &Multiplier::buffAbilityAtkRatio, Attribute::AP>},
    {MR, MakeBuff<BattleAttributeBuff, &Multiplier::buffAbilityDefRatio, Attribute::MR>},
    {Accuracy,
     MakeBuff<BattleAttributeBuff, &Multiplier::buffedAccuracyRatio, Attribute::Accuracy>},
    {Guard, MakeBuff<BattleAttributeBuff, &Multiplier::buffedEvasionRatio, Attribute::evasion>},
};

}  // namespace

float ReflectDamageRuntimeBuff::ExecuteBuff(float damage) const {
    return IsBuffActived() ? static_cast<float>(Floor(CurrentParam() * damage)) : 0;
}

float UndeathRuntimeBuff::ExecuteBuff(const ZeqCharacter& carrier, float damage) const {
    return IsBuffActived() ? carrier.HP() - UndeathSkillHandler::GetHPLeft(data) : damage;
}

void TauntRuntimeBuff::ExecuteBuff(ZeqCharacterControlManager& enemyTeam,
                                   ZeqCharacter& carrier) const {
    if (IsBuffActived()) enemyTeam.targetMgr.overrideAttackTarget = &carrier;
}

void TauntRuntimeBuff::RemoveBuff(ZeqCharacter& carrier) {
    carrier.Team().OpposingTeam().targetMgr.overrideAttackTarget = nullptr;
}

std::shared_ptr<RuntimeBuff> CreateRuntimeBuff(Battle& battle, const RuvoSkillData& skill) {
    const auto group = skill.SkillType().group;
    const auto found = std::ranges::find(buffFactories, group, &BuffFactory::group);
    return found == std::end(buffFactories) ? nullptr : found->make(battle, skill);
}

}  // namespace ruvo
