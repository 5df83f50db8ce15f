#include "host/sculpt/Solid.h"

#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <stdexcept>

namespace ruvo::host {

namespace {

Joint GetJoint(const std::string& name, bool isRight) {
    const auto joint = FindJoint(name, isRight);
    if (!joint) throw std::runtime_error("Unknown joint \"" + name + "\"");
    return *joint;
}

}  // namespace

Vector3 GetNamedColor(const ModelDescription& description, const std::string& name) {
    const auto found = description.colors.find(name);
    if (found == description.colors.end()) {
        throw std::runtime_error("Unknown colour \"" + name + "\"");
    }
    return {found->second.r, found->second.g, found->second.b};
}

Solid::Solid(const ModelDescription& description, const Shape& shape, bool isRight)
    : shape(&shape),
      joint(GetJoint(shape.jointName, isRight)),
      color(GetNamedColor(description, shape.color)),
      tipColor(shape.tipColor.empty() ? color : GetNamedColor(description, shape.tipColor)),
      thicknessAxis(glm::normalize(shape.thicknessAxis)),
      isFlexible(shape.isFlexible) {
    const Vector3 side(isRight ? -1 : 1, 1, 1);
    thicknessAxis *= side;
    if (shape.path.empty()) {
        center = shape.position * side;
        boundingRadius = glm::length(shape.size);
        const Vector3 angles = glm::radians(shape.rotation) * Vector3(1, side.x, side.x);
        glm::mat4 localToModel = glm::rotate(glm::mat4(1), angles.y, {0, 1, 0});
        localToModel = glm::rotate(localToModel, angles.x, {1, 0, 0});
        localToModel = glm::rotate(localToModel, angles.z, {0, 0, 1});
        modelToLocal = glm::transpose(glm::mat3(localToModel));
        return;
    }
    if (shape.path.size() < 2) throw std::runtime_error("A tube needs at least two points");
    const int steps = shape.path.size() > 3 ? 3 : shape.path.size() > 2 ? 4 : 1;
    path = SampleSpline(shape.path, steps);
    for (std::size_t i = 0; i < path.size(); ++i) {  // Keeps pointed ends pointed.
        const std::size_t start =
            std::min(i / static_cast<std::size_t>(steps), shape.path.size() - 2);
        const float a = shape.path[start].w, b = shape.path[start + 1].w;
        path[i].w = glm::clamp(path[i].w, std::min(a, b), std::max(a, b) * 1.1f);
    }
    for (Vector4& point : path) point.x *= side.x;
    for (const Vector4& point : path) center += Vector3(point) / static_cast<float>(path.size());
    for (const Vector4& point : path) {
        boundingRadius = std::max(boundingRadius, glm::distance(center, Vector3(point)) + point.w);
        unflattenedPath.emplace_back(Unflatten(point), point.w);
    }
}

float Solid::Distance(Vector3 point, float* axisPosition) const {
    if (path.empty()) {
        const Vector3 place = modelToLocal * (point - center), size = shape->size;
        if (axisPosition) *axisPosition = glm::clamp(place.y / size.y * 0.5f + 0.5f, 0.0f, 1.0f);
        if (shape->cornerRadius > 0) {
            const Vector3 out = glm::abs(place) - size + shape->cornerRadius;
            return glm::length(glm::max(out, 0.0f)) +
                   std::min(std::max({out.x, out.y, out.z}), 0.0f) - shape->cornerRadius;
        }
        const float ratio = glm::length(place / size);
        const float slope = glm::length(place / (size * size));
        return slope > 1e-6f ? ratio * (ratio - 1) / slope : -std::min({size.x, size.y, size.z});
    }
    const Vector3 place = shape->thicknessRatio == 1 ? point : Unflatten(point);
    float least = 1e9f;
    Vector3 nearest(0);
    for (std::size_t i = 0; i + 1 < unflattenedPath.size(); ++i) {
        const Vector3 start = unflattenedPath[i], segment = Vector3(unflattenedPath[i + 1]) - start;
        const float fraction = glm::clamp(
            glm::dot(place - start, segment) / std::max(glm::dot(segment, segment), 1e-9f), 0.0f,
            1.0f);
        const float distance = glm::distance(place, start + segment * fraction) -
                               glm::mix(unflattenedPath[i].w, unflattenedPath[i + 1].w, fraction);
        if (distance < least) {
            least = distance;
            nearest = start + segment * fraction;
            if (axisPosition) {
                *axisPosition =
                    (static_cast<float>(i) + fraction) / static_cast<float>(path.size() - 1);
            }
        }
    }
    if (shape->thicknessRatio == 1) return least;
    // Corrects the distance, because `Unflatten` increases it along `thicknessAxis`.
    const Vector3 out = glm::normalize(place - nearest + 1e-6f);
    const float across = glm::dot(out, thicknessAxis) * (1 / shape->thicknessRatio - 1);
    return least / glm::length(out + thicknessAxis * across);
}

std::vector<Vector3> Solid::ExtremePoints() const {
    std::vector<Vector3> corners;
    for (int i = 0; i < 27; ++i) {
        Vector3 way(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1);
        if (i == 13) continue;
        // The corners of a block are almost as far out as those of its bounding box.
        if (shape->cornerRadius == 0) way = glm::normalize(way);
        if (path.empty()) {
            corners.push_back(center + way * shape->size * modelToLocal);
            continue;
        }
        way -= thicknessAxis * (glm::dot(way, thicknessAxis) * (1 - shape->thicknessRatio));
        for (const Vector4& point : path) corners.push_back(Vector3(point) + way * point.w);
    }
    return corners;
}

std::vector<Solid> CreateSolids(const ModelDescription& description,
                                std::span<const Shape> shapes) {
    std::vector<Solid> solids;
    for (const Shape& shape : shapes) {
        solids.emplace_back(description, shape, false);
        const float side = shape.path.empty() ? shape.position.x : shape.path.front().x;
        if (side != 0 && !shape.isOneSided) solids.emplace_back(description, shape, true);
    }
    return solids;
}

float Distance(std::span<const Solid> solids, Vector3 point) {
    float least = 1e9f;
    for (const Solid& solid : solids) {
        const float blendRadius = std::max(solid.shape->blendRadius, 1e-6f);
        if (glm::distance(point, solid.center) - solid.boundingRadius > least + blendRadius)
            continue;
        const float distance = solid.Distance(point);
        const float fraction =
            std::max(blendRadius - std::abs(least - distance), 0.0f) / blendRadius;
        least = std::min(least, distance) - fraction * fraction * blendRadius / 4;
    }
    return least;
}

Vector3 Gradient(std::span<const Solid> solids, Vector3 point) {
    constexpr float step = 0.002f;
    Vector3 slope(0);
    for (const Vector3 way :
         {Vector3(1, -1, -1), Vector3(-1, -1, 1), Vector3(-1, 1, -1), Vector3(1, 1, 1)}) {
        slope += way * Distance(solids, point + way * step);
    }
    return slope / (4 * step);
}

Vector3 ProjectOntoSurface(std::span<const Solid> solids, Vector3 point) {
    for (int i = 0; i < 3; ++i) {
        point -= glm::normalize(Gradient(solids, point) + 1e-6f) * Distance(solids, point);
    }
    return point;
}

}  // namespace ruvo::host
