#pragma once

#include "base/Fields.h"
#include "base/Vectors.h"
#include "host/objects/Transform.h"

namespace ruvo {

/// The layout of a species' portrait: its position, rotation and scale relative to the UI template.
struct RuvoUiDisplay {
    Vector3 position{0.0f};
    /// The rotation as Euler angles in degrees.
    Vector3 rotation{0.0f};
    Vector3 scale{1.0f};

    /// Returns the portrait's position after adding `offset`, the template's position.
    Vector3 CalculatePosition(Vector3 offset) const { return position + offset; }
    /// Returns the portrait's rotation after adding `offset`, the template's Euler angles.
    host::Quaternion CalculateRotation(Vector3 offset) const;
    /// Returns the portrait's scale after multiplying it by `offset`, the template's scale.
    Vector3 CalculateScale(Vector3 offset) const { return offset * scale; }

    static constexpr auto fields =
        Fields(Field("_pos", &RuvoUiDisplay::position), Field("_rotate", &RuvoUiDisplay::rotation),
               Field("_scale", &RuvoUiDisplay::scale));
};

}  // namespace ruvo
