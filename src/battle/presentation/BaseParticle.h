#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/objects/Node.h"

namespace ruvo {

class BaseParticle;

/// Listener interface for the end of an effect. Called before the effect returns to the pool.
class IOnParticleStop {
public:
    virtual ~IOnParticleStop() = default;
    virtual void OnParticleStop(BaseParticle& particle) = 0;
};

/// A particle effect, pooled by `ParticleMgr`.
class BaseParticle : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    virtual void Play();
    /// Ends the effect immediately, even if particles are still visible.
    void Stop();
    /// Notifies the listener and returns the effect to the pool.
    virtual void OnStop();
    /// Resets the effect for reuse.
    void Reset();
    bool IsAllParticleStop() const;

    /// Sets the listener for the current playback only.
    void SetListener(IOnParticleStop* listener) { stopListener = listener; }
    /// Returns the effect's ID in `EffectData`.
    int32_t GetEffectId() const { return effectId; }

private:
    friend class ParticleMgr;
    friend class ParticleHandle;

    int32_t effectId = 0;
    std::vector<host::Particles*> particleSystems;
    bool stopChecked = true;
    /// Incremented when the effect returns to the pool, to invalidate existing handles.
    uint32_t generation = 0;
    Vector3 oldRotation{0};
    host::Ref<IOnParticleStop> stopListener;
};

/// The shield effect of a guarding creature.
class GuardParticle final : public BaseParticle {
public:
    /// Called when the guard blocks an attack. Currently does nothing.
    void OnHit() {}
};

/// A weak handle to a playing effect. Becomes null when the effect ends, even if the pool reuses
/// the object.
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
