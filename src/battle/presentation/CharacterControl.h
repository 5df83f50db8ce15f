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

/// The visual representation of a `ZeqCharacter` on the battlefield. It plays animations and
/// effects, but doesn't affect the outcome of the battle.
class CharacterControl final : public CharacterBody,
                               public IAnimationControl,
                               public IOnParticleStop {
public:
    void Init(ZeqCharacter& model);
    void OnFrame() override;

    class AnimatControl& AnimatControl() const { return *animatControl; }
    ZeqCharacterAnimManager& AttackAnimMgr() const { return *animMgr; }

    /// Queues a damage or healing number to show above the creature. Ignores heals of 0.
    void ShowDamage(const DamageData& damageResult) {
        if (damageResult.healedAmount != 0.0f) damageDataQ.push_back(damageResult);
    }
    /// Discards the queued numbers, for example when the view switches to an ultra environment.
    void ClearDamageQueue() { damageDataQ.clear(); }
    /// Plays the reaction to an attack. `isHit` is false if the attack was blocked.
    void GetHurt(const RuvoAnimStaticData* attackerAnim, bool isHit);
    void OnReadyStart();
    /// Plays the guard animation briefly, unless the creature is attacking.
    void OnMiss();
    void EndGuardAnimation();
    /// Sets whether this enemy is highlighted as the player's target.
    void ActiveEnemySelect(bool active);

    // Defeat and revival

    /// Makes the creature look dazed after the final hit. `Dead` is called later, because the
    /// creature may still be attacking.
    void OnDefeated() { SetDefeated(true); }
    /// Plays the death animation. Does nothing if the creature is already dead.
    void Dead();
    bool IsDead() const { return isDead; }
    void Resurrect();
    /// Like `Resurrect`, but also plays the spawn effect.
    void OnResurrect();
    /// Lets a defeated enemy fade out after its death animation, then calls `onDead`.
    void SetAllowDestroy(std::function<void(CharacterControl&)> onDead);
    bool IsHidden() const { return isHide; }

    // Buff effects

    void AddRuntimeBuff(const BattleDisplayBuff& buff) { DisplayBuffParticle(buff); }
    void DisplayBuffParticle(const BattleDisplayBuff& buff);
    void RemoveRuntimeBuff(const BattleDisplayBuff& buff) { StopBuffParticle(buff); }
    void StopBuffParticle(const BattleDisplayBuff& buff);
    void ClearBuff();

    using OnceCallback = std::function<void(CharacterControl&, AnimatorState, Def::AnimatType)>;
    /// Plays an animation. `callback` receives all of the animator's state changes until the
    /// animation ends.
    void PlayOnceAnimationWithCallback(Def::AnimatType anim, OnceCallback callback);

    void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                               host::Animator& animator,
                               const host::Animator::StateEvent& stateInfo,
                               int32_t layerIndex) override;
    void OnAnimEvent(const std::string& msg) override;
    void OnParticleStop(BaseParticle& particle) override;

private:
    static constexpr float DamageCooldown = 0.3f;

    struct OnceAnimationData {
        Def::AnimatType anim;
        OnceCallback onceCallback;
        /// Whether the animation has started. Earlier events belong to a previous animation of the
        /// same type.
        bool hasAnimationStarted = false;
    };

    ParticleHandle PlaceParticle(int32_t id, Def::CharacterLocator locator);
    void AddEnemyLabel();
    void AddReadyParticle();
    void NotifyOnceCallback(AnimatorState state, Def::AnimatType animation);
    void ExecuteDestroy();
    void SetDefeated(bool value);
    /// Makes the creature flash white after a hit.
    void Flash();
    void KeepLabelHeight();
    void UpdateDamageUI();

    host::Ref<class AnimatControl> animatControl;
    host::Ref<ZeqCharacterAnimManager> animMgr;
    std::deque<OnceAnimationData> onceAnim;
    std::deque<DamageData> damageDataQ;
    float currentDamageUiCD = 0;

    ParticleHandle guardParticle;
    host::TweenHandle guardTween;
    host::Ref<host::Node> readyParticle;
    /// The buff effects that follow the creature, keyed by effect ID.
    std::map<int32_t, ParticleHandle> buffParticleMapper;
    host::Ref<BattleEnemyLabel> enemyLabel;
    float labelWorldY = 0;

    std::function<void(CharacterControl&)> onDeadCallback;
    bool isDead = false, isDeadAnimEnd = false, allowDestroy = false;
    bool isDisappear = false, isHide = false;
};

}  // namespace ruvo
