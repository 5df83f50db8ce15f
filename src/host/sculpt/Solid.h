#pragma once

#include <algorithm>
#include <glm/mat3x3.hpp>
#include <span>

#include "host/sculpt/Joint.h"
#include "host/sculpt/ModelDescription.h"

namespace ruvo::host {

/// Samples a Catmull-Rom spline through the points, with `steps` segments between adjacent points.
template <class Point>
std::vector<Point> SampleSpline(const std::vector<Point>& points, int steps) {
    std::vector<Point> curve;
    const auto getPoint = [&](std::size_t i) { return points[std::min(i, points.size() - 1)]; };
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Point p0 = getPoint(i ? i - 1 : 0), p1 = getPoint(i), p2 = getPoint(i + 1),
                    p3 = getPoint(i + 2);
        for (int step = 0; step < steps; ++step) {
            const float t = static_cast<float>(step) / static_cast<float>(steps);
            curve.push_back(0.5f * (2.0f * p1 + (p2 - p0) * t +
                                    (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * t * t +
                                    (3.0f * p1 - p0 - 3.0f * p2 + p3) * t * t * t));
        }
    }
    curve.push_back(points.back());
    return curve;
}

/// Returns the model's colour with the given name, as RGB. Throws if the name is unknown.
Vector3 GetNamedColor(const ModelDescription& description, const std::string& name);

/// The signed distance field of a shape or of its mirror image.
class Solid {
public:
    Solid(const ModelDescription& description, const Shape& shape, bool isRight);

    /// Returns the signed distance to the surface, which is negative inside. If `axisPosition`
    /// isn't null, it receives the position along the shape, from 0 to 1, for `ColorAt` and `Hold`.
    float Distance(Vector3 point, float* axisPosition = nullptr) const;
    Vector3 ColorAt(float axisPosition) const {
        return glm::mix(color, tipColor, glm::smoothstep(0.25f, 0.85f, axisPosition));
    }
    const glm::mat3& ModelToLocal() const { return modelToLocal; }
    /// Returns extreme points of the surface, for calculating a bounding box.
    std::vector<Vector3> ExtremePoints() const;
    /// Returns the joint's skinning weight at a position along the shape. The parent joint has the
    /// remaining weight.
    float Hold(float axisPosition) const {
        return isFlexible ? glm::smoothstep(0.0f, 0.6f, axisPosition) : 1;
    }

    const Shape* shape;
    Joint joint;
    Vector3 color, tipColor;
    Vector3 center{0}, thicknessAxis;
    float boundingRadius = 0;  // The radius of the bounding sphere around `center`.
    std::vector<Vector4> path;

private:
    /// Transforms a point into the space in which a flattened tube has a round cross section.
    Vector3 Unflatten(Vector3 point) const {
        return point + thicknessAxis * (glm::dot(point - center, thicknessAxis) *
                                        (1 / shape->thicknessRatio - 1));
    }

    bool isFlexible;
    glm::mat3 modelToLocal{1};
    std::vector<Vector4> unflattenedPath;
};

/// Creates the solids for all shapes, including their mirror images. The shapes must outlive them.
std::vector<Solid> CreateSolids(const ModelDescription& description, std::span<const Shape> shapes);

/// Returns the signed distance to the surface of the solids' smooth union.
float Distance(std::span<const Solid> solids, Vector3 point);
/// Returns the gradient of the solids' signed distance field. The gradient points outwards.
Vector3 Gradient(std::span<const Solid> solids, Vector3 point);
/// Projects a point onto the solids' surface. The point must already be near the surface.
Vector3 ProjectOntoSurface(std::span<const Solid> solids, Vector3 point);

}  // namespace ruvo::host
