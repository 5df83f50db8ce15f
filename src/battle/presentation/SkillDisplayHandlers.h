#pragma once

#include "battle/presentation/SkillAttackDisplayBaseHandler.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Particles.h"

/// How each kind of step is shown.
namespace ruvo {

/// Attacks on single creatures, all at the same time.
class SkillDisplaySingleHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
    const RuvoAnimStaticData* ConsiderAnimation(const CharacterControl& from,
                                                const ZeqCharacter& to, int32_t skillCount) const;
    /// Whether the target is away itself, or somebody is on the way to `from`: then `from` stays
    /// and shoots.
    bool ConsiderOverrideAnimation(const CharacterControl& from, const ZeqCharacter& to) const;
};

/// Attacks on a whole side.
class SkillDisplayAOEHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    bool StartPlayAnim(const BattleDisplayATKDescript& attack) override;
};

/// The casters strike a pose while the buffs come up.
class SkillDisplayBuffHandler final : public SkillAttackDisplayBaseHandler {
public:
    using SkillAttackDisplayBaseHandler::SkillAttackDisplayBaseHandler;
    void Play(BattleDisplayDetailData data) override;

private:
    void PlayAnimation(CharacterControl& caster);
    void ChangeBuffDisplay(const BattleDisplayBuffDescript& record);

    static constexpr Def::AnimatType useBuffAnim = Def::AnimatType::Ready;
};

/// All run into one cloud of dust. When the first one comes out of it, the damage is seen.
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

/// What acts at the end of an action, and the true HP on all bars.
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
