#include "ui/effects/TapParticleMgr.h"

#include "base/Services.h"
#include "host/device/Input.h"
#include "host/objects/Templates.h"

namespace ruvo {

namespace {

struct LatestInstance {
    host::Ref<TapParticleMgr> manager;
};

}  // namespace

TapParticleMgr* TapParticleMgr::Instance() {
    return Service<LatestInstance>().manager.Get();
}

void TapParticleMgr::OnCreated() {
    Service<LatestInstance>().manager = this;
}

void TapParticleMgr::OnFrame() {
    if (!active || !canvas) return;
    for (const host::Touch& touch : Service<host::Input>().Touches()) {
        const bool isFirst = touch.fingerId == 0;
        if (isFirst && touch.phase == host::Touch::Phase::Began) Play(touch.position);
    }
}

void TapParticleMgr::Play(Vector2 screenPos) {
    TapParticleObject* const spare = particlePool.Take();
    auto* const rect = host::RectTransform::Of(&(spare ? *spare : MakeParticle()).GetNode());
    rect->SetAnchoredPosition(canvas->FromScreen(screenPos, nullptr));
}

TapParticleObject& TapParticleMgr::MakeParticle() {
    auto& made = host::CreateFromTemplate<TapParticleObject>(
        "Prefab/effect/StaticEffect/TapParticleUI", &canvas->GetNode());
    made.SetMgr(this);
    return made;
}

void TapParticleObject::OnEnabled() {
    ps->Play();
    Start([](host::Particles& particles) -> host::Routine {
        co_await host::Seconds(particles.Duration());
        particles.StopEmitting();
    }(*ps));
}

void TapParticleObject::OnFrame() {
    if (!ps->IsStopped()) return;
    if (mgr) {
        mgr->ToPool(*this);
    } else {
        GetNode().Destroy();
    }
}

}  // namespace ruvo
