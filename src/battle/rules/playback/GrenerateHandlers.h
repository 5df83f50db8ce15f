#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// The steps one by one. BattleDisplayDetailDataGrenerater.h is the header to include.
namespace ruvo {

/// What all steps have in common. A handler plays one step and is gone.
class GrenerateBattleDisplayBaseHandler {
public:
    /// What the step did. Asked for once.
    BattleDisplayDetailData GetDetail() { return std::move(detail); }

protected:
    GrenerateBattleDisplayBaseHandler(Battle& battle, DisplayType type);

    /// The living creatures of a side that know the skill.
    static Fielded GetCharacterBySkill(const ZeqCharacterControlManager& team,
                                       const RuvoSkillData& skill);
    /// A hit that would kill may be survived, and counts down what stands against it.
    void OnHurt(ZeqCharacter& character, const DamageData& damage, BattleDisplayATKChange& change);
    void DecreaseAllBuffDuration(Def::SkillDecreaseTime time, ZeqCharacter& character,
                                 BattleDisplayATKChange& change);
    /// Writes down how a buff stands now.
    static void RecordBuffChange(BattleDisplayATKChange& change, const ZeqCharacter& character,
                                 const SkillTypeData& buff);

    Battle& battle;
    BattleDisplayDetailData detail;
};

/// Attack skills, on one target or on all.
class GrenerateBattleDisplayATKHandler : public GrenerateBattleDisplayBaseHandler {
public:
    GrenerateBattleDisplayATKHandler(Battle& battle, DisplayType type)
        : GrenerateBattleDisplayBaseHandler(battle, type) {}
    void Execute(const BattleActionGroupData& group);

private:
    void ExecuteAttack(const RuvoSkillData& skill, ZeqCharacterControlManager& myTeam);
    ZeqCharacter* FindSingleTarget(ZeqCharacterControlManager& myTeam, ZeqCharacter& from);
    Fielded FindAllTargets(const ZeqCharacterControlManager& enemyTeam) const;
    void DoDamage(ZeqCharacter& from, const Fielded& targets, const RuvoSkillData& skill);
    void ApplyDamage(ZeqCharacter& from, ZeqCharacter& to, BattleDisplayATK& attack);
    void ApplyDamage_Attacker(ZeqCharacter& from, ZeqCharacter& to, const DamageData& damage,
                              BattleDisplayATK& attack);
    bool CalculateAccuary(const ZeqCharacter& from, const ZeqCharacter& to);
    bool CalculateCritical(const ZeqCharacter& from);
    void OnHeal(ZeqCharacter& character, float heal, BattleDisplayATKChange& change);
    void ApplyStateBuff(Def::SkillBuffTarget target, ZeqCharacter& character,
                        const RuvoSkillData& skill, BattleDisplayATKChange& change);
    void ExecuteBuff(Def::SkillExecuteTime time, ZeqCharacter& character,
                     BattleDisplayATKChange& change);

    /// The skills that are played together so far.
    int32_t actionSkillCount = 0;
};

/// Heals, buffs and all other skills, with casters or, for a QTE, without.
class GrenerateBattleDisplayBuffHandler : public GrenerateBattleDisplayBaseHandler {
public:
    GrenerateBattleDisplayBuffHandler(Battle& battle, DisplayType type)
        : GrenerateBattleDisplayBaseHandler(battle, type) {}
    void Execute(const BattleActionGroupData& group);
    void ExecuteQTE(const BattleActionGroupData& group);

private:
    void ApplyPlaybackBuff(const RuvoSkillData& skill, ZeqCharacterControlManager& myTeam);
    ZeqCharacter* FindSingleTarget_normal(const SkillTypeData& buff,
                                          const ZeqCharacterControlManager& myTeam,
                                          ZeqCharacter& from) const;
    void ApplyQTEBuff(const RuvoSkillData& skill, ZeqCharacterControlManager& winner);
    ZeqCharacter* FindSingleTarget_QTE(const SkillTypeData& buff,
                                       const ZeqCharacterControlManager& winner);
    void DoSingleApplyBuff(ZeqCharacter* from, ZeqCharacter* target, const RuvoSkillData& skill);
};

/// A fever meets every living opponent.
class GrenerateBattleDisplayFeverHandler : public GrenerateBattleDisplayBaseHandler {
public:
    explicit GrenerateBattleDisplayFeverHandler(Battle& battle)
        : GrenerateBattleDisplayBaseHandler(battle, DisplayType::Fever) {}
    void Execute(const BattleActionGroupData& group);
};

class GrenerateBattleDisplayActionEndHandler : public GrenerateBattleDisplayBaseHandler {
public:
    explicit GrenerateBattleDisplayActionEndHandler(Battle& battle)
        : GrenerateBattleDisplayBaseHandler(battle, DisplayType::ActionEnd) {}
    void Execute();
};

class GrenerateBattleDisplayRoundEndHandler : public GrenerateBattleDisplayBaseHandler {
public:
    explicit GrenerateBattleDisplayRoundEndHandler(Battle& battle)
        : GrenerateBattleDisplayBaseHandler(battle, DisplayType::RoundEnd) {}
    void Execute();
};

}  // namespace ruvo
