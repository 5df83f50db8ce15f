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

Vector3 GetNamedColor(const Sculpture& sculpture, const std::string& name) {
    const auto found = sculpture.colors.find(name);
    if (found == sculpture.colors.end()) {
        throw std::runtime_error("Unknown colour \"" + name + "\"");
    }
    return {found->second.r, found->second.g, found->second.b};
}

Solid::Solid(const Sculpture& sculpture, const Shape& shape, bool isRight)
    : shape(&shape),
      joint(GetJoint(shape.joint, isRight)),
      color(GetNamedColor(sculpture, shape.color)),
      tip(shape.tip.empty() ? color : GetNamedColor(sculpture, shape.tip)),
      facing(glm::normalize(shape.facing)),
      bends(shape.bends) {
    const Vector3 side(isRight ? -1 : 1, 1, 1);
    facing *= side;
    if (shape.path.empty()) {
        center = shape.at * side;
        boundingRadius = glm::length(shape.size);
        const Vector3 angles = glm::radians(shape.turn) * Vector3(1, side.x, side.x);
        glm::mat4 turned = glm::rotate(glm::mat4(1), angles.y, {0, 1, 0});
        turned = glm::rotate(turned, angles.x, {1, 0, 0});
        turned = glm::rotate(turned, angles.z, {0, 0, 1});
        toShape = glm::transpose(glm::mat3(turned));
        return;
    }
    if (shape.path.size() < 2) throw std::runtime_error("A tube needs at least two points");
    const int steps = shape.path.size() > 3 ? 3 : shape.path.size() > 2 ? 4 : 1;
    path = CurveThrough(shape.path, steps);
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
        flattened.emplace_back(Flatten(point), point.w);
    }
}

float Solid::Distance(Vector3 point, float* along) const {
    if (path.empty()) {
        const Vector3 place = toShape * (point - center), size = shape->size;
        if (along) *along = glm::clamp(place.y / size.y * 0.5f + 0.5f, 0.0f, 1.0f);
        if (shape->corner > 0) {
            const Vector3 out = glm::abs(place) - size + shape->corner;
            return glm::length(glm::max(out, 0.0f)) +
                   std::min(std::max({out.x, out.y, out.z}), 0.0f) - shape->corner;
        }
        const float ratio = glm::length(place / size);
        const float slope = glm::length(place / (size * size));
        return slope > 1e-6f ? ratio * (ratio - 1) / slope : -std::min({size.x, size.y, size.z});
    }
    const Vector3 place = shape->flat == 1 ? point : Flatten(point);
    float least = 1e9f;
    Vector3 nearest(0);
    for (std::size_t i = 0; i + 1 < flattened.size(); ++i) {
        const Vector3 start = flattened[i], segment = Vector3(flattened[i + 1]) - start;
        const float fraction = glm::clamp(
            glm::dot(place - start, segment) / std::max(glm::dot(segment, segment), 1e-9f), 0.0f,
            1.0f);
        const float distance = glm::distance(place, start + segment * fraction) -
                               glm::mix(flattened[i].w, flattened[i + 1].w, fraction);
        if (distance < least) {
            least = distance;
            nearest = start + segment * fraction;
            if (along) {
                *along = (static_cast<float>(i) + fraction) / static_cast<float>(path.size() - 1);
            }
        }
    }
    if (shape->flat == 1) return least;
    // Corrects the distance, because flattening increases it along `facing`.
    const Vector3 out = glm::normalize(place - nearest + 1e-6f);
    const float across = glm::dot(out, facing) * (1 / shape->flat - 1);
    return least / glm::length(out + facing * across);
}

std::vector<Vector3> Solid::ExtremePoints() const {
    std::vector<Vector3> corners;
    for (int i = 0; i < 27; ++i) {
        Vector3 way(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1);
        if (i == 13) continue;
        // The corners of a block are almost as far out as those of its bounding box.
        if (shape->corner == 0) way = glm::normalize(way);
        if (path.empty()) {
            corners.push_back(center + way * shape->size * toShape);
            continue;
        }
        way -= facing * (glm::dot(way, facing) * (1 - shape->flat));
        for (const Vector4& point : path) corners.push_back(Vector3(point) + way * point.w);
    }
    return corners;
}

std::vector<Solid> CreateSolids(const Sculpture& sculpture, std::span<const Shape> shapes) {
    std::vector<Solid> solids;
    for (const Shape& shape : shapes) {
        solids.emplace_back(sculpture, shape, false);
        const float side = shape.path.empty() ? shape.at.x : shape.path.front().x;
        if (side != 0 && !shape.isAlone) solids.emplace_back(sculpture, shape, true);
    }
    return solids;
}

float Distance(std::span<const Solid> solids, Vector3 point) {
    float least = 1e9f;
    for (const Solid& solid : solids) {
        const float blend = solid.shape->blend;
        if (glm::distance(point, solid.center) - solid.boundingRadius > least + blend) continue;
        const float distance = solid.Distance(point);
        const float fraction = std::max(blend - std::abs(least - distance), 0.0f) / blend;
        least = std::min(least, distance) - fraction * fraction * blend / 4;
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
