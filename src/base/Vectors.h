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

/// An axis-aligned rectangle. `min` is the bottom-left corner, `max` the top-right.
struct Rect {
    Vector2 min{0}, max{0};

    float Width() const { return max.x - min.x; }
    float Height() const { return max.y - min.y; }
    Vector2 Size() const { return max - min; }
    Vector2 Center() const { return (min + max) / 2.0f; }
    bool Contains(Vector2 point) const {
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
    }
    /// Converts normalised coordinates to a point in the rectangle. (0, 0) maps to `min`, (1, 1) to
    /// `max`.
    Vector2 PointAt(Vector2 normalizedPoint) const { return min + (max - min) * normalizedPoint; }
    /// Returns the intersection of the two rectangles. If they don't overlap, the result has zero
    /// area.
    Rect Intersect(const Rect& other) const {
        const Vector2 intersectionMin = glm::max(min, other.min);
        return {intersectionMin, glm::max(intersectionMin, glm::min(max, other.max))};
    }
    bool operator==(const Rect&) const = default;
};

/// Insets from the edges of a rectangle, such as padding.
struct EdgeInsets {
    float left = 0, top = 0, right = 0, bottom = 0;

    bool operator==(const EdgeInsets&) const = default;
    static constexpr auto fields =
        Fields(Field("left", &EdgeInsets::left), Field("top", &EdgeInsets::top),
               Field("right", &EdgeInsets::right), Field("bottom", &EdgeInsets::bottom));
};

/// An axis-aligned bounding box, defined by its centre and half-extents.
struct Bounds {
    Vector3 center{}, extents{};
};

/// A ray with a normalised direction.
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
