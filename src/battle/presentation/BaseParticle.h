#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/objects/Node.h"

namespace ruvo {

class BaseParticle;

/// Hears when an effect has ended, before others may use it.
class IOnParticleStop {
public:
    virtual ~IOnParticleStop() = default;
    virtual void OnParticleStop(BaseParticle& particle) = 0;
};

/// An effect that `ParticleMgr` lends out.
class BaseParticle : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    virtual void Play();
    /// Takes it off the screen at once.
    void Stop();
    /// Tells its listener, and goes back to the pool.
    virtual void OnStop();
    /// Makes it as good as new, without a listener.
    void Reset();
    bool IsAllParticleStop() const;

    /// Lasts until the effect ends.
    void SetListener(IOnParticleStop* listener) { onParticleReturnHandler = listener; }
    /// The effect id.
    int32_t Key() const { return key; }

private:
    friend class ParticleMgr;
    friend class ParticleHandle;

    int32_t key = 0;
    std::vector<host::Particles*> particleSystems;
    bool stopChecked = true;
    /// Grows whenever the pool gets it back.
    uint32_t generation = 0;
    Vector3 oldRotation{0};
    host::Ref<IOnParticleStop> onParticleReturnHandler;
};

/// The effect that shows a guard.
class GuardParticle final : public BaseParticle {
public:
    /// The guard holds.
    void OnHit() {}
};

/// An effect for as long as it plays for whoever placed it. It reads as none once that has ended.
class ParticleHandle {
public:
    ParticleHandle() = default;
    explicit ParticleHandle(BaseParticle& particle)
        : particle(&particle), generation(particle.generation) {}

    BaseParticle* Get() const {
        return particle && particle->generation == generation ? particle.Get() : nullptr;
    }
    BaseParticle* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }

private:
    host::Ref<BaseParticle> particle;
    uint32_t generation = 0;
};

}  // namespace ruvo
