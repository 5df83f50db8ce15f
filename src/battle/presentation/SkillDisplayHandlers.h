#pragma once

#include "battle/presentation/SkillAttackDisplayBaseHandler.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Particles.h"

/// Handlers for the different types of battle steps.
namespace ruvo {

/// The handler for single-target attacks. All attacks are played at the same time.
class SkillDisplaySingleHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
    const RuvoAnimStaticData* SelectAnimation(const CharacterControl& from, const ZeqCharacter& to,
                                              int32_t skillCount) const;
    /// True if `from` must use its ranged attack, because the target has left its position or
    /// another creature is approaching `from`.
    bool MustUseRangedAttack(const CharacterControl& from, const ZeqCharacter& to) const;
};

/// The handler for attacks on a whole team.
class SkillDisplayAOEHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
};

/// The handler for buffs and debuffs. The casters strike a pose while the effects appear.
class SkillDisplayBuffHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    void PlayAnimation(CharacterControl& caster);
    void ChangeBuffDisplay(const BattleDisplayBuffDescript& record);

    static constexpr Def::AnimatType useBuffAnim = Def::AnimatType::Ready;
};

/// The handler for fevers. All creatures run into a cloud of smoke. The damage is shown when the
/// first one comes out.
class SkillDisplayFeverHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;
    void End() override;
    void AnimEvent_OnHit(CharacterControl& charControl) override;

private:
    void ShowAllDamage();
    void StartSmokeEffect(const std::vector<CharacterControl*>& fighters);
    void StopSmokeEffect();

    host::Ref<host::Animator> effSmoke;
    bool isShowedDamage = false;
};

/// The handler for effects at the end of an action. It also syncs all HP bars with the actual HP.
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
