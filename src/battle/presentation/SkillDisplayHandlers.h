#pragma once

#include "battle/presentation/SkillAttackDisplayBaseHandler.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Particles.h"

/// Handlers for the different types of battle steps.
namespace ruvo {

/// Plays all single-target attacks of a step simultaneously.
class SkillDisplaySingleHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
    const RuvoAnimStaticData* SelectAnimation(const CharacterControl& from,
                                              const ZeqCharacter& target, int32_t skillCount) const;
    /// Returns true if `from` must use its ranged attack because the target has moved or another
    /// creature is approaching `from`.
    bool MustUseRangedAttack(const CharacterControl& from, const ZeqCharacter& target) const;
};

/// Plays attacks that hit a whole team.
class SkillDisplayAOEHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
};

/// Plays buffs and debuffs.
class SkillDisplayBuffHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    void PlayAnimation(CharacterControl& caster);
    void ChangeBuffDisplay(const BattleDisplayBuffDescript& record);

    static constexpr Def::AnimatType useBuffAnim = Def::AnimatType::Ready;
};

/// Plays fever attacks. Shows all damage as soon as the first creature is back in its slot.
class SkillDisplayFeverHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;
    void SkipToEnd() override;
    void AnimEvent_OnHit(CharacterControl& charControl) override;

private:
    void ShowAllDamage();
    void StartSmokeEffect(const std::vector<CharacterControl*>& fighters);
    void StopSmokeEffect();

    host::Ref<host::Animator> effSmoke;
    bool isShowedDamage = false;
};

/// Plays the effects at the end of an action and updates all HP bars to the creatures' actual HP.
class SkillDisplayActionEndHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    void SyncCharDisplay();
};

class SkillDisplayRoundEndHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;
};

}  // namespace ruvo
