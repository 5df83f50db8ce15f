#include "host/render/SpriteRenderer.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Services.h"

namespace ruvo::host {

namespace {

/// Returns the depth offset for a billboard. Without it, the ground would cut off the lower part of
/// explosions and glows.
float CalculateDepthOffset(Vector3 across, Vector3 up, float glow, float distance) {
    constexpr float least = 0.9f, light = 0.4f;
    const float half = glm::length(up);
    if (glow < light || half == 0 || distance <= 0) return least;
    // The angles at which the camera looks down at the image's centre and lower edge.
    const Vector3 normal = glm::normalize(glm::cross(across, up));
    const float down = std::asin(std::min(std::abs(normal.y), 1.0f));
    const float edge = down + std::atan(half / distance);
    return std::clamp(half * std::cos(down) / std::sin(edge), least,
                      std::max(0.7f * distance, least));
}

}  // namespace

WorldDrawList::Quad MakeQuad(const Atlas::Region& region, Vector3 middle, Vector3 across,
                             Vector3 up, Color color, float glow, float distance) {
    const uint32_t packed =
        Color{color.r * color.a, color.g * color.a, color.b * color.a, color.a * (1 - glow)}
            .Packed();
    const float before = CalculateDepthOffset(across, up, glow, distance);
    const auto corner = [&](float x, float y) {
        return WorldDrawList::Corner{middle + across * x + up * y,
                                     region.uv.At({(x + 1) / 2, (y + 1) / 2}), packed, before};
    };
    return {region.texture, {corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)}, distance};
}

void SpriteRenderer::Show(const Camera& camera, WorldDrawList& list) const {
    if (!sprite || material.color.a <= 0) return;
    const Matrix place = GetNode().transform.WorldMatrix();
    Vector3 across(place[0]), up(place[1]);
    if (facesCamera) {
        const Quaternion rotation = camera.GetNode().transform.WorldRotation();
        across = rotation * Vector3(glm::length(across), 0, 0);
        up = rotation * Vector3(0, glm::length(up), 0);
    }
    const Vector3 middle(place[3]);
    constexpr Vector2 pixels(256);
    list.hasDynamicTexture |= sprite->GetTexture() != nullptr;
    WorldDrawList::Quad& quad = list.quads.emplace_back(
        MakeQuad(Service<Atlas>().Get(*sprite, pixels), middle, across * (size.x / 2),
                 up * (size.y / 2), material.color, glow, camera.DistanceTo(middle)));
    const bool liesFlat =
        !facesCamera && std::abs(glm::normalize(glm::cross(across, up)).y) > 0.99f;
    if (!liesFlat) return;
    // The offset is small enough for objects on the sprite to hide it.
    constexpr float aboveGround = 0.05f;
    for (WorldDrawList::Corner& corner : quad.corners) corner.depthOffset = aboveGround;
}

}  // namespace ruvo::host
