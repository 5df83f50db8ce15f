#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/render/World.h"

namespace ruvo {

/// A stage that can give way to another one.
class baseBackgroundObject : public host::Component {
public:
    /// Finds what fades.
    void Init();
    virtual void ToHide(bool fade);
    /// With a fade it waits until the one before has gone.
    virtual void ToShow(bool fade);

private:
    static constexpr float FADE_TIME = 0.15f;

    /// From black to its own colours.
    void Light(float share) const;

    struct MainColor {
        host::Visible* visible;
        host::Color color;
    };
    std::vector<MainColor> matMainColorOldA;
    host::SkyLight skyLight;
};

/// A world of its own for a great attack.
class UltraENVBackground final : public baseBackgroundObject {
public:
    /// Where the attacker stands.
    void init(Vector3 position) { charSelection->transform.SetWorldPosition(position); }

private:
    host::Part<host::Node> charSelection{this, "character_stage"};
};

}  // namespace ruvo
