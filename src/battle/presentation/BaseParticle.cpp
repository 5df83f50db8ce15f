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
    for (host::Particles* const particles : particleSystems) particles->Play();
}

void BaseParticle::Stop() {
    if (stopChecked) return;
    for (host::Particles* const particles : particleSystems) particles->StopEmitting();
    OnStop();
}

void BaseParticle::OnStop() {
    if (stopChecked) return;
    stopChecked = true;
    if (stopListener) stopListener->OnParticleStop(*this);
    if (ParticleMgr* const particleMgr = ParticleMgr::TryGetInstance())
        particleMgr->ReturnToPool(*this);
}

void BaseParticle::Reset() {
    stopListener = nullptr;
    GetNode().transform.SetEulerAngles(oldRotation);
}

bool BaseParticle::IsAllParticleStop() const {
    return std::ranges::all_of(particleSystems, &host::Particles::IsStopped);
}

}  // namespace ruvo
