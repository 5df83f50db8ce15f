#pragma once

#include "base/Fields.h"
#include "base/Vectors.h"
#include "host/objects/Transform.h"

namespace ruvo {

/// The position, rotation and scale of a species' portrait, relative to the template.
struct RuvoUiDisplay {
    Vector3 pos{0.0f};
    /// Euler angles in degrees.
    Vector3 rotate{0.0f};
    Vector3 scale{1.0f};

    /// These functions apply the values to the template's own, passed as `offset`.
    Vector3 CalculatePosition(Vector3 offset) const { return pos + offset; }
    host::Quaternion CalculateRotation(Vector3 offset) const;
    Vector3 CalculateScale(Vector3 offset) const { return offset * scale; }

    static constexpr auto fields =
        Fields(Field("_pos", &RuvoUiDisplay::pos), Field("_rotate", &RuvoUiDisplay::rotate),
               Field("_scale", &RuvoUiDisplay::scale));
};

}  // namespace ruvo
