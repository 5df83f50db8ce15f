#include "host/render/SpriteRenderer.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Services.h"

namespace ruvo::host {

namespace {

/// How far a picture that is turned to the camera is drawn before its place, so that what bursts
/// out of someone is not cut off by the ground below, nor the light around them.
float Before(Vector3 across, Vector3 up, float glow, float distance) {
    constexpr float least = 0.9f, light = 0.4f;
    const float half = glm::length(up);
    if (glow < light || half == 0 || distance <= 0) return least;
    // How steeply one looks at its middle, and at its lower edge.
    const Vector3 normal = glm::normalize(glm::cross(across, up));
    const float down = std::asin(std::min(std::abs(normal.y), 1.0f));
    const float edge = down + std::atan(half / distance);
    return std::clamp(half * std::cos(down) / std::sin(edge), least,
                      std::max(0.7f * distance, least));
}

}  // namespace

WorldList::Picture MakePicture(const Atlas::Region& region, Vector3 middle, Vector3 across,
                               Vector3 up, Color color, float glow, float distance) {
    const uint32_t packed =
        Color{color.r * color.a, color.g * color.a, color.b * color.a, color.a * (1 - glow)}
            .Packed();
    const float before = Before(across, up, glow, distance);
    const auto corner = [&](float x, float y) {
        return WorldList::Corner{middle + across * x + up * y,
                                 region.uv.At({(x + 1) / 2, (y + 1) / 2}), packed, before};
    };
    return {region.texture, {corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)}, distance};
}

void SpriteRenderer::Show(const Camera& camera, WorldList& list) const {
    if (!sprite || material.color.a <= 0) return;
    const Matrix place = GetNode().transform.WorldMatrix();
    Vector3 across(place[0]), up(place[1]);
    if (facesCamera) {
        const Quaternion turn = camera.GetNode().transform.WorldRotation();
        across = turn * Vector3(glm::length(across), 0, 0);
        up = turn * Vector3(0, glm::length(up), 0);
    }
    const Vector3 middle(place[3]);
    constexpr Vector2 pixels(256);
    list.changesUnseen |= sprite->GetTexture() != nullptr;
    WorldList::Picture& picture = list.pictures.emplace_back(
        MakePicture(Service<Atlas>().Get(*sprite, pixels), middle, across * (size.x / 2),
                    up * (size.y / 2), material.color, glow, camera.DistanceTo(middle)));
    const bool liesFlat =
        !facesCamera && std::abs(glm::normalize(glm::cross(across, up)).y) > 0.99f;
    if (!liesFlat) return;
    // Whoever stands on it hides it.
    constexpr float aboveGround = 0.05f;
    for (WorldList::Corner& corner : picture.corners) corner.before = aboveGround;
}

}  // namespace ruvo::host
