#include "battle/presentation/Framing.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/vector_relational.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

namespace {

/// How far it would be to all sides of what a camera sees.
Vector3 SeenFrom(Vector3 eye, host::Quaternion turn, const Extent& one) {
    return glm::inverse(turn) * (one.center - eye);
}

/// The share of one that another covers.
float Covered(Vector3 eye, host::Quaternion turn, const Extent& other, const Extent& one) {
    const Vector3 near = SeenFrom(eye, turn, other), far = SeenFrom(eye, turn, one);
    if (near.z <= 0 || near.z >= far.z) return 0;
    // Bodies are round: what only meets at the corners hides little.
    constexpr float body = 0.88f;
    const Vector2 half = one.half / far.z * body, cover = other.half / near.z * body;
    const Vector2 apart = glm::abs(Vector2(near) / near.z - Vector2(far) / far.z);
    const Vector2 common =
        glm::clamp(half + cover - apart, Vector2(0), 2.0f * glm::min(half, cover));
    return common.x * common.y / (4 * half.x * half.y);
}

bool IsInFace(Vector3 eye, host::Quaternion turn, const Extent& one) {
    const Vector3 at = SeenFrom(eye, turn, one);
    constexpr float face = 1.5f;
    return std::abs(at.z) < one.half.x + face && std::abs(at.x) < one.half.x + 1;
}

/// Half of what the battle's camera sees at a distance of 1.
Vector2 HalfPicture() {
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    const Vector2 screen = camera.ScreenPart().Size();
    return Vector2(screen.x / screen.y, 1) * camera.HeightAt(1) / 2.0f;
}

/// Whether an edge of what is seen goes through somebody who is nearer than that.
bool IsCutOff(Vector3 eye, host::Quaternion turn, const Extent& one, float distance) {
    const Vector3 at = SeenFrom(eye, turn, one);
    if (at.z <= 0 || at.z >= distance) return false;
    const Vector2 middle = glm::abs(Vector2(at)) / at.z, half = one.half / at.z;
    // The bars of both teams stand above and below.
    const Vector2 edge = HalfPicture() * Vector2(1, 0.8f);
    return glm::all(glm::lessThan(middle - half, edge)) &&
           glm::any(glm::greaterThan(middle + half, edge));
}

}  // namespace

Extent ExtentOf(const host::Node& node) {
    const host::Transform& place = node.transform;
    const auto* const shape = node.Get<host::ModelRenderer>();
    if (!shape || !shape->HasModel()) return {place.WorldPosition(), Vector2(1)};
    const host::Model& model = shape->GetModel();
    const float size = model.Size() * place.Scale().x;
    const Vector3 middle = (model.High() + model.Low()) * size / 2.0f;
    const Vector3 half = (model.High() - model.Low()) * size / 2.0f;
    return {place.WorldPosition() + place.WorldRotation() * middle,
            {std::max(half.x, half.z), half.y}};
}

Extent ExtentOf(const CharacterBody& body) {
    return ExtentOf(body.GetNode());
}

Extent ExtentOf(const CharacterBody& body, Vector3 place) {
    Extent extent = ExtentOf(body);
    extent.center += place - body.GetNode().transform.WorldPosition();
    return extent;
}

Extent HomeOf(const CharacterBody& body) {
    const host::Node& node = body.GetNode();
    return ExtentOf(body, (node.Parent() ? *node.Parent() : node).transform.WorldPosition());
}

std::vector<CharacterBody*> BodiesOnField() {
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    return bodies ? bodies->GetBodies() : std::vector<CharacterBody*>();
}

Vector3 NearestView(host::Quaternion turn, const std::vector<Extent>& seen, const Room& room) {
    const Vector2 half = HalfPicture();
    // What may be used of the picture, at a distance of 1.
    const Vector2 low = half * room.part.min, high = half * room.part.max;
    // How far the camera may go to each side, along its own axes, if it stood at depth 0.
    Vector2 least(-1e9f), most(1e9f);
    for (const Extent& one : seen) {
        const Vector3 at = SeenFrom(Vector3(0), turn, one);
        least = glm::max(least, Vector2(at) + one.half - high * at.z);
        most = glm::min(most, Vector2(at) - one.half - low * at.z);
    }
    const Vector2 depths = (most - least) / (high - low);
    const float depth = std::min(depths.x, depths.y);
    const Vector2 place =
        glm::mix(most + low * depth, least + high * depth, Vector2(0.5f, room.rise));
    return turn * Vector3(place, depth);
}

float HiddenFrom(Vector3 eye, host::Quaternion turn, const std::vector<Extent>& seen,
                 const std::vector<Extent>& others) {
    float hidden = 0;
    for (const Extent& one : seen) {
        float most = 0;
        for (const Extent& other : others) most = std::max(most, Covered(eye, turn, other, one));
        hidden += most;
    }
    return hidden;
}

void FreeView::Keep(const host::Transform& eye, const std::vector<const CharacterBody*>& shown,
                    Others others) {
    const host::Node* const field = CameraMotionMgr::Instance().GetNode().Parent();
    if (!field || shown.empty()) return;
    std::vector<Extent> seen;
    for (const CharacterBody* const body : shown) seen.push_back(ExtentOf(*body));
    const Vector3 place = eye.WorldPosition();
    const host::Quaternion turn = eye.WorldRotation();
    for (const auto* const model : field->GetAllBelow<host::ModelRenderer>()) {
        const host::Node& node = model->GetNode();
        const auto* const body = node.Get<CharacterBody>();
        if (!model->IsEnabled() || (body && std::ranges::find(shown, body) != shown.end()))
            continue;
        const Extent extent = ExtentOf(node);
        // Neither the ground nor what grows out of it.
        constexpr float widest = 5, lowest = 0.3f;
        if (extent.half.x > widest || extent.half.y < lowest) continue;
        const bool mayHide = body && others == Others::Stay;
        const bool isBefore = IsInFace(place, turn, extent) ||
                              (!mayHide && std::ranges::any_of(seen, [&](const Extent& one) {
                                  return Covered(place, turn, extent, one) > 0;
                              }));
        if (isBefore) LeaveOut(node);
    }
}

void FreeView::Trim(const host::Transform& eye, const std::vector<const CharacterBody*>& shown,
                    const std::vector<host::Ref<CharacterBody>>& others) {
    const Vector3 place = eye.WorldPosition();
    const host::Quaternion turn = eye.WorldRotation();
    float farthest = 0;
    for (const CharacterBody* const body : shown) {
        farthest = std::max(farthest, SeenFrom(place, turn, ExtentOf(*body)).z);
    }
    // Who stands beside them is not in the background either.
    farthest += 1;
    for (const auto& other : others) {
        if (other && IsCutOff(place, turn, ExtentOf(*other), farthest)) LeaveOut(other->GetNode());
    }
}

void FreeView::LeaveOut(const host::Node& node) {
    for (host::Visible* const part : node.GetAllBelow<host::Visible>()) {
        if (!part->IsEnabled()) continue;
        part->SetEnabled(false);
        leftOut.push_back(part);
    }
}

void FreeView::End() {
    for (const auto& part : std::exchange(leftOut, {})) {
        if (part) part->SetEnabled(true);
    }
}

}  // namespace ruvo
