#pragma once

#include <algorithm>
#include <glm/mat3x3.hpp>
#include <span>

#include "host/sculpt/Joint.h"
#include "host/sculpt/Sculpture.h"

namespace ruvo::host {

/// A smooth curve through the points, with `steps` parts between two of them.
template <class Point>
std::vector<Point> CurveThrough(const std::vector<Point>& points, int steps) {
    std::vector<Point> curve;
    const auto at = [&](std::size_t i) { return points[std::min(i, points.size() - 1)]; };
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Point a = at(i ? i - 1 : 0), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < steps; ++step) {
            const float t = static_cast<float>(step) / static_cast<float>(steps);
            curve.push_back(0.5f *
                            (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                             (3.0f * b - a - 3.0f * c + d) * t * t * t));
        }
    }
    curve.push_back(points.back());
    return curve;
}

/// Fails when the sculpture has none with this name.
Vector3 ColorNamed(const Sculpture& sculpture, const std::string& name);

/// One side of a shape, ready to be measured.
class Solid {
public:
    Solid(const Sculpture& sculpture, const Shape& shape, bool isRight);

    /// From the surface, negative inside. `along` gets the place between the first colour and the
    /// tip's, from 0 to 1.
    float Distance(Vector3 point, float* along = nullptr) const;
    Vector3 ColorAt(float along) const {
        return glm::mix(color, tip, glm::smoothstep(0.25f, 0.85f, along));
    }
    const glm::mat3& ToShape() const { return toShape; }
    /// Points on the surface in some directions, from which its size can be told.
    std::vector<Vector3> Corners() const;
    /// How far a point follows the joint and not its parent.
    float Hold(float along) const { return bends ? glm::smoothstep(0.0f, 0.6f, along) : 1; }

    const Shape* shape;
    Joint joint;
    Vector3 color, tip;
    Vector3 center{0}, facing;
    float reach = 0;  // No part is farther from the centre.
    std::vector<Vector4> path;

private:
    Vector3 Flatten(Vector3 point) const {
        return point + facing * (glm::dot(point - center, facing) * (1 / shape->flat - 1));
    }

    bool bends;
    glm::mat3 toShape{1};
    std::vector<Vector4> flattened;
};

/// The solids of shapes and of their mirrored twins.
std::vector<Solid> SolidsOf(const Sculpture& sculpture, std::span<const Shape> shapes);

/// The distance to solids that flow into each other.
float Distance(std::span<const Solid> solids, Vector3 point);
Vector3 Slope(std::span<const Solid> solids, Vector3 point);
/// The point of the surface next to a point near it.
Vector3 OntoSurface(std::span<const Solid> solids, Vector3 point);

}  // namespace ruvo::host
