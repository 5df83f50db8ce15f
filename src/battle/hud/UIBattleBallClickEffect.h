#pragma once

#include "core/Spares.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

class UIBattleBallClickEffectCell;

/// Hears when an effect is over.
class IuiBattleBallClickEffectCell {
public:
    virtual ~IuiBattleBallClickEffectCell() = default;
    virtual void OnEffectStop(UIBattleBallClickEffectCell& cell) = 0;
};

/// Lets every tapped ball burst where it lay.
class UIBattleBallClickEffect : public host::Component, public IuiBattleBallClickEffectCell {
public:
    void OnCreated() override { PreloadEffect(4); }

    void PreloadEffect(int32_t count);
    void ShowEffect(Vector2 screenPos, int32_t ballId);

    void OnEffectStop(UIBattleBallClickEffectCell& cell) override { spares.Put(cell); }

private:
    /// None when there is no template.
    UIBattleBallClickEffectCell* MakeCell();

    host::Part<host::RectTransform> rectTrans{this, ""};
    Spares<UIBattleBallClickEffectCell> spares;
};

/// One burst: particles, and the ball's icon, which swells and fades.
class UIBattleBallClickEffectCell : public host::Component {
public:
    void OnCreated() override;
    /// One that was hidden in the middle is over.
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
    /// Tells the handler, once for each `Play`.
    void OnStop();

    host::Part<host::Image> icon{this, "Icon"};
    std::vector<host::Particles*> particleSystem;
    IuiBattleBallClickEffectCell* handler = nullptr;
    /// The longest of the particles'.
    float duration = 0;
    bool isPlaying = false;
};

}  // namespace ruvo
