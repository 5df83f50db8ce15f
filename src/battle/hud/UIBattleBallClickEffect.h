#pragma once

#include "core/NodePool.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

class UIBattleBallClickEffectCell;

/// Listener interface for the end of a ball's click effect.
class IuiBattleBallClickEffectCell {
public:
    virtual ~IuiBattleBallClickEffectCell() = default;
    virtual void OnEffectStop(UIBattleBallClickEffectCell& cell) = 0;
};

/// Plays a burst effect when a ball is tapped.
class UIBattleBallClickEffect : public host::Component, public IuiBattleBallClickEffectCell {
public:
    void OnCreated() override { PreloadEffect(4); }

    void PreloadEffect(int32_t count);
    void ShowEffect(Vector2 screenPos, int32_t ballId);

    void OnEffectStop(UIBattleBallClickEffectCell& cell) override { cellPool.Release(cell); }

private:
    /// Instantiates the effect's template. Returns null if the template doesn't exist.
    UIBattleBallClickEffectCell* CreateCell();

    host::Part<host::RectTransform> rectTransform{this, ""};
    NodePool<UIBattleBallClickEffectCell> cellPool;
};

/// The burst effect for a tapped ball.
class UIBattleBallClickEffectCell : public host::Component {
public:
    void OnCreated() override;
    /// Ends any playback that was interrupted when the object was disabled.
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
    /// Ends the effect and notifies the handler. Does nothing if the effect isn't playing.
    void OnStop();

    host::Part<host::Image> icon{this, "Icon"};
    std::vector<host::Particles*> particleSystems;
    IuiBattleBallClickEffectCell* handler = nullptr;
    /// The duration of the longest particle effect, in seconds.
    float duration = 0;
    bool isPlaying = false;
};

}  // namespace ruvo
