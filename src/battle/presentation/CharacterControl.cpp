#include "battle/presentation/CharacterControl.h"

#include "base/Text.h"
#include "battle/hud/BattleDamageGUI.h"
#include "battle/hud/BattleEnemyLabel.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/Gaze.h"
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
    animMgr = &GetNode().Add<ZeqCharacterAnimManager>();
    GetNode().Add<Gaze>();
}

void CharacterControl::AddEnemyLabel() {
    host::Node& label =
        host::CreateFromTemplate("Prefab/effect/StaticEffect/EnemyLabel", &GetNode());
    label.transform.SetPosition({0, 0.03f, 0});
    labelWorldY = label.transform.WorldPosition().y;
    enemyLabel = label.Get<BattleEnemyLabel>();
}

void CharacterControl::AddReadyParticle() {
    const std::string path = Format("Prefab/effect/{0}_ready_fx", mModelData->Src());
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
    const Vector3 at = label.WorldPosition();
    label.SetWorldPosition({at.x, labelWorldY, at.z});
}

void CharacterControl::UpdateDamageUI() {
    if (currentDamageUiCD > 0) currentDamageUiCD -= Service<host::Clock>().DeltaTime();
    if (damageDataQ.empty() || currentDamageUiCD > 0) return;
    const DamageData hit = damageDataQ.front();
    damageDataQ.pop_front();
    if (auto* const numbers = BattleDamageGUI::TryGetInstance()) {
        numbers->ShowDamage(hit, GetLocator(CharacterLocator::Body).transform.WorldPosition(),
                            GetNode().Get<host::ModelRenderer>());
    }
    currentDamageUiCD = DamageCooldown;
}

ParticleHandle CharacterControl::PlaceParticle(int32_t id, CharacterLocator locator) {
    const Vector3 place = GetLocator(locator).transform.WorldPosition();
    return ParticleMgr::Instance().PlaceParticle(id, place, nullptr, 0);
}

// Reactions

void CharacterControl::GetHurt(const RuvoAnimStaticData* attackerAnim, bool isHit) {
    if (isDead) return;
    if (!isHit) {
        if (auto* const guard = dynamic_cast<GuardParticle*>(guardParticle.Get())) guard->OnHit();
        return;
    }
    EndGuardAnimation();
    Flash();
    if (attackerAnim) {
        ParticleMgr::Instance().PlaceSkillParticle(*this, *attackerAnim, Def::SkillEvenKeyOnHurt);
    }
    if (animatControl->PlayingAnimation() == AnimatType::Idle) {
        animatControl->PlayAnimation(AnimatType::Hit, false);
    }
}

void CharacterControl::Flash() {
    for (auto* const body : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        float& flash = body->material.flash;
        flash = 0.8f;
        Play(host::Change(
            *body, [&flash] { return flash; }, [&flash](float value) { flash = value; }, 0.0f,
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
    if (isDead || animMgr->CurrentAnimHandler()) return;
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

void CharacterControl::SetDefeated(bool value) {
    enum Rest { Stance = 1, Dazed = 2 };
    animatControl->CurrentAnimator().SetParameter("idleType", value ? Dazed : Stance);
    const host::Color color = value ? host::Color{0.86f, 0.82f, 0.96f, 1} : host::Color();
    for (auto* const body : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        body->material.color = color;
    }
}

void CharacterControl::Dead() {
    if (std::exchange(isDead, true)) return;
    SetDefeated(true);
    isDeadAnimEnd = false;
    animatControl->PlayAnimation(AnimatType::Dead, true);
    PlaceParticle(Def::DeadParticleID, CharacterLocator::Ground);
    ClearBuff();
    if (auto* const shape = OnHitCollider()) shape->SetEnabled(false);
}

void CharacterControl::Resurrect() {
    isDead = false;
    SetDefeated(false);
    animatControl->PlayAnimation(AnimatType::Idle, true);
    if (auto* const shape = OnHitCollider()) shape->SetEnabled(true);
}

void CharacterControl::OnResurrect() {
    Resurrect();
    PlaceParticle(Def::SpawnParticleID, CharacterLocator::Ground);
}

void CharacterControl::SetAllowDestroy(std::function<void(CharacterControl&)> onDead) {
    allowDestroy = true;
    onDeadCallback = std::move(onDead);
    ExecuteDestroy();
}

void CharacterControl::ExecuteDestroy() {
    const bool isFallenEnemy =
        mModelData->TeamSide() == Def::TeamSide::Enemy && mModelData->IsDead();
    if (!isFallenEnemy || isDisappear || !isDeadAnimEnd || !allowDestroy) return;
    isDisappear = true;
    constexpr float seconds = 0.5f;
    for (auto* body : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        body->material.shader = host::Material::Shader::Transparent;
        Play(FadeTo(*body, 0, seconds));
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
                                             const host::Animator::StateEvent& stateInfo, int32_t) {
    // A hit reaction requested at the same time must not interrupt the new state.
    if (state == AnimatorState::OnStateEnter) animatControl->StopAnimation(AnimatType::Hit);
    if (auto* const attack = animMgr->CurrentAnimHandler()) {
        attack->OnAnimatorStateChange(state, animation, stateInfo);
    }
    NotifyOnceCallback(state, animation);
    if (animation == AnimatType::Dead && stateInfo.normalizedTime >= 1) {
        isDeadAnimEnd = true;
        ExecuteDestroy();
    }
}

void CharacterControl::OnAnimEvent(const std::string& msg) {
    if (auto* const attack = animMgr->CurrentAnimHandler()) attack->OnReceiveAnimEvent(msg);
}

void CharacterControl::PlayOnceAnimationWithCallback(AnimatType anim, OnceCallback callback) {
    onceAnim.push_back({anim, std::move(callback)});
    animatControl->PlayAnimation(anim, true);
}

void CharacterControl::NotifyOnceCallback(AnimatorState state, AnimatType animation) {
    if (onceAnim.empty()) return;
    OnceAnimationData& oldest = onceAnim.front();
    const bool isOwn = animation == oldest.anim;
    if (isOwn && state == AnimatorState::OnStateEnter) oldest.hasAnimationStarted = true;
    if (isOwn && !oldest.hasAnimationStarted) return;
    const OnceCallback callback = oldest.onceCallback;
    // Removes the entry before the call, because the callback may start the next animation.
    if (isOwn && state == AnimatorState::OnStateExit) onceAnim.pop_front();
    callback(*this, state, animation);
}

// Buffs

void CharacterControl::DisplayBuffParticle(const BattleDisplayBuff& buff) {
    const SkillTypeData* const type = Service<StaticDataContainer>().GetSkillTypeData(buff.buffID);
    if (!type || type->effectID <= 0) return;
    const auto shown = buffParticleMapper.find(type->effectID);
    if (shown != buffParticleMapper.end() && shown->second) return;
    host::Node& locator = GetLocator(type->effectLocator);
    const ParticleHandle effect = ParticleMgr::Instance().PlaceParticle(
        type->effectID, locator.transform.WorldPosition(), type->isFollow ? &locator : nullptr, 0);
    if (!effect) return;
    if (type->isFollow) buffParticleMapper[type->effectID] = effect;
    effect->SetListener(this);
}

void CharacterControl::OnParticleStop(BaseParticle& particle) {
    const auto shown = buffParticleMapper.find(particle.Key());
    if (shown == buffParticleMapper.end()) return;
    // An effect that doesn't follow the creature may have the same ID.
    if (!shown->second || shown->second.Get() == &particle) buffParticleMapper.erase(shown);
}

void CharacterControl::StopBuffParticle(const BattleDisplayBuff& buff) {
    const SkillTypeData* const type = Service<StaticDataContainer>().GetSkillTypeData(buff.buffID);
    const auto shown = buffParticleMapper.find(type ? type->effectID : 0);
    if (shown == buffParticleMapper.end()) return;
    const ParticleHandle effect = shown->second;
    if (effect) effect->Stop();
}

void CharacterControl::ClearBuff() {
    // Clears the map first, because stopping an effect calls `OnParticleStop`.
    for (const auto& [id, effect] : std::exchange(buffParticleMapper, {})) {
        if (effect) effect->Stop();
    }
}

}  // namespace ruvo
