#include "battle/hud/UIBattleBallClickEffect.h"

#include <algorithm>

#include "definitions/Icons.h"
#include "host/time/CoroutineScheduler.h"
#include "host/ui/Tweens.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

void UIBattleBallClickEffect::PreloadEffect(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        if (auto* const cell = CreateCell()) cellPool.Release(*cell);
    }
}

void UIBattleBallClickEffect::ShowEffect(Vector2 screenPos, int32_t ballId) {
    auto* cell = cellPool.Acquire();
    if (!cell) cell = CreateCell();
    if (!cell) return;
    cell->RectTrans().SetAnchoredPosition(rectTransform->ScreenToLocal(screenPos));
    cell->SetBallData(ballId);
    cell->Play();
}

UIBattleBallClickEffectCell* UIBattleBallClickEffect::CreateCell() {
    const auto* const cellTemplate = GetAssetsUtils::GetAsset<UIBattleBallClickEffectCell>(
        "Prefab/effect/StaticEffect/BattleBallClickEffectCell");
    if (!cellTemplate) return nullptr;
    auto& cell = host::Clone(*cellTemplate, &GetNode());
    cell.SetHandler(this);
    return &cell;
}

void UIBattleBallClickEffectCell::OnCreated() {
    particleSystems = GetNode().GetAllInChildren<host::Particles>();
    for (const host::Particles* const particles : particleSystems) {
        duration = std::max(duration, particles->Duration());
    }
}

void UIBattleBallClickEffectCell::OnFrame() {
    if (IsAllParticleStop()) OnStop();
}

void UIBattleBallClickEffectCell::SetBallData(int32_t ballId) {
    icon->SetSprite(Def::GetQuellarIcon(Def::Command(ballId), false));
}

void UIBattleBallClickEffectCell::Play() {
    isPlaying = true;
    for (host::Particles* const particles : particleSystems) particles->Play();
    PlayAnimation();
    Start([](UIBattleBallClickEffectCell& cell) -> host::Coroutine {
        co_await host::Seconds(cell.duration);
        cell.Stop();
    }(*this));
}

void UIBattleBallClickEffectCell::PlayAnimation() {
    host::Node& node = icon->GetNode();
    node.transform.SetScale(Vector3(1));
    icon->SetColor(host::white);
    const host::Color transparent{1, 1, 1, 0};
    host::Play(host::ScaleTo(node, Vector3(1.5f), 0.2f), host::ScaleTo(node, Vector3(0.5f), 0.3f));
    host::Play(host::Pause(*icon, 0.2f), host::ColorTo(*icon, transparent, 0.3f));
}

bool UIBattleBallClickEffectCell::IsAllParticleStop() const {
    return std::ranges::all_of(particleSystems, &host::Particles::IsStopped);
}

void UIBattleBallClickEffectCell::Stop() {
    if (!isPlaying) return;
    for (host::Particles* const particles : particleSystems) particles->StopEmitting();
    OnStop();
}

void UIBattleBallClickEffectCell::OnStop() {
    if (!isPlaying) return;
    isPlaying = false;
    StopCoroutines();
    host::StopTweens(icon->GetNode());
    if (handler) handler->OnEffectStop(*this);
}

}  // namespace ruvo
