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

/// A rectangle between its lower left and its upper right corner.
struct Rect {
    Vector2 min{0}, max{0};

    float Width() const { return max.x - min.x; }
    float Height() const { return max.y - min.y; }
    Vector2 Size() const { return max - min; }
    Vector2 Center() const { return (min + max) / 2.0f; }
    bool Contains(Vector2 point) const {
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
    }
    /// The point at a share of the way from the lower left to the upper right corner.
    Vector2 At(Vector2 share) const { return min + (max - min) * share; }
    /// Without area when they don't meet.
    Rect Intersect(const Rect& other) const {
        const Vector2 low = glm::max(min, other.min);
        return {low, glm::max(low, glm::min(max, other.max))};
    }
    bool operator==(const Rect&) const = default;
};

/// The widths of a frame.
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;

    bool operator==(const Edges&) const = default;
    static constexpr auto fields =
        Fields(Field("left", &Edges::left), Field("top", &Edges::top),
               Field("right", &Edges::right), Field("bottom", &Edges::bottom));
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
