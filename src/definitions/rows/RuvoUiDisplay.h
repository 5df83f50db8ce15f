#pragma once

#include "base/Fields.h"
#include "base/Vectors.h"
#include "host/objects/Transform.h"

namespace ruvo {

/// The pose of a species' model in a preview.
struct RuvoUiDisplay {
    Vector3 pos{0.0f};
    /// Euler angles in degrees.
    Vector3 rotate{0.0f};
    Vector3 scale{1.0f};

    /// The pose within a preview that has a pose of its own.
    Vector3 CalculatePosition(Vector3 offset) const { return pos + offset; }
    host::Quaternion CalculateRotation(Vector3 offset) const;
    Vector3 CalculateScale(Vector3 offset) const { return offset * scale; }

    static constexpr auto fields =
        Fields(Field("_pos", &RuvoUiDisplay::pos), Field("_rotate", &RuvoUiDisplay::rotate),
               Field("_scale", &RuvoUiDisplay::scale));
};

}  // namespace ruvo
