#include "battle/presentation/Framing.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/vector_relational.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

/// Converts a point from world to camera space (x right, y up, z forward).
Vector3 ToCameraSpace(const View& view, Vector3 point) {
    return glm::conjugate(view.rotation) * (point - view.eye);
}

/// True if `other` is in front of `one` and covers part of it.
bool Occludes(const View& view, const ObjectBounds& other, const ObjectBounds& one) {
    const Vector3 near = ToCameraSpace(view, other.center), far = ToCameraSpace(view, one.center);
    if (near.z <= 0 || near.z >= far.z) return false;
    // Shrinks the bounds, because bodies are round and hide little at the corners.
    constexpr float body = 0.88f;
    const Vector2 reach = (one.halfSize / far.z + other.halfSize / near.z) * body;
    return glm::all(glm::lessThan(glm::abs(Vector2(near) / near.z - Vector2(far) / far.z), reach));
}

/// Returns how far a body extends from its centre in `direction`. The body is treated as an
/// ellipsoid, with a margin for ears and tail.
float GetRadiusAlong(const ObjectBounds& one, Vector3 direction) {
    constexpr float corners = 1.1f;
    return corners *
           glm::length(direction * Vector3(one.halfSize.x, one.halfSize.y, one.halfSize.x));
}

bool IsTooClose(const View& view, const ObjectBounds& one) {
    const Vector3 at = ToCameraSpace(view, one.center);
    constexpr float face = 1.5f;
    return std::abs(at.z) < one.halfSize.x + face && std::abs(at.x) < one.halfSize.x + 1;
}

/// Returns half the width and height of the battle camera's view at a distance of 1.
Vector2 GetHalfViewSize() {
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    const Vector2 screen = camera.PixelViewport().Size();
    return Vector2(screen.x / screen.y, 1) * camera.HeightAt(1) / 2.0f;
}

/// Projects a part of the screen onto the plane at a distance of 1 from the camera.
Rect ProjectScreenRect(const Rect& screenRect) {
    const Vector2 half = GetHalfViewSize();
    return {screenRect.min * half, screenRect.max * half};
}

/// True if the object appears large, and is in front of or beside a subject at `distance`.
bool IsForeground(const View& view, const ObjectBounds& one, float distance) {
    constexpr float large = 0.12f, beside = 1.3f;
    const float away = ToCameraSpace(view, one.center).z;
    return away > 0 && away < beside * distance &&
           one.halfSize.x / away > large * GetHalfViewSize().y;
}

/// An ellipsoid, projected onto the plane at a distance of 1 from the camera.
struct ProjectedEllipse {
    Vector2 center{0}, radii{0};
    /// The ellipsoid's distance from the camera.
    float distance = 0;

    ProjectedEllipse(const View& view, const BodyShape::Part& part) {
        const Vector3 at = ToCameraSpace(view, part.center);
        distance = std::max(at.z, 0.1f);
        center = Vector2(at) / distance;
        const host::Quaternion rotation = glm::conjugate(view.rotation);
        for (const Vector3& reach : part.semiAxes) {
            const Vector2 seen(rotation * reach);
            radii += seen * seen;
        }
        radii = glm::sqrt(radii) / distance;
    }
    bool Contains(Vector2 point) const {
        const Vector2 offset = (point - center) / radii;
        return glm::dot(offset, offset) < 1;
    }
    /// Returns sample points, evenly distributed over the oval.
    std::array<Vector2, 13> Points() const {
        std::array<Vector2, 13> points;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const float angle = static_cast<float>(i) * 2.4f;
            const float out = std::sqrt((static_cast<float>(i) + 0.5f) / points.size());
            points[i] = center + radii * out * Vector2(std::cos(angle), std::sin(angle));
        }
        return points;
    }
    float Size() const { return radii.x * radii.y; }
    /// True if this oval may hide part of `other`.
    bool MayOcclude(const ProjectedEllipse& other) const {
        return distance < other.distance &&
               glm::all(glm::lessThan(glm::abs(center - other.center), radii + other.radii));
    }
};

/// Returns the fraction of a creature that is hidden by `others` or outside `part` of the screen.
/// Only considers the body parts for which `counts` returns true.
template <class Counts>
float HiddenFraction(const View& view, const BodyShape& shape, std::span<const BodyShape> others,
                     const Rect& screenRect, Counts counts) {
    std::vector<ProjectedEllipse> ovals, before;
    for (const BodyShape& other : others) {
        for (const BodyShape::Part& piece : other.parts) ovals.emplace_back(view, piece);
    }
    const Rect frame = ProjectScreenRect(screenRect);
    float all = 0, hidden = 0;
    for (const BodyShape::Part& piece : shape.parts) {
        if (!counts(piece)) continue;
        const ProjectedEllipse oval(view, piece);
        before.clear();
        std::ranges::copy_if(ovals, std::back_inserter(before),
                             [&](const ProjectedEllipse& other) { return other.MayOcclude(oval); });
        for (const Vector2 point : oval.Points()) {
            const bool isHidden = !frame.Contains(point) ||
                                  std::ranges::any_of(before, [&](const ProjectedEllipse& other) {
                                      return other.Contains(point);
                                  });
            all += oval.Size();
            hidden += isHidden ? oval.Size() : 0;
        }
    }
    return all > 0 ? hidden / all : 0;
}

/// True if a scenery object, such as a tree, hides part of a subject or dominates the foreground.
bool IsObstacle(const View& view, const ObjectBounds& object, std::span<const BodyShape> shown) {
    // Ignores the ground and the plants on it.
    constexpr float widest = 5, lowest = 0.3f;
    if (object.halfSize.x > widest || object.halfSize.y < lowest) return false;
    float nearest = 1e9f;
    for (const BodyShape& one : shown) {
        if (Occludes(view, object, one.bounds)) return true;
        nearest = std::min(nearest, ToCameraSpace(view, one.bounds.center).z);
    }
    return IsTooClose(view, object) || IsForeground(view, object, nearest);
}

/// The maximum fraction of a creature or its head that may be hidden.
constexpr float maxHiddenFraction = 0.15f;

/// True if the creature or its head would be cut off by the edges of `part`.
bool IsCutOff(const View& view, const BodyShape& shape, const Rect& screenRect) {
    return CutOffFraction(view, shape, screenRect) > maxHiddenFraction ||
           HiddenFraction(view, shape, {}, screenRect) > maxHiddenFraction;
}

/// True if `other` hides the head of a creature in `shown`.
bool HidesAnyHead(const View& view, const BodyShape& other, std::span<const BodyShape> shown) {
    constexpr Rect all{{-9, -9}, {9, 9}};
    return std::ranges::any_of(shown, [&](const BodyShape& one) {
        return HiddenFraction(view, one, {&other, 1}, all) > maxHiddenFraction;
    });
}

bool IsHeadJoint(host::Joint joint) {
    using enum host::Joint;
    return joint == Head || joint == Eyes || joint == Crest || joint == LeftEar ||
           joint == RightEar;
}

ObjectBounds GetBoundsAt(const host::Node& node, Vector3 position, host::Quaternion rotation) {
    const auto* const renderer = node.Get<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return {position, Vector2(1)};
    const host::Model& model = renderer->GetModel();
    const float size = model.Size() * node.transform.Scale().x;
    const Vector3 middle = (model.BoundsMax() + model.BoundsMin()) * size / 2.0f;
    const Vector3 half = (model.BoundsMax() - model.BoundsMin()) * size / 2.0f;
    return {position + rotation * middle, {std::max(half.x, half.z), half.y}};
}

/// Returns the body's shape, at rest or in its current pose.
BodyShape GetBodyShapeAt(const CharacterBody& body, Vector3 position, host::Quaternion rotation,
                         bool isAtRest) {
    const host::Node& node = body.GetNode();
    BodyShape bodyShape{{}, GetBoundsAt(node, position, rotation), rotation * Vector3(0, 0, 1)};
    const auto* const renderer = node.Get<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return bodyShape;
    const float scale = node.transform.Scale().x, size = renderer->GetModel().Size() * scale;
    for (const host::Model::Part& part : renderer->GetModel().Parts()) {
        const auto placeOf = [&](Vector3 point) {
            return rotation *
                   (isAtRest ? point * size : renderer->TransformPoint(part.joint, point) * scale);
        };
        const Vector3 center = (part.boundsMin + part.boundsMax) / 2.0f,
                      half = (part.boundsMax - part.boundsMin) / 2.0f;
        const Vector3 middle = placeOf(center);
        // Transforms the axes as well, because a fallen creature lies on the ground.
        const auto reachTo = [&](Vector3 offset) { return placeOf(center + offset) - middle; };
        bodyShape.parts.push_back(
            {position + middle,
             {reachTo({half.x, 0, 0}), reachTo({0, half.y, 0}), reachTo({0, 0, half.z})},
             IsHeadJoint(part.joint)});
    }
    return bodyShape;
}

const host::Transform& GetSlotTransform(const CharacterBody& body) {
    const host::Node& node = body.GetNode();
    return (node.Parent() ? *node.Parent() : node).transform;
}

}  // namespace

ObjectBounds GetBounds(const host::Node& node) {
    return GetBoundsAt(node, node.transform.WorldPosition(), node.transform.WorldRotation());
}

ObjectBounds GetBounds(const CharacterBody& body) {
    return GetBounds(body.GetNode());
}

ObjectBounds GetBounds(const CharacterBody& body, Vector3 position) {
    return GetBoundsAt(body.GetNode(), position, body.GetNode().transform.WorldRotation());
}

Vector3 GetSlotPosition(const CharacterBody& body) {
    return GetSlotTransform(body).WorldPosition();
}

BodyShape GetBodyShape(const CharacterBody& body) {
    const host::Transform& place = body.GetNode().transform;
    return GetBodyShapeAt(body, place.WorldPosition(), place.WorldRotation(), false);
}

BodyShape GetBodyShape(const CharacterBody& body, Vector3 position, Vector3 facing) {
    facing.y = 0;
    const host::Quaternion rotation =
        glm::length(facing) < 0.01f
            ? GetSlotTransform(body).WorldRotation()
            : host::FromEuler({0, glm::degrees(std::atan2(facing.x, facing.z)), 0});
    return GetBodyShapeAt(body, position, rotation, true);
}

std::vector<CharacterBody*> GetVisibleBodies() {
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    return bodies ? bodies->GetBodies() : std::vector<CharacterBody*>();
}

View FindClosestView(host::Quaternion rotation, std::span<const ObjectBounds> bounds,
                     const Rect& screenRect, float verticalAlignment) {
    const Vector2 half = GetHalfViewSize();
    // The edges of `part` at a distance of 1.
    const Vector2 low = half * screenRect.min, high = half * screenRect.max;
    // The limits of the camera's position at depth 0, in camera space.
    Vector2 least(-1e9f), most(1e9f);
    for (const ObjectBounds& one : bounds) {
        const Vector3 at = ToCameraSpace({{}, rotation}, one.center);
        // The body's extent towards the sides of the frustum, along their normals.
        const auto reachTo = [&](Vector2 edge) {
            return Vector2(GetRadiusAlong(one, rotation * Vector3(1, 0, -edge.x)),
                           GetRadiusAlong(one, rotation * Vector3(0, 1, -edge.y)));
        };
        least = glm::max(least, Vector2(at) + reachTo(high) - high * at.z);
        most = glm::min(most, Vector2(at) - reachTo(low) - low * at.z);
    }
    const Vector2 depths = (most - least) / (high - low);
    const float depth = std::min(depths.x, depths.y);
    const Vector2 place =
        glm::mix(most + low * depth, least + high * depth, Vector2(0.5f, verticalAlignment));
    return {rotation * Vector3(place, depth), rotation};
}

float HiddenFraction(const View& view, const BodyShape& shape, std::span<const BodyShape> others,
                     const Rect& screenRect) {
    return HiddenFraction(view, shape, others, screenRect,
                          [](const BodyShape::Part& piece) { return piece.isHead; });
}

float CutOffFraction(const View& view, const BodyShape& shape, const Rect& screenRect) {
    return HiddenFraction(view, shape, {}, screenRect, [](const BodyShape::Part&) { return true; });
}

bool RateLimiter::IsDue(double seconds) {
    const double now = Service<host::Clock>().Time();
    if (last && now - *last < seconds) return false;
    last = now;
    return true;
}

void UnobstructedView::HideObstacles(const std::vector<View>& views,
                                     const std::vector<const CharacterBody*>& shown,
                                     OtherFighters others) {
    const auto& cameras = CameraMotionMgr::Instance();
    const host::Node* const field = cameras.GetNode().Parent();
    if (!field || shown.empty() || !visibilityCheck.IsDue(0.05)) return;
    std::vector<BodyShape> seen;
    for (const CharacterBody* const body : shown) {
        seen.push_back(GetBodyShape(*body));
        if (!WasSubject(*body)) subjects.emplace_back(body);
    }
    // At a cut, also hides fighters close to the edge, because they would fade out soon afterwards.
    const float air = isActive ? 0 : 0.06f;
    const Rect clear{cameras.clear.min + air, cameras.clear.max - air};
    const auto isInTheWay = [&](const View& view, const host::Node& node) {
        const auto* const body = node.Get<CharacterBody>();
        if (!body) return IsObstacle(view, GetBounds(node), seen);
        if (IsTooClose(view, GetBounds(node))) return true;
        // Fighters that were subjects before may be cut off by the edge.
        if (WasSubject(*body)) return false;
        const BodyShape bodyShape = GetBodyShape(*body);
        return others == OtherFighters::Hidden || IsCutOff(view, bodyShape, clear) ||
               HidesAnyHead(view, bodyShape, seen);
    };
    // The offset from the camera's own animation, which moves the camera closer.
    const Vector3 moved = cameras.MainCam().GetNode().transform.Position();
    constexpr float seconds = 0.15f;
    for (auto* const model : field->GetAllInChildren<host::ModelRenderer>()) {
        const auto* const body = model->GetNode().Get<CharacterBody>();
        const bool isShown = std::ranges::find(shown, body) != shown.end();
        if (!model->IsEnabled() || isShown || IsHidden(*model)) continue;
        const bool leaves = std::ranges::any_of(views, [&](const View& view) {
            return isInTheWay({view.eye + view.rotation * moved, view.rotation}, model->GetNode());
        });
        if (leaves) Hide(*model, isActive ? seconds : 0);
    }
    isActive = true;
}

bool UnobstructedView::WasSubject(const CharacterBody& body) const {
    return std::ranges::any_of(subjects, [&](const auto& one) { return one.Get() == &body; });
}

bool UnobstructedView::IsHidden(const host::ModelRenderer& model) const {
    return std::ranges::any_of(hiddenModels,
                               [&](const HiddenModel& one) { return one.model.Get() == &model; });
}

void UnobstructedView::Hide(host::ModelRenderer& model, float seconds) {
    for (host::Renderable* const part : model.GetNode().GetAllInChildren<host::Renderable>()) {
        if (part == &model || !part->IsEnabled()) continue;
        part->SetEnabled(false);
        hiddenParts.push_back(part);
    }
    if (seconds == 0) model.opacity = 0;
    hiddenModels.push_back(
        {&model, host::Play(host::Change(
                     model, [&model] { return model.opacity; },
                     [&model](float now) { model.opacity = now; }, 0.0f, seconds))});
}

void UnobstructedView::ShowAll() {
    isActive = false;
    subjects.clear();
    visibilityCheck.Reset();
    for (HiddenModel& one : hiddenModels) {
        one.fadeTween.Stop();
        if (one.model) one.model->opacity = 1;
    }
    hiddenModels.clear();
    for (const auto& part : std::exchange(hiddenParts, {})) {
        if (part) part->SetEnabled(true);
    }
}

}  // namespace ruvo
