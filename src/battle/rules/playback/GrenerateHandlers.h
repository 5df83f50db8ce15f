#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// Handlers that execute the steps of a battle action. Implementation details of
/// BattleDisplayDetailDataGrenerater.h.
namespace ruvo {

/// Base class for handlers that each execute one playback step.
class GrenerateBattleDisplayBaseHandler {
public:
    /// Returns the record of the executed step. Call this at most once, because it moves the record
    /// out of the handler.
    BattleDisplayDetailData GetDetail() { return std::move(detail); }

protected:
    GrenerateBattleDisplayBaseHandler(Battle& battle, DisplayType type);

    /// Returns the team's living creatures that have the skill.
    static FieldCharacters GetCharacterBySkill(const ZeqCharacterControlManager& team,
                                               const RuvoSkillData& skill);
    /// Applies a hit and records it in `change`. A potentially lethal hit also triggers the
    /// creature's Undeath buff, if any, and ticks down its `OnKill` buffs.
    void OnHurt(ZeqCharacter& character, const DamageData& damage, BattleDisplayATKChange& change);
    void DecreaseAllBuffDuration(Def::SkillDecreaseTime time, ZeqCharacter& character,
                                 BattleDisplayATKChange& change);
    /// Records the current state of a buff in `change`.
    static void RecordBuffChange(BattleDisplayATKChange& change, const ZeqCharacter& character,
                                 const SkillTypeData& buff);

    Battle& battle;
    BattleDisplayDetailData detail;
};

/// Executes single-target and area-of-effect attack skills.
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

    /// The number of playable skills in the actions executed so far.
    int32_t actionSkillCount = 0;
};

/// Executes non-attack skills such as heals and buffs, including those triggered by QTEs.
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
    void ApplyQTEBuff(const RuvoSkillData& skill, ZeqCharacterControlManager& winningTeam);
    ZeqCharacter* FindSingleTarget_QTE(const SkillTypeData& buff,
                                       const ZeqCharacterControlManager& winningTeam);
    void DoSingleApplyBuff(ZeqCharacter* from, ZeqCharacter* target, const RuvoSkillData& skill);
};

/// Executes fever attacks, which hit all living enemies.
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
