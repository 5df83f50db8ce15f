#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/render/World.h"

namespace ruvo {

/// A battle environment that can fade in and out.
class baseBackgroundObject : public host::Component {
public:
    /// Saves the environment's original colours so that they can be restored after a fade.
    void Init();
    virtual void ToHide(bool fade);
    /// Shows the environment. If `fade` is true, it fades in after the previous environment has
    /// faded out.
    virtual void ToShow(bool fade);

private:
    static constexpr float FADE_TIME = 0.15f;

    /// Sets the brightness, from 0 (black) to 1 (original colours).
    void SetBrightness(float brightness) const;

    struct OriginalColor {
        host::Renderable* renderable;
        host::Color color;
    };
    std::vector<OriginalColor> matMainColorOldA;
    host::SkySettings originalSkyLight;
};

/// The environment of an ultra skill.
class UltraENVBackground final : public baseBackgroundObject {
public:
    /// Moves the effects around the attacker to `position`.
    void init(Vector3 position) { charSelection->transform.SetWorldPosition(position); }

private:
    host::Part<host::Node> charSelection{this, "character_stage"};
};

}  // namespace ruvo
