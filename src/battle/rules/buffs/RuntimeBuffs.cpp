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

    /// Poison never kills.
    void ExecuteBuff(ZeqCharacter& carrier) override {
        const float share = PoisonATKSkillHandler::GetPoisonDamage(data);
        const auto amount = static_cast<float>(RoundHalfEven(carrier.MaxHP() * share));
        carrier.OnHurt(carrier.HP() - amount > 0 ? amount : carrier.HP() - 1);
    }
};

/// Each further paralysis raises the level, until the carrier is stunned.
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

/// Sets one multiplier of its carrier.
class MultiplierRuntimeBuff : public RuntimeBuff {
public:
    MultiplierRuntimeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target,
                          float neutral)
        : RuntimeBuff(battle, skill), target(target), neutral(neutral) {}

    void ExecuteBuff(ZeqCharacter& carrier) override {
        if (IsBuffActived()) carrier.buffMultipe.*target = Value();
    }
    void RemoveBuff(ZeqCharacter& carrier) override { carrier.buffMultipe.*target = neutral; }

private:
    virtual float Value() const { return data.GetSkillTypeParam(0); }

    float BuffMultiper::* target;
    float neutral;
};

/// Raises or lowers an attribute by steps. Opposed skills cancel each other.
class BattleAttributeBuff : public MultiplierRuntimeBuff {
public:
    BattleAttributeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target,
                        Def::SkillBuffAttribute attribute)
        : MultiplierRuntimeBuff(battle, skill, target, 1), attribute(attribute) {
        currentLv = Limited(Steps(skill));
    }

    void AddBuff(const RuvoSkillData& skill) override {
        currentLv = Limited(currentLv + Steps(skill));
        RuntimeBuff::AddBuff(skill);
    }

private:
    /// The skill's own parameters don't count here.
    static int64_t Steps(const RuvoSkillData& skill) {
        const auto& param = skill.SkillType().param;
        return param.empty() ? 0 : Truncate(param.front());
    }
    static int32_t Limited(int64_t level) {
        return static_cast<int32_t>(std::clamp<int64_t>(level, -3, 3));
    }
    float Value() const override { return battle.data.GetBuffValue(attribute, currentLv); }

    Def::SkillBuffAttribute attribute;
};

/// A factor on the damage that its carrier takes, for each round anew.
class ShieldRuntimeBuff : public StackableRuntimeBuff {
public:
    ShieldRuntimeBuff(Battle& battle, const RuvoSkillData& skill, float BuffMultiper::* target)
        : StackableRuntimeBuff(battle, skill, ShieldSkillHandler::GetDefParam,
                               ShieldSkillHandler::GetMax),
          target(target) {}

    void ExecuteBuff(ZeqCharacter& character) override {
        if (!IsBuffActived()) return;
        carrier = &character;
        character.buffMultipe.*target = CurrentParam();
    }
    void DecreaseDuration() override {
        StackableRuntimeBuff::DecreaseDuration();
        if (carrier) ExecuteBuff(*carrier);
    }
    void RemoveBuff(ZeqCharacter& character) override { character.buffMultipe.*target = 0; }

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
    bool CanOverrideParam(float present, float value) const override { return value <= present; }
};

/// Raises what the player earns in the battle.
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

float OneRound(const RuvoSkillData&) {
    return 1;
}

template <class Buff, auto... Details>
std::shared_ptr<RuntimeBuff> Make(Battle& battle, const RuvoSkillData& skill) {
    return std::make_shared<Buff>(battle, skill, Details...);
}

struct BuffOfGroup {
    Def::SkillTypeGroup group;
    std::shared_ptr<RuntimeBuff> (*make)(Battle& battle, const RuvoSkillData& skill);
};

using enum Def::SkillTypeGroup;
using Multiplier = BuffMultiper;
using Attribute = Def::SkillBuffAttribute;

constexpr BuffOfGroup buffsOfGroups[] = {
    {PoisonATK, Make<PoisonRuntimeBuff>},
    {ParalysisATK, Make<StunRuntimeBuff>},
    {ConfusionATK, Make<ConfusionRuntimeBuff>},
    {DeathATK, Make<DeathRuntimeBuff>},
    {SuicideATK, Make<DeathRuntimeBuff>},
    {DamageReflect, Make<ReflectDamageRuntimeBuff, DamageReflectSkillHandler::GetReflectDamage,
                         DamageReflectSkillHandler::GetMax>},
    {Undeath, Make<UndeathRuntimeBuff>},
    {Shield, Make<ShieldRuntimeBuff, &Multiplier::buffedShield>},
    {NatureProtect, Make<ShieldRuntimeBuff, &Multiplier::buffedNatureProtect>},
    {Critical, Make<MultiplierRuntimeBuff, &Multiplier::buffedCriticalRatio, 0.0f>},
    {StateATK, Make<MultiplierRuntimeBuff, &Multiplier::buffedStateATK, 1.0f>},
    {StateProtect, Make<RuntimeBuff>},
    {Taunt, Make<TauntRuntimeBuff, OneRound, TauntSkillHandler::GetMax>},
    {CommandRecordLimit, Make<CommandRecordLimitRuntimeBuff>},
    {Fever, Make<FeverRuntimeBuff>},
    {EXPExtraReward, Make<ExtraRewardRuntimeBuff, &Battle::extraExp>},
    {COINSExtraReward, Make<ExtraRewardRuntimeBuff, &Battle::extraCoin>},
    {AD, Make<BattleAttributeBuff, &Multiplier::buffAtkRatio, Attribute::AD>},
    {AR, Make<BattleAttributeBuff, &Multiplier::buffDefRatio, Attribute::AR>},
    {AP, Make<BattleAttributeBuff, &Multiplier::buffAbilityAtkRatio, Attribute::AP>},
    {MR, Make<BattleAttributeBuff, &Multiplier::buffAbilityDefRatio, Attribute::MR>},
    {Accuracy, Make<BattleAttributeBuff, &Multiplier::buffedAccuracyRatio, Attribute::Accuracy>},
    {Guard, Make<BattleAttributeBuff, &Multiplier::buffedEvasionRatio, Attribute::evasion>},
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
    carrier.Team().Opponents().targetMgr.overrideAttackTarget = nullptr;
}

std::shared_ptr<RuntimeBuff> CreateRuntimeBuff(Battle& battle, const RuvoSkillData& skill) {
    const auto group = skill.SkillType().group;
    const auto found = std::ranges::find(buffsOfGroups, group, &BuffOfGroup::group);
    return found == std::end(buffsOfGroups) ? nullptr : found->make(battle, skill);
}

}  // namespace ruvo
