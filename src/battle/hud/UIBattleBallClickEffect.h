#pragma once

#include "core/NodePool.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

class UIBattleBallClickEffectCell;

/// A listener for the end of an effect.
class IuiBattleBallClickEffectCell {
public:
    virtual ~IuiBattleBallClickEffectCell() = default;
    virtual void OnEffectStop(UIBattleBallClickEffectCell& cell) = 0;
};

/// The pool of burst effects for tapped balls.
class UIBattleBallClickEffect : public host::Component, public IuiBattleBallClickEffectCell {
public:
    void OnCreated() override { PreloadEffect(4); }

    void PreloadEffect(int32_t count);
    void ShowEffect(Vector2 screenPos, int32_t ballId);

    void OnEffectStop(UIBattleBallClickEffectCell& cell) override { cellPool.Put(cell); }

private:
    /// Returns null if the template doesn't exist.
    UIBattleBallClickEffectCell* CreateCell();

    host::Part<host::RectTransform> rectTrans{this, ""};
    NodePool<UIBattleBallClickEffectCell> cellPool;
};

/// The burst effect for a tapped ball. The ball's icon grows and fades out, surrounded by
/// particles.
class UIBattleBallClickEffectCell : public host::Component {
public:
    void OnCreated() override;
    /// Ends an effect that was interrupted when its object was hidden.
    void OnEnabled() override { Stop(); }
    void OnFrame() override;

    void SetHandler(IuiBattleBallClickEffectCell* value) { handler = value; }
    host::RectTransform& RectTrans() const { return *host::RectTransform::Of(&GetNode()); }
    void SetBallData(int32_t ballId);

    void Play();
    void Stop();
    bool IsAllParticleStop() const;

private:
    void PlayAnimation();
    /// Notifies the handler, once per `Play`.
    void OnStop();

    host::Part<host::Image> icon{this, "Icon"};
    std::vector<host::Particles*> particleSystems;
    IuiBattleBallClickEffectCell* handler = nullptr;
    /// The duration of the longest particle effect, in seconds.
    float duration = 0;
    bool isPlaying = false;
};

}  // namespace ruvo
