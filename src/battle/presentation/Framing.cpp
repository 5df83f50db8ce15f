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
    return glm::conjugate(view.rotation) * (point - view.position);
}

/// True if `other` is in front of `subject` and covers part of it.
bool Occludes(const View& view, const ObjectBounds& other, const ObjectBounds& subject) {
    const Vector3 otherCenter = ToCameraSpace(view, other.center),
                  subjectCenter = ToCameraSpace(view, subject.center);
    if (otherCenter.z <= 0 || otherCenter.z >= subjectCenter.z) return false;
    // Shrinks the bounds, because bodies are round and hide little at the corners.
    constexpr float cornerFactor = 0.88f;
    const Vector2 overlapSize =
        (subject.halfSize / subjectCenter.z + other.halfSize / otherCenter.z) * cornerFactor;
    return glm::all(glm::lessThan(
        glm::abs(Vector2(otherCenter) / otherCenter.z - Vector2(subjectCenter) / subjectCenter.z),
        overlapSize));
}

/// Returns how far a body extends from its centre in `direction`, multiplied by the length of
/// `direction`. The body is treated as an ellipsoid, with a margin for ears and tail.
float GetRadiusAlong(const ObjectBounds& bounds, Vector3 direction) {
    constexpr float marginFactor = 1.1f;
    return marginFactor * glm::length(direction * Vector3(bounds.halfSize.x, bounds.halfSize.y,
                                                          bounds.halfSize.x));
}

bool IsTooClose(const View& view, const ObjectBounds& bounds) {
    const Vector3 position = ToCameraSpace(view, bounds.center);
    constexpr float minDistance = 1.5f;
    return std::abs(position.z) < bounds.halfSize.x + minDistance &&
           std::abs(position.x) < bounds.halfSize.x + 1;
}

/// Returns half the width and height of the battle camera's view at a distance of 1.
Vector2 GetHalfViewSize() {
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    const Vector2 screen = camera.PixelViewport().Size();
    return Vector2(screen.x / screen.y, 1) * camera.VisibleHeightAt(1) / 2.0f;
}

/// Projects a part of the screen onto the plane at a distance of 1 from the camera.
Rect ProjectScreenRect(const Rect& screenRect) {
    const Vector2 halfViewSize = GetHalfViewSize();
    return {screenRect.min * halfViewSize, screenRect.max * halfViewSize};
}

/// True if the object appears large, and is in front of or beside a subject at `distance`.
bool IsForeground(const View& view, const ObjectBounds& bounds, float distance) {
    constexpr float minApparentSize = 0.12f, maxDistanceRatio = 1.3f;
    const float depth = ToCameraSpace(view, bounds.center).z;
    return depth > 0 && depth < maxDistanceRatio * distance &&
           bounds.halfSize.x / depth > minApparentSize * GetHalfViewSize().y;
}

/// An ellipsoid, projected onto the plane at a distance of 1 from the camera.
struct ProjectedEllipse {
    Vector2 center{0}, radii{0};
    /// The ellipsoid's distance from the camera.
    float distance = 0;

    ProjectedEllipse(const View& view, const BodyShape::Ellipsoid& part) {
        const Vector3 position = ToCameraSpace(view, part.center);
        distance = std::max(position.z, 0.1f);
        center = Vector2(position) / distance;
        const host::Quaternion rotation = glm::conjugate(view.rotation);
        for (const Vector3& semiAxis : part.semiAxes) {
            const Vector2 projectedAxis(rotation * semiAxis);
            radii += projectedAxis * projectedAxis;
        }
        radii = glm::sqrt(radii) / distance;
    }
    bool Contains(Vector2 point) const {
        const Vector2 offset = (point - center) / radii;
        return glm::dot(offset, offset) < 1;
    }
    /// Returns sample points, evenly distributed over the ellipse.
    std::array<Vector2, 13> GetSamplePoints() const {
        std::array<Vector2, 13> points;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const float angle = static_cast<float>(i) * 2.4f;
            const float radius = std::sqrt((static_cast<float>(i) + 0.5f) / points.size());
            points[i] = center + radii * radius * Vector2(std::cos(angle), std::sin(angle));
        }
        return points;
    }
    float GetRelativeArea() const { return radii.x * radii.y; }
    /// True if this ellipse may hide part of `other`.
    bool MayOcclude(const ProjectedEllipse& other) const {
        return distance < other.distance &&
               glm::all(glm::lessThan(glm::abs(center - other.center), radii + other.radii));
    }
};

/// Returns the fraction of a creature that is hidden by `others` or outside `screenRect`. Only
/// includes the body parts for which `shouldInclude` returns true.
template <class Predicate>
float GetHiddenFraction(const View& view, const BodyShape& shape, std::span<const BodyShape> others,
                        const Rect& screenRect, Predicate shouldInclude) {
    std::vector<ProjectedEllipse> ellipses, occluders;
    for (const BodyShape& other : others) {
        for (const BodyShape::Ellipsoid& part : other.ellipsoids) ellipses.emplace_back(view, part);
    }
    const Rect visibleArea = ProjectScreenRect(screenRect);
    float totalArea = 0, hiddenArea = 0;
    for (const BodyShape::Ellipsoid& part : shape.ellipsoids) {
        if (!shouldInclude(part)) continue;
        const ProjectedEllipse ellipse(view, part);
        occluders.clear();
        std::ranges::copy_if(
            ellipses, std::back_inserter(occluders),
            [&](const ProjectedEllipse& other) { return other.MayOcclude(ellipse); });
        for (const Vector2 point : ellipse.GetSamplePoints()) {
            const bool isHidden =
                !visibleArea.Contains(point) ||
                std::ranges::any_of(occluders, [&](const ProjectedEllipse& other) {
                    return other.Contains(point);
                });
            totalArea += ellipse.GetRelativeArea();
            hiddenArea += isHidden ? ellipse.GetRelativeArea() : 0;
        }
    }
    return totalArea > 0 ? hiddenArea / totalArea : 0;
}

/// True if a scenery object, such as a tree, hides part of a subject or dominates the foreground.
bool IsObstacle(const View& view, const ObjectBounds& object, std::span<const BodyShape> subjects) {
    // Ignores the ground and the plants on it.
    constexpr float maxHalfWidth = 5, minHalfHeight = 0.3f;
    if (object.halfSize.x > maxHalfWidth || object.halfSize.y < minHalfHeight) return false;
    float nearestDepth = 1e9f;
    for (const BodyShape& subject : subjects) {
        if (Occludes(view, object, subject.bounds)) return true;
        nearestDepth = std::min(nearestDepth, ToCameraSpace(view, subject.bounds.center).z);
    }
    return IsTooClose(view, object) || IsForeground(view, object, nearestDepth);
}

/// The maximum fraction of a creature or its head that may be hidden.
constexpr float maxHiddenFraction = 0.15f;

/// True if the creature or its head would be cut off by the edges of `screenRect`.
bool IsCutOff(const View& view, const BodyShape& shape, const Rect& screenRect) {
    return GetCutOffFraction(view, shape, screenRect) > maxHiddenFraction ||
           GetHiddenHeadFraction(view, shape, {}, screenRect) > maxHiddenFraction;
}

/// True if `other` hides the head of a creature in `subjects`.
bool HidesAnyHead(const View& view, const BodyShape& other, std::span<const BodyShape> subjects) {
    constexpr Rect unlimitedRect{{-9, -9}, {9, 9}};
    return std::ranges::any_of(subjects, [&](const BodyShape& subject) {
        return GetHiddenHeadFraction(view, subject, {&other, 1}, unlimitedRect) > maxHiddenFraction;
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
    const float size = model.Scale() * node.transform.Scale().x;
    const Vector3 center = (model.BoundsMax() + model.BoundsMin()) * size / 2.0f;
    const Vector3 halfSize = (model.BoundsMax() - model.BoundsMin()) * size / 2.0f;
    return {position + rotation * center, {std::max(halfSize.x, halfSize.z), halfSize.y}};
}

/// Returns the body's shape, at rest or in its current pose.
BodyShape GetBodyShapeAt(const CharacterBody& body, Vector3 position, host::Quaternion rotation,
                         bool isAtRest) {
    const host::Node& node = body.GetNode();
    BodyShape bodyShape{{}, GetBoundsAt(node, position, rotation), rotation * Vector3(0, 0, 1)};
    const auto* const renderer = node.Get<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return bodyShape;
    const float scale = node.transform.Scale().x, size = renderer->GetModel().Scale() * scale;
    for (const host::Model::Part& part : renderer->GetModel().Parts()) {
        const auto transformPoint = [&](Vector3 point) {
            return rotation *
                   (isAtRest ? point * size : renderer->TransformPoint(part.joint, point) * scale);
        };
        const Vector3 center = (part.boundsMin + part.boundsMax) / 2.0f,
                      halfSize = (part.boundsMax - part.boundsMin) / 2.0f;
        const Vector3 transformedCenter = transformPoint(center);
        // Transforms the axes as well, because a fallen creature lies on the ground.
        const auto transformOffset = [&](Vector3 offset) {
            return transformPoint(center + offset) - transformedCenter;
        };
        bodyShape.ellipsoids.push_back(
            {position + transformedCenter,
             {transformOffset({halfSize.x, 0, 0}), transformOffset({0, halfSize.y, 0}),
              transformOffset({0, 0, halfSize.z})},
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
    const host::Transform& transform = body.GetNode().transform;
    return GetBodyShapeAt(body, transform.WorldPosition(), transform.WorldRotation(), false);
}

BodyShape GetBodyShape(const CharacterBody& body, Vector3 position, Vector3 facing) {
    facing.y = 0;
    const host::Quaternion rotation =
        glm::length(facing) < 0.01f
            ? GetSlotTransform(body).WorldRotation()
            : host::FromEuler({0, glm::degrees(std::atan2(facing.x, facing.z)), 0});
    return GetBodyShapeAt(body, position, rotation, true);
}

std::vector<CharacterBody*> GetBodies() {
    const IBodyRegistry* const registry = CameraMotionMgr::Instance().BodyRegistry();
    return registry ? registry->GetBodies() : std::vector<CharacterBody*>();
}

View FindClosestView(host::Quaternion rotation, std::span<const ObjectBounds> bounds,
                     const Rect& screenRect, float verticalAlignment) {
    const Vector2 halfViewSize = GetHalfViewSize();
    // The edges of `screenRect`, projected to a distance of 1.
    const Vector2 lowEdges = halfViewSize * screenRect.min,
                  highEdges = halfViewSize * screenRect.max;
    // The limits of the camera's position at depth 0, in camera space.
    Vector2 minPosition(-1e9f), maxPosition(1e9f);
    for (const ObjectBounds& subject : bounds) {
        const Vector3 center = ToCameraSpace({{}, rotation}, subject.center);
        // The body's extent towards the sides of the frustum, along their normals.
        const auto getExtent = [&](Vector2 edge) {
            return Vector2(GetRadiusAlong(subject, rotation * Vector3(1, 0, -edge.x)),
                           GetRadiusAlong(subject, rotation * Vector3(0, 1, -edge.y)));
        };
        minPosition =
            glm::max(minPosition, Vector2(center) + getExtent(highEdges) - highEdges * center.z);
        maxPosition =
            glm::min(maxPosition, Vector2(center) - getExtent(lowEdges) - lowEdges * center.z);
    }
    const Vector2 depths = (maxPosition - minPosition) / (highEdges - lowEdges);
    const float depth = std::min(depths.x, depths.y);
    const Vector2 position =
        glm::mix(maxPosition + lowEdges * depth, minPosition + highEdges * depth,
                 Vector2(0.5f, verticalAlignment));
    return {rotation * Vector3(position, depth), rotation};
}

float GetHiddenHeadFraction(const View& view, const BodyShape& shape,
                            std::span<const BodyShape> others, const Rect& screenRect) {
    return GetHiddenFraction(view, shape, others, screenRect,
                             [](const BodyShape::Ellipsoid& part) { return part.isHead; });
}

float GetCutOffFraction(const View& view, const BodyShape& shape, const Rect& screenRect) {
    return GetHiddenFraction(view, shape, {}, screenRect,
                             [](const BodyShape::Ellipsoid&) { return true; });
}

bool RateLimiter::TryAcquire(double seconds) {
    const double currentTime = Service<host::Clock>().Time();
    if (last && currentTime - *last < seconds) return false;
    last = currentTime;
    return true;
}

void UnobstructedView::HideObstacles(const std::vector<View>& views,
                                     const std::vector<const CharacterBody*>& currentSubjects,
                                     OtherFighterVisibility otherFighters) {
    const auto& cameraMgr = CameraMotionMgr::Instance();
    const host::Node* const battlefield = cameraMgr.GetNode().Parent();
    if (!battlefield || currentSubjects.empty() || !updateLimiter.TryAcquire(0.05)) return;
    std::vector<BodyShape> subjectShapes;
    for (const CharacterBody* const body : currentSubjects) {
        subjectShapes.push_back(GetBodyShape(*body));
        if (!WasSubject(*body)) pastSubjects.emplace_back(body);
    }
    // At a cut, also hides fighters close to the edge, because they would fade out soon afterwards.
    const float margin = isActive ? 0 : 0.06f;
    const Rect clear{cameraMgr.clear.min + margin, cameraMgr.clear.max - margin};
    const auto isObstructing = [&](const View& view, const host::Node& node) {
        const auto* const body = node.Get<CharacterBody>();
        if (!body) return IsObstacle(view, GetBounds(node), subjectShapes);
        if (IsTooClose(view, GetBounds(node))) return true;
        // Fighters that were subjects before may be cut off by the edge.
        if (WasSubject(*body)) return false;
        const BodyShape bodyShape = GetBodyShape(*body);
        return otherFighters == OtherFighterVisibility::Hidden ||
               IsCutOff(view, bodyShape, clear) || HidesAnyHead(view, bodyShape, subjectShapes);
    };
    // The offset of the camera's own animation, which moves the camera closer.
    const Vector3 animationOffset = cameraMgr.MainCam().GetNode().transform.Position();
    constexpr float seconds = 0.15f;
    for (auto* const model : battlefield->GetAllInChildren<host::ModelRenderer>()) {
        const auto* const body = model->GetNode().Get<CharacterBody>();
        const bool isSubject = std::ranges::find(currentSubjects, body) != currentSubjects.end();
        if (!model->IsEnabled() || isSubject || IsHidden(*model)) continue;
        const bool shouldHide = std::ranges::any_of(views, [&](const View& view) {
            return isObstructing({view.position + view.rotation * animationOffset, view.rotation},
                                 model->GetNode());
        });
        if (shouldHide) Hide(*model, isActive ? seconds : 0);
    }
    isActive = true;
}

bool UnobstructedView::WasSubject(const CharacterBody& body) const {
    return std::ranges::any_of(pastSubjects,
                               [&](const auto& subject) { return subject.Get() == &body; });
}

bool UnobstructedView::IsHidden(const host::ModelRenderer& model) const {
    return std::ranges::any_of(hiddenModels, [&](const HiddenModel& hiddenModel) {
        return hiddenModel.model.Get() == &model;
    });
}

void UnobstructedView::Hide(host::ModelRenderer& model, float seconds) {
    for (host::Renderable* const part : model.GetNode().GetAllInChildren<host::Renderable>()) {
        if (part == &model || !part->IsEnabled()) continue;
        part->SetEnabled(false);
        hiddenAttachments.push_back(part);
    }
    if (seconds == 0) model.opacity = 0;
    hiddenModels.push_back(
        {&model, host::Play(host::Change(
                     model, [&model] { return model.opacity; },
                     [&model](float value) { model.opacity = value; }, 0.0f, seconds))});
}

void UnobstructedView::ShowAll() {
    isActive = false;
    pastSubjects.clear();
    updateLimiter.Reset();
    for (HiddenModel& hiddenModel : hiddenModels) {
        hiddenModel.fadeTween.Stop();
        if (hiddenModel.model) hiddenModel.model->opacity = 1;
    }
    hiddenModels.clear();
    for (const auto& part : std::exchange(hiddenAttachments, {})) {
        if (part) part->SetEnabled(true);
    }
}

}  // namespace ruvo
