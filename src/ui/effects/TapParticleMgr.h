#pragma once

#include "core/NodePool.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

class TapParticleObject;

/// Plays a particle burst wherever the player's first finger presses the screen.
class TapParticleMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Returns the most recently created instance, or null if there is none.
    static TapParticleMgr* Instance();

    void SetActive(bool value) { active = value; }
    void Play(Vector2 screenPos);

    void ToPool(TapParticleObject& object) { particlePool.Release(object); }

private:
    TapParticleObject& CreateParticle();

    /// The parent of the particle bursts.
    host::Ref<host::RectTransform> canvas;
    NodePool<TapParticleObject> particlePool;
    bool active = true;

public:
    static constexpr auto fields = Fields(Field("canvas", &TapParticleMgr::canvas));
};

/// A particle burst that plays when its object is activated. It then returns to its manager's pool,
/// or is destroyed if it has no manager.
class TapParticleObject : public host::Component {
public:
    void OnEnabled() override;
    void OnFrame() override;

    void SetMgr(TapParticleMgr* value) { manager = value; }

private:
    host::Part<host::Particles> ps{this, ""};
    host::Ref<TapParticleMgr> manager;
};

}  // namespace ruvo
