#include "battle/presentation/BaseParticle.h"

#include <algorithm>

#include "battle/presentation/ParticleMgr.h"

namespace ruvo {

void BaseParticle::OnCreated() {
    particleSystems = GetNode().GetAllInChildren<host::Particles>();
    oldRotation = GetNode().transform.EulerAngles();
}

void BaseParticle::OnFrame() {
    if (IsAllParticleStop()) OnStop();
}

void BaseParticle::Play() {
    for (host::Particles* const one : particleSystems) one->Play();
}

void BaseParticle::Stop() {
    if (stopChecked) return;
    for (host::Particles* const one : particleSystems) one->StopEmitting();
    OnStop();
}

void BaseParticle::OnStop() {
    if (stopChecked) return;
    stopChecked = true;
    if (onParticleReturnHandler) onParticleReturnHandler->OnParticleStop(*this);
    if (ParticleMgr* const mgr = ParticleMgr::TryGetInstance()) mgr->ReturnToPool(*this);
}

void BaseParticle::Reset() {
    onParticleReturnHandler = nullptr;
    GetNode().transform.SetEulerAngles(oldRotation);
}

bool BaseParticle::IsAllParticleStop() const {
    return std::ranges::all_of(particleSystems, &host::Particles::IsStopped);
}

}  // namespace ruvo
