#pragma once

#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include "base/Fields.h"

namespace ruvo {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;

/// An axis-aligned rectangle. `min` is the lower left corner, `max` the upper right.
struct Rect {
    Vector2 min{0}, max{0};

    float Width() const { return max.x - min.x; }
    float Height() const { return max.y - min.y; }
    Vector2 Size() const { return max - min; }
    Vector2 Center() const { return (min + max) / 2.0f; }
    bool Contains(Vector2 point) const {
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
    }
    /// Returns the point at a relative position: (0, 0) is the lower left corner, (1, 1) the upper
    /// right.
    Vector2 At(Vector2 fraction) const { return min + (max - min) * fraction; }
    /// Returns the intersection, which has an area of 0 if the rectangles don't overlap.
    Rect Intersect(const Rect& other) const {
        const Vector2 low = glm::max(min, other.min);
        return {low, glm::max(low, glm::min(max, other.max))};
    }
    bool operator==(const Rect&) const = default;
};

/// Insets from the sides of a rectangle, such as padding.
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;

    bool operator==(const Edges&) const = default;
    static constexpr auto fields =
        Fields(Field("left", &Edges::left), Field("top", &Edges::top),
               Field("right", &Edges::right), Field("bottom", &Edges::bottom));
};

/// An axis-aligned box. `extents` is half its size.
struct Bounds {
    Vector3 center{}, extents{};
};

/// A ray. `direction` is a unit vector.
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
