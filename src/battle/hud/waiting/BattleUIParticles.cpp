#include "battle/hud/waiting/BattleUIParticles.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "base/Log.h"
#include "base/Services.h"
#include "battle/hud/waiting/BattleUIParticleMgr.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo {

void BattleUIParticleBase::ReturnPool() {
    if (manager) manager->ReturnPool(*this);
}

void BattleUIParticleBase::StopAfter(float seconds) {
    Start([](BattleUIParticleBase& particle, float seconds) -> host::Coroutine {
        co_await host::Seconds(seconds);
        particle.Stop();
    }(*this, seconds));
}

// Tapped commands

void BattleUIClickCommand::OnFrame() {
    constexpr float Duration = 0.5f;
    if (!isPlaying) return;
    currentTime += Service<host::Clock>().DeltaTime();
    SetProgress(currentTime * 2);
    if (currentTime >= Duration) Stop();
}

void BattleUIClickCommand::SetProgress(float value) {
    GetNode().transform.SetScale(Vector3(1 + value / 2));
    imgCommand->SetColor({1, 1, 1, 1 - value});
}

void BattleUIClickCommand::Stop() {
    isPlaying = false;
    currentTime = 0;
    SetProgress(0);
    ReturnPool();
}

// Sparks

void BattleUISkillCommand::Play() {
    Log::Info(IsRunning() ? "PlayTrue" : "PlayFalse");
    isPlaying = true;
    emitterUI->Play();
    StopAfter(emitterUI->Duration());
}

void BattleUISkillCommand::Stop() {
    Log::Info("Stop");
    isPlaying = false;
    emitterUI->StopEmitting();
    ReturnPool();
}

// Flying balls

BattleUITransportCommand::Pose BattleUITransportCommand::GetTargetPose() const {
    const host::RectTransform& rect = target->GetRectTransform();
    return {rectThis->Parent()->ScreenToLocal(rect.LocalToScreen()), rect.Pivot(), rect.Size()};
}

void BattleUITransportCommand::Play() {
    constexpr float offsetY = 100;
    start = {rectThis->AnchoredPosition(), rectThis->Pivot(), rectThis->Size()};
    arcHeight = Service<host::Random>().Index(2) == 0 ? offsetY : -offsetY;
    isPlaying = true;
}

void BattleUITransportCommand::OnFrame() {
    constexpr float duration = 0.4f, holdDuration = 0.3f;
    if (!isPlaying) return;
    currentTime += Service<host::Clock>().DeltaTime();
    const float progress = std::min(currentTime / duration, 1.0f);
    if (target) {
        const Pose end = GetTargetPose();
        rectThis->SetPivot(glm::mix(start.pivot, end.pivot, progress));
        rectThis->SetSizeDelta(glm::mix(start.size, end.size, progress));
        rectThis->SetAnchoredPosition(glm::mix(start.position, end.position, progress));
    }
    rectGroup->SetAnchoredPosition({0, std::sin(progress * std::numbers::pi_v<float>) * arcHeight});
    if (currentTime > duration && !std::exchange(isArrive, true) && OnArrived) OnArrived();
    if (currentTime >= duration + holdDuration) Stop();
}

void BattleUITransportCommand::Stop() {
    isPlaying = isArrive = false;
    target = nullptr;
    rectGroup->SetAnchoredPosition(Vector2(0));
    currentTime = 0;
    ReturnPool();
}

}  // namespace ruvo
