#pragma once

#include <algorithm>
#include <glm/mat3x3.hpp>
#include <span>

#include "host/sculpt/Joint.h"
#include "host/sculpt/Sculpture.h"

namespace ruvo::host {

/// Returns a Catmull-Rom spline through the points, with `steps` segments between adjacent points.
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

/// Returns one of the sculpture's colours. Throws if the name is unknown.
Vector3 GetNamedColor(const Sculpture& sculpture, const std::string& name);

/// The signed distance field of a shape or its mirror image.
class Solid {
public:
    Solid(const Sculpture& sculpture, const Shape& shape, bool isRight);

    /// Returns the signed distance from the surface, negative inside. `along` receives the position
    /// along the shape, from 0 to 1, for use with `ColorAt` and `Hold`.
    float Distance(Vector3 point, float* along = nullptr) const;
    Vector3 ColorAt(float along) const {
        return glm::mix(color, tip, glm::smoothstep(0.25f, 0.85f, along));
    }
    const glm::mat3& ToShape() const { return toShape; }
    /// Returns points on the surface in several directions, for calculating a bounding box.
    std::vector<Vector3> ExtremePoints() const;
    /// Returns the joint's skinning weight at a position along the shape. The remaining weight
    /// belongs to its parent.
    float Hold(float along) const { return bends ? glm::smoothstep(0.0f, 0.6f, along) : 1; }

    const Shape* shape;
    Joint joint;
    Vector3 color, tip;
    Vector3 center{0}, facing;
    float boundingRadius = 0;  // The radius of a sphere around `center` that contains the solid.
    std::vector<Vector4> path;

private:
    Vector3 Flatten(Vector3 point) const {
        return point + facing * (glm::dot(point - center, facing) * (1 / shape->flat - 1));
    }

    bool bends;
    glm::mat3 toShape{1};
    std::vector<Vector4> flattened;
};

/// Returns the solids for all shapes and their mirror images.
std::vector<Solid> CreateSolids(const Sculpture& sculpture, std::span<const Shape> shapes);

/// Returns the signed distance from the smooth union of the solids.
float Distance(std::span<const Solid> solids, Vector3 point);
/// Returns the outward-pointing gradient of `Distance`.
Vector3 Gradient(std::span<const Solid> solids, Vector3 point);
/// Projects a point near the surface onto it.
Vector3 ProjectOntoSurface(std::span<const Solid> solids, Vector3 point);

}  // namespace ruvo::host
