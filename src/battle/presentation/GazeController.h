#pragma once

#include "battle/presentation/CharacterControl.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Turns an idle fighter's head towards the current attacker or, if there is none, towards a living
/// enemy, preferably its own target. If that would turn the head too far, the fighter only glances
/// there occasionally.
class GazeController final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    const CharacterControl* FindLookTarget() const;
    /// Returns the head's desired yaw relative to the body, in degrees. Returns 0 if `target` is
    /// null.
    float GetDesiredHeadAngle(const CharacterControl* target) const;
    /// Applies the head rotation on top of the animator's pose.
    void ApplyHeadRotation();

    float headAngle = 0;
    bool isApplyingRotation = false;
    host::Part<CharacterControl> fighter{this, ""};
    host::Part<host::ModelRenderer> model{this, ""};
};

}  // namespace ruvo
