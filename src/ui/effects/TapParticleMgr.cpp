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
    TapParticleObject* const pooledParticle = particlePool.Acquire();
    auto* const rect =
        host::RectTransform::Of(&(pooledParticle ? *pooledParticle : CreateParticle()).GetNode());
    rect->SetAnchoredPosition(canvas->ScreenToLocal(screenPos, nullptr));
}

TapParticleObject& TapParticleMgr::CreateParticle() {
    auto& particle = host::CreateFromTemplate<TapParticleObject>(
        "Prefab/effect/StaticEffect/TapParticleUI", &canvas->GetNode());
    particle.SetMgr(this);
    return particle;
}

void TapParticleObject::OnEnabled() {
    ps->Play();
    Start([](host::Particles& particles) -> host::Coroutine {
        co_await host::Seconds(particles.Duration());
        particles.StopEmitting();
    }(*ps));
}

void TapParticleObject::OnFrame() {
    if (!ps->IsStopped()) return;
    if (manager) {
        manager->ToPool(*this);
    } else {
        GetNode().Destroy();
    }
}

}  // namespace ruvo
