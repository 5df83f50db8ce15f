#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// Internal handlers for the playback steps. Callers should use BattleDisplayDetailDataGrenerater.h
/// instead.
namespace ruvo {

/// Base class for step handlers. Each handler executes one step.
class GrenerateBattleDisplayBaseHandler {
public:
    /// Moves the step's record out of the handler. Must only be called once.
    BattleDisplayDetailData GetDetail() { return std::move(detail); }

protected:
    GrenerateBattleDisplayBaseHandler(Battle& battle, DisplayType type);

    /// Returns the living creatures of a team that have the skill.
    static FieldCharacters GetCharacterBySkill(const ZeqCharacterControlManager& team,
                                               const RuvoSkillData& skill);
    /// Applies a hit. If the hit is lethal, an Undeath buff may reduce the damage, and `OnKill`
    /// buffs are counted down.
    void OnHurt(ZeqCharacter& character, const DamageData& damage, BattleDisplayATKChange& change);
    void DecreaseAllBuffDuration(Def::SkillDecreaseTime time, ZeqCharacter& character,
                                 BattleDisplayATKChange& change);
    /// Records the current state of a buff.
    static void RecordBuffChange(BattleDisplayATKChange& change, const ZeqCharacter& character,
                                 const SkillTypeData& buff);

    Battle& battle;
    BattleDisplayDetailData detail;
};

/// Executes attack skills, against one opponent or all of them.
class GrenerateBattleDisplayATKHandler : public GrenerateBattleDisplayBaseHandler {
public:
    GrenerateBattleDisplayATKHandler(Battle& battle, DisplayType type)
        : GrenerateBattleDisplayBaseHandler(battle, type) {}
    void Execute(const BattleActionGroupData& group);

private:
    void ExecuteAttack(const RuvoSkillData& skill, ZeqCharacterControlManager& myTeam);
    ZeqCharacter* FindSingleTarget(ZeqCharacterControlManager& myTeam, ZeqCharacter& from);
    FieldCharacters FindAllTargets(const ZeqCharacterControlManager& enemyTeam) const;
    void DoDamage(ZeqCharacter& from, const FieldCharacters& targets, const RuvoSkillData& skill);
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

    /// The number of skills played so far in the current group.
    int32_t actionSkillCount = 0;
};

/// Executes all other skills, such as heals and buffs. QTE skills have no caster.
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

/// Executes fever attacks, which hit all living opponents.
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
