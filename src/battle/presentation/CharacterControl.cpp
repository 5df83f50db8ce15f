#include "battle/presentation/CharacterControl.h"

#include "base/Text.h"
#include "battle/hud/BattleDamageGUI.h"
#include "battle/hud/BattleEnemyLabel.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/GazeController.h"
#include "battle/presentation/ParticleMgr.h"
#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "definitions/rows/Skills.h"
#include "host/motion/WorldTweens.h"
#include "host/objects/Templates.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

using Def::AnimatType;
using Def::CharacterLocator;

void CharacterControl::Init(ZeqCharacter& model) {
    mModelData = &model;
    animatControl = GetNode().Get<class AnimatControl>();
    animatControl->SetCallback(this);
    animatControl->SetAnimationMode(Def::AnimationMode::Battle);
    if (model.TeamSide() == Def::TeamSide::Enemy) AddEnemyLabel();
    AddReadyParticle();
    attackAnimMgr = &GetNode().Add<ZeqCharacterAnimManager>();
    GetNode().Add<GazeController>();
}

void CharacterControl::AddEnemyLabel() {
    host::Node& label =
        host::CreateFromTemplate("Prefab/effect/StaticEffect/EnemyLabel", &GetNode());
    label.transform.SetPosition({0, 0.03f, 0});
    labelWorldY = label.transform.WorldPosition().y;
    enemyLabel = label.Get<BattleEnemyLabel>();
}

void CharacterControl::AddReadyParticle() {
    const std::string path = Format("Prefab/effect/{0}_ready_fx", mModelData->ModelName());
    if (!Service<host::Templates>().Exists(path)) return;
    readyParticle = &host::CreateFromTemplate(path, &GetNode());
    readyParticle->SetActive(false);
    readyParticle->GetOrAdd<ParticlePlayDestroy>();
}

void CharacterControl::OnFrame() {
    KeepLabelHeight();
    UpdateDamageUI();
}

void CharacterControl::KeepLabelHeight() {
    if (!enemyLabel) return;
    host::Transform& label = enemyLabel->GetNode().transform;
    const Vector3 position = label.WorldPosition();
    label.SetWorldPosition({position.x, labelWorldY, position.z});
}

void CharacterControl::UpdateDamageUI() {
    if (currentDamageUiCD > 0) currentDamageUiCD -= Service<host::Clock>().DeltaTime();
    if (damageDataQ.empty() || currentDamageUiCD > 0) return;
    const DamageData damageData = damageDataQ.front();
    damageDataQ.pop_front();
    if (auto* const damageLayer = BattleDamageGUI::TryGetInstance()) {
        damageLayer->ShowDamage(damageData,
                                GetLocator(CharacterLocator::Body).transform.WorldPosition(),
                                GetNode().Get<host::ModelRenderer>());
    }
    currentDamageUiCD = DamageCooldown;
}

ParticleHandle CharacterControl::PlaceParticle(int32_t id, CharacterLocator locator) {
    const Vector3 position = GetLocator(locator).transform.WorldPosition();
    return ParticleMgr::Instance().PlaceParticle(id, position, nullptr, 0);
}

// Reactions

void CharacterControl::GetHurt(const RuvoAnimStaticData* attackerAnim, bool isHit) {
    if (isDead) return;
    if (!isHit) {
        if (auto* const guard = dynamic_cast<GuardParticle*>(guardParticle.Get())) guard->OnHit();
        return;
    }
    EndGuardAnimation();
    FlashWhite();
    if (attackerAnim) {
        ParticleMgr::Instance().PlaceSkillParticle(*this, *attackerAnim, Def::SkillEvenKeyOnHurt);
    }
    if (animatControl->PlayingAnimation() == AnimatType::Idle) {
        animatControl->PlayAnimation(AnimatType::Hit, false);
    }
}

void CharacterControl::FlashWhite() {
    for (auto* const renderer : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        float& flash = renderer->material.flashAmount;
        flash = 0.8f;
        Play(host::Change(
            *renderer, [&flash] { return flash; }, [&flash](float value) { flash = value; }, 0.0f,
            0.3f));
    }
}

void CharacterControl::OnReadyStart() {
    if (isDead) return;
    animatControl->PlayAnimation(AnimatType::Ready, true);
    // The effect destroys itself when it ends, so it may have to be created again.
    if (!readyParticle) AddReadyParticle();
    if (!readyParticle) return;
    readyParticle->SetActive(true);
    for (host::Particles* particles : readyParticle->GetAllInChildren<host::Particles>()) {
        particles->Play();
    }
}

void CharacterControl::OnMiss() {
    if (isDead || attackAnimMgr->CurrentAnimHandler()) return;
    EndGuardAnimation();
    animatControl->PlayAnimation(AnimatType::Guard, false);
    guardParticle = PlaceParticle(Def::GuardParticleID, CharacterLocator::Body);
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::Battle_Guard);
    constexpr float seconds = 0.8f;
    guardTween = Play(host::Pause(*this, seconds).Then([this] { EndGuardAnimation(); }));
}

void CharacterControl::EndGuardAnimation() {
    guardTween.Stop();
    animatControl->StopAnimation(AnimatType::Guard);
    const ParticleHandle guard = std::exchange(guardParticle, {});
    if (guard) guard->Stop();
}

void CharacterControl::ActiveEnemySelect(bool active) {
    if (enemyLabel) enemyLabel->ChangeState(active);
}

// Defeat and revival

void CharacterControl::SetDazed(bool value) {
    enum IdleType { Normal = 1, Dazed = 2 };
    animatControl->CurrentAnimator().SetParameter("idleType", value ? Dazed : Normal);
    const host::Color color = value ? host::Color{0.86f, 0.82f, 0.96f, 1} : host::Color();
    for (auto* const renderer : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        renderer->material.color = color;
    }
}

void CharacterControl::Dead() {
    if (std::exchange(isDead, true)) return;
    SetDazed(true);
    isDeadAnimEnd = false;
    animatControl->PlayAnimation(AnimatType::Dead, true);
    PlaceParticle(Def::DeadParticleID, CharacterLocator::Ground);
    ClearBuff();
    if (auto* const collider = OnHitCollider()) collider->SetEnabled(false);
}

void CharacterControl::Resurrect() {
    isDead = false;
    SetDazed(false);
    animatControl->PlayAnimation(AnimatType::Idle, true);
    if (auto* const collider = OnHitCollider()) collider->SetEnabled(true);
}

void CharacterControl::OnResurrect() {
    Resurrect();
    PlaceParticle(Def::SpawnParticleID, CharacterLocator::Ground);
}

void CharacterControl::SetAllowDestroy(std::function<void(CharacterControl&)> onFadedOut) {
    allowDestroy = true;
    onDeadCallback = std::move(onFadedOut);
    ExecuteDestroy();
}

void CharacterControl::ExecuteDestroy() {
    const bool isDefeatedEnemy =
        mModelData->TeamSide() == Def::TeamSide::Enemy && mModelData->IsDead();
    if (!isDefeatedEnemy || isDisappear || !isDeadAnimEnd || !allowDestroy) return;
    isDisappear = true;
    constexpr float seconds = 0.5f;
    for (auto* renderer : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        renderer->material.shader = host::Material::Shader::Transparent;
        Play(FadeTo(*renderer, 0, seconds));
    }
    for (auto* shadow : GetNode().GetAllInChildren<host::Shadow>()) {
        float& strength = shadow->strength;
        Play(Change(
            *shadow, [&strength] { return strength; },
            [&strength](float value) { strength = value; }, 0.0f, seconds));
    }
    Play(host::Pause(*this, seconds).Then([this] {
        isHide = true;
        GetNode().SetActive(false);
        if (onDeadCallback) std::exchange(onDeadCallback, nullptr)(*this);
    }));
}

// Animator events

void CharacterControl::OnAnimatorStateChange(AnimatorState state, AnimatType animation,
                                             host::Animator&,
                                             const host::Animator::StateEvent& stateEvent,
                                             int32_t) {
    // A hit reaction requested at the same time must not interrupt the new state.
    if (state == AnimatorState::OnStateEnter) animatControl->StopAnimation(AnimatType::Hit);
    if (auto* const attackHandler = attackAnimMgr->CurrentAnimHandler()) {
        attackHandler->OnAnimatorStateChange(state, animation, stateEvent);
    }
    NotifyOnceCallback(state, animation);
    if (animation == AnimatType::Dead && stateEvent.normalizedTime >= 1) {
        isDeadAnimEnd = true;
        ExecuteDestroy();
    }
}

void CharacterControl::OnAnimEvent(const std::string& eventName) {
    if (auto* const attackHandler = attackAnimMgr->CurrentAnimHandler())
        attackHandler->OnReceiveAnimEvent(eventName);
}

void CharacterControl::PlayOnceAnimationWithCallback(AnimatType anim, OnceCallback callback) {
    onceAnim.push_back({anim, std::move(callback)});
    animatControl->PlayAnimation(anim, true);
}

void CharacterControl::NotifyOnceCallback(AnimatorState state, AnimatType animation) {
    if (onceAnim.empty()) return;
    OnceAnimationData& oldest = onceAnim.front();
    const bool isSameAnimation = animation == oldest.anim;
    if (isSameAnimation && state == AnimatorState::OnStateEnter) oldest.hasAnimationStarted = true;
    if (isSameAnimation && !oldest.hasAnimationStarted) return;
    const OnceCallback callback = oldest.onceCallback;
    // Removes the entry before the call, because the callback may start the next animation.
    if (isSameAnimation && state == AnimatorState::OnStateExit) onceAnim.pop_front();
    callback(*this, state, animation);
}

// Buffs

void CharacterControl::DisplayBuffParticle(const BattleDisplayBuff& buff) {
    const SkillTypeData* const type =
        Service<StaticDataContainer>().GetSkillTypeData(buff.skillTypeId);
    if (!type || type->effectID <= 0) return;
    const auto activeEffect = buffParticleMapper.find(type->effectID);
    if (activeEffect != buffParticleMapper.end() && activeEffect->second) return;
    host::Node& locator = GetLocator(type->effectLocator);
    const ParticleHandle effect = ParticleMgr::Instance().PlaceParticle(
        type->effectID, locator.transform.WorldPosition(), type->isFollow ? &locator : nullptr, 0);
    if (!effect) return;
    if (type->isFollow) buffParticleMapper[type->effectID] = effect;
    effect->SetListener(this);
}

void CharacterControl::OnParticleStop(BaseParticle& particle) {
    const auto activeEffect = buffParticleMapper.find(particle.GetEffectId());
    if (activeEffect == buffParticleMapper.end()) return;
    // An effect that doesn't follow the creature may have the same ID.
    if (!activeEffect->second || activeEffect->second.Get() == &particle)
        buffParticleMapper.erase(activeEffect);
}

void CharacterControl::StopBuffParticle(const BattleDisplayBuff& buff) {
    const SkillTypeData* const type =
        Service<StaticDataContainer>().GetSkillTypeData(buff.skillTypeId);
    const auto activeEffect = buffParticleMapper.find(type ? type->effectID : 0);
    if (activeEffect == buffParticleMapper.end()) return;
    const ParticleHandle effect = activeEffect->second;
    if (effect) effect->Stop();
}

void CharacterControl::ClearBuff() {
    // Clears the map first, because stopping an effect calls `OnParticleStop`.
    for (const auto& [id, effect] : std::exchange(buffParticleMapper, {})) {
        if (effect) effect->Stop();
    }
}

}  // namespace ruvo
