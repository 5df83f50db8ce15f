#pragma once

#include "battle/presentation/CharacterControl.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// A component that turns an idle fighter's head towards the current attacker or, if there is none,
/// the fighter's target. If the head would have to turn too far, the fighter only glances over its
/// shoulder from time to time.
class Gaze final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    const CharacterControl* FindLookTarget() const;
    /// Returns the desired head rotation in degrees, or 0 if `target` is null.
    float GetDesiredHeadAngle(const CharacterControl* target) const;
    /// Adds the head rotation to the animator's pose.
    void ApplyHeadRotation();

    float headAngle = 0;
    bool isApplyingRotation = false;
    host::Part<CharacterControl> fighter{this, ""};
    host::Part<host::ModelRenderer> model{this, ""};
};

}  // namespace ruvo
