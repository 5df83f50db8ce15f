#pragma once

#include "core/Spares.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

class TapParticleObject;

/// Shows a little burst wherever the player presses.
class TapParticleMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// The newest one, or none.
    static TapParticleMgr* Instance();

    void SetActive(bool value) { active = value; }
    void Play(Vector2 screenPos);

    void ToPool(TapParticleObject& object) { spares.Put(object); }

private:
    TapParticleObject& MakeParticle();

    /// Where the effects are drawn.
    host::Ref<host::RectTransform> canvas;
    Spares<TapParticleObject> spares;
    bool active = true;

public:
    static constexpr auto fields = Fields(Field("canvas", &TapParticleMgr::canvas));
};

/// One burst. It plays when it is made active and then goes back to its manager, or away.
class TapParticleObject : public host::Component {
public:
    void OnEnabled() override;
    void OnFrame() override;

    void SetMgr(TapParticleMgr* value) { mgr = value; }

private:
    host::Part<host::Particles> ps{this, ""};
    host::Ref<TapParticleMgr> mgr;
};

}  // namespace ruvo
