#pragma once

#include <deque>
#include <map>

#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/CharacterBody.h"
#include "battle/rules/playback/BattleDisplayDetailData.h"
#include "creatures/body/AnimatControl.h"
#include "definitions/rows/Creatures.h"
#include "host/time/Tween.h"

namespace ruvo {

class BattleEnemyLabel;
class ZeqCharacterAnimManager;

/// A creature on the battlefield: it acts out what the rules have decided.
class CharacterControl final : public CharacterBody,
                               public IAnimationControl,
                               public IOnParticleStop {
public:
    void Init(ZeqCharacter& model);
    void OnFrame() override;

    class AnimatControl& AnimatControl() const { return *animatControl; }
    /// How it attacks.
    ZeqCharacterAnimManager& AttackAnimMgr() const { return *animMgr; }

    /// Its numbers come up one after the other.
    /// A heal that gave nothing is not worth a number.
    void ShowDamage(const DamageData& damageResult) {
        if (damageResult.healed != 0.0f) damageDataQ.push_back(damageResult);
    }
    /// Those that haven't come up yet would tell of a blow that nobody sees any more.
    void ForgetDamage() { damageDataQ.clear(); }
    /// It winces, or its guard holds.
    void GetHurt(const RuvoAnimStaticData* attackerAnim, bool isHit);
    void OnReadyStart();
    /// It takes its guard for a moment, unless it is attacking itself.
    void OnMiss();
    void EndGuardAnimation();
    /// Marks the enemy that the player aims at.
    void ActiveEnemySelect(bool active);

    // Its end

    /// The blow that beats it has landed. It falls later, since it may be striking itself.
    void OnBeaten() { SetBeaten(true); }
    /// Falls. Nothing more happens when it lies there already.
    void Dead();
    bool IsDead() const { return isDead; }
    /// Stands up where it lies.
    void Resurrect();
    /// The same with light around it.
    void OnResurrect();
    /// A fallen enemy may fade out, once it has come to rest. The callback runs when it is hidden.
    void SetAllowDestroy(std::function<void(CharacterControl&)> onDead);
    bool IsHide() const { return isHide; }

    // The effects of buffs

    void AddRuntimeBuff(const BattleDisplayBuff& buff) { DisplayBuffParticle(buff); }
    void DisplayBuffParticle(const BattleDisplayBuff& buff);
    void RemoveRuntimeBuff(const BattleDisplayBuff& buff) { StopBuffParticle(buff); }
    void StopBuffParticle(const BattleDisplayBuff& buff);
    void ClearBuff();

    using OnceCallback = std::function<void(CharacterControl&, AnimatorState, Def::AnimatType)>;
    /// The callback hears all that the animator tells, up to the end of this animation.
    void PlayOnceAnimationWithCallback(Def::AnimatType anim, OnceCallback callback);

    void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                               host::Animator& animator, const host::Animator::Report& stateInfo,
                               int32_t layerIndex) override;
    void OnAnimEvent(const std::string& msg) override;
    void OnParticleStop(BaseParticle& particle) override;

private:
    static constexpr float DamageCooldown = 0.3f;

    struct OnceAnimationData {
        Def::AnimatType anim;
        OnceCallback onceCallback;
        /// What ends before its beginning is an earlier one of the same kind.
        bool hasBegun = false;
    };

    ParticleHandle PlaceParticle(int32_t id, Def::CharacterLocator locator);
    void AddEnemyLabel();
    void AddReadyParticle();
    void TellOnceAnimation(AnimatorState state, Def::AnimatType animation);
    void ExecuteDestroy();
    void SetBeaten(bool value);
    /// Who is hit turns white for a moment.
    void Flash();
    void KeepLabelHeight();
    void UpdateDamageUI();

    host::Ref<class AnimatControl> animatControl;
    host::Ref<ZeqCharacterAnimManager> animMgr;
    std::deque<OnceAnimationData> onceAnim;
    std::deque<DamageData> damageDataQ;
    float currentDamageUiCD = 0;

    ParticleHandle guardParticle;
    host::TweenHandle guarding;
    host::Ref<host::Node> readyParticle;
    /// Those that move along, by effect id.
    std::map<int32_t, ParticleHandle> buffParticleMapper;
    host::Ref<BattleEnemyLabel> enemyLabel;
    float labelWorldY = 0;

    std::function<void(CharacterControl&)> onDeadCallback;
    bool isDead = false, isDeadAnimEnd = false, allowDestroy = false;
    bool isDisappear = false, isHide = false;
};

}  // namespace ruvo
