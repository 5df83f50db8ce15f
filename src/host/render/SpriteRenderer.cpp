#include "host/render/SpriteRenderer.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Services.h"

namespace ruvo::host {

namespace {

/// Calculates the depth bias for a billboard. Without it, the ground would cut off the lower part
/// of explosions and glows.
float CalculateDepthBias(Vector3 right, Vector3 up, float glow, float distance) {
    constexpr float minBias = 0.9f, minGlow = 0.4f;
    const float half = glm::length(up);
    if (glow < minGlow || half == 0 || distance <= 0) return minBias;
    // The angles at which the camera looks down at the image's centre and lower edge.
    const Vector3 normal = glm::normalize(glm::cross(right, up));
    const float down = std::asin(std::min(std::abs(normal.y), 1.0f));
    const float edge = down + std::atan(half / distance);
    return std::clamp(half * std::cos(down) / std::sin(edge), minBias,
                      std::max(0.7f * distance, minBias));
}

}  // namespace

WorldDrawList::Quad MakeQuad(const Atlas::Region& region, Vector3 center, Vector3 right, Vector3 up,
                             Color color, float glow, float distance) {
    const uint32_t packed =
        Color{color.r * color.a, color.g * color.a, color.b * color.a, color.a * (1 - glow)}.Pack();
    const float depthBias = CalculateDepthBias(right, up, glow, distance);
    const auto corner = [&](float x, float y) {
        return WorldDrawList::Corner{center + right * x + up * y,
                                     region.uv.PointAt({(x + 1) / 2, (y + 1) / 2}), packed,
                                     depthBias};
    };
    return {region.texture, {corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)}, distance};
}

void SpriteRenderer::Show(const Camera& camera, WorldDrawList& list) const {
    if (!sprite || material.color.a <= 0) return;
    const Matrix place = GetNode().transform.WorldMatrix();
    Vector3 right(place[0]), up(place[1]);
    if (isBillboard) {
        const Quaternion rotation = camera.GetNode().transform.WorldRotation();
        right = rotation * Vector3(glm::length(right), 0, 0);
        up = rotation * Vector3(0, glm::length(up), 0);
    }
    const Vector3 center(place[3]);
    constexpr Vector2 resolution(256);
    list.hasDynamicTexture |= sprite->GetTexture() != nullptr;
    WorldDrawList::Quad& quad = list.quads.emplace_back(
        MakeQuad(Service<Atlas>().Get(*sprite, resolution), center, right * (size.x / 2),
                 up * (size.y / 2), material.color, glow, camera.GetDepth(center)));
    const bool liesFlat = !isBillboard && std::abs(glm::normalize(glm::cross(right, up)).y) > 0.99f;
    if (!liesFlat) return;
    // The depth bias is small enough for objects on the sprite to hide it.
    constexpr float groundBias = 0.05f;
    for (WorldDrawList::Corner& corner : quad.corners) corner.depthBias = groundBias;
}

}  // namespace ruvo::host
