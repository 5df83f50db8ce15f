#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include "base/Fields.h"

namespace ruvo {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;

/// A rectangle from its least corner.
struct Rect {
    Vector2 position{}, size{};
};

/// A box along the axes; `extents` is half its size.
struct Bounds {
    Vector3 center{}, extents{};
};

/// All points from `origin` on along `direction`, which has the length 1.
struct Ray {
    Vector3 origin{}, direction{};
};

template <>
struct FieldsOf<Vector2> {
    static constexpr auto table = Fields(Field("x", &Vector2::x), Field("y", &Vector2::y));
};

template <>
struct FieldsOf<Vector3> {
    static constexpr auto table =
        Fields(Field("x", &Vector3::x), Field("y", &Vector3::y), Field("z", &Vector3::z));
};

template <>
struct FieldsOf<Vector4> {
    static constexpr auto table = Fields(Field("x", &Vector4::x), Field("y", &Vector4::y),
                                         Field("z", &Vector4::z), Field("w", &Vector4::w));
};

}  // namespace ruvo
