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

/// The visual representation of a `ZeqCharacter` on the battlefield. Doesn't affect the outcome of
/// the battle.
class CharacterControl final : public CharacterBody,
                               public IAnimationControl,
                               public IOnParticleStop {
public:
    void Init(ZeqCharacter& model);
    void OnFrame() override;

    class AnimatControl& AnimatControl() const { return *animatControl; }
    ZeqCharacterAnimManager& AttackAnimMgr() const { return *attackAnimMgr; }

    /// Queues a damage or healing number for display above the creature. Ignores heals of 0 HP.
    void ShowDamage(const DamageData& damageResult) {
        if (damageResult.healedAmount != 0.0f) damageDataQ.push_back(damageResult);
    }
    /// Discards the queued damage numbers.
    void ClearDamageQueue() { damageDataQ.clear(); }
    /// Plays the reaction to an attack. `isHit` is false if the attack was blocked.
    void GetHurt(const RuvoAnimStaticData* attackerAnim, bool isHit);
    void OnReadyStart();
    /// Briefly plays the guard animation, unless the creature is attacking or dead.
    void OnMiss();
    void EndGuardAnimation();
    /// Sets whether this enemy is highlighted as the player's target.
    void ActiveEnemySelect(bool active);

    // Defeat and revival

    /// Makes the creature look dazed after a lethal hit. `Dead` must be called separately to play
    /// the death animation, because the creature may still be attacking.
    void OnDefeated() { SetDazed(true); }
    /// Plays the death animation. Does nothing if the creature is already dead.
    void Dead();
    bool IsDead() const { return isDead; }
    void Resurrect();
    /// Revives the creature and plays the spawn effect.
    void OnResurrect();
    /// Lets a defeated enemy fade out after its death animation, then calls `onFadedOut`.
    void SetAllowDestroy(std::function<void(CharacterControl&)> onFadedOut);
    bool HasFadedOut() const { return isHide; }

    // Buff effects

    void AddRuntimeBuff(const BattleDisplayBuff& buff) { DisplayBuffParticle(buff); }
    void DisplayBuffParticle(const BattleDisplayBuff& buff);
    void RemoveRuntimeBuff(const BattleDisplayBuff& buff) { StopBuffParticle(buff); }
    void StopBuffParticle(const BattleDisplayBuff& buff);
    void ClearBuff();

    using OnceCallback = std::function<void(CharacterControl&, AnimatorState, Def::AnimatType)>;
    /// Plays an animation once. `callback` receives the animator's state changes until the
    /// animation ends.
    void PlayOnceAnimationWithCallback(Def::AnimatType anim, OnceCallback callback);

    void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                               host::Animator& animator,
                               const host::Animator::StateEvent& stateEvent,
                               int32_t layerIndex) override;
    void OnAnimEvent(const std::string& eventName) override;
    void OnParticleStop(BaseParticle& particle) override;

private:
    static constexpr float DamageCooldown = 0.3f;

    struct OnceAnimationData {
        Def::AnimatType anim;
        OnceCallback onceCallback;
        /// Whether the animation has started. Until then, events of the same `AnimatType` are
        /// ignored, because they belong to a previous animation.
        bool hasAnimationStarted = false;
    };

    ParticleHandle PlaceParticle(int32_t id, Def::CharacterLocator locator);
    void AddEnemyLabel();
    void AddReadyParticle();
    void NotifyOnceCallback(AnimatorState state, Def::AnimatType animation);
    void ExecuteDestroy();
    void SetDazed(bool value);
    /// Makes the creature flash white after a hit.
    void FlashWhite();
    void KeepLabelHeight();
    void UpdateDamageUI();

    host::Ref<class AnimatControl> animatControl;
    host::Ref<ZeqCharacterAnimManager> attackAnimMgr;
    std::deque<OnceAnimationData> onceAnim;
    std::deque<DamageData> damageDataQ;
    float currentDamageUiCD = 0;

    ParticleHandle guardParticle;
    host::TweenHandle guardTween;
    host::Ref<host::Node> readyParticle;
    /// The buff effects attached to the creature, keyed by effect ID.
    std::map<int32_t, ParticleHandle> buffParticleMapper;
    host::Ref<BattleEnemyLabel> enemyLabel;
    float labelWorldY = 0;

    std::function<void(CharacterControl&)> onDeadCallback;
    bool isDead = false, isDeadAnimEnd = false, allowDestroy = false;
    bool isDisappear = false, isHide = false;
};

}  // namespace ruvo
