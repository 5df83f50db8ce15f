#pragma once

#include "battle/presentation/CharacterControl.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Lets a fighter at rest look at who attacks, otherwise at the rival that it aims at. Who has
/// that one behind its back glances over its shoulder now and then, so that its face stays seen.
class Gaze final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    const CharacterControl* Watched() const;
    /// In degrees from straight ahead, 0 for nobody.
    float AngleTo(const CharacterControl* watched) const;
    /// On top of the pose that the animator has given it.
    void TurnHead();

    float turn = 0;
    bool isTurning = false;
    host::Part<CharacterControl> fighter{this, ""};
    host::Part<host::ModelRenderer> model{this, ""};
};

}  // namespace ruvo
