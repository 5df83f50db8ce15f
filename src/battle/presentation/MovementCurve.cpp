#include "battle/presentation/MovementCurve.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "definitions/StaticDataContainer.h"

namespace ruvo {

Vector3 Bezier::GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    const float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

Vector3 Bezier::GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    const float u = 1 - t;
    return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
}

namespace {

/// Returns the control points of the curve that contains `t`, and the local parameter within it.
std::pair<std::span<const Vector3, 4>, float> FindSegment(std::span<const Vector3> points,
                                                          float t) {
    if (t >= 1) return {points.last<4>(), 1.0f};
    const auto count = static_cast<float>((points.size() - 1) / 3);
    const float curvePosition = std::max(t, 0.0f) * count;
    const float curveIndex = std::floor(curvePosition);
    return {points.subspan(static_cast<std::size_t>(curveIndex) * 3).first<4>(),
            curvePosition - curveIndex};
}

}  // namespace

Vector3 Bezier::GetPoint(std::span<const Vector3> points, float t) {
    const auto [p, local] = FindSegment(points, t);
    return GetPoint(p[0], p[1], p[2], p[3], local);
}

Vector3 Bezier::GetFirstDerivative(std::span<const Vector3> points, float t) {
    const auto [p, local] = FindSegment(points, t);
    return GetFirstDerivative(p[0], p[1], p[2], p[3], local);
}

void MovementCurve::Reset(Vector3 start, Vector3 end) {
    host::Transform& transform = GetNode().transform;
    transform.SetWorldPosition(start);
    transform.LookAlong(end - start);
    if (bezierData.size() < 4) {
        const float length = glm::distance(start, end);
        points = {{0, 0, 0}, {0, 0, length / 3}, {0, 0, length * 2 / 3}, {0, 0, length}};
        return;
    }
    const float length = glm::length(Vector2(end.x - start.x, end.z - start.z));
    points.clear();
    for (const BezierPointData& pointData : bezierData) {
        points.emplace_back(pointData.point.x, pointData.point.y, length * pointData.percent);
    }
    points.front().z = bezierData.front().point.z;
    points.back().z = length + points.front().z;
}

Vector3 MovementCurve::GetPoint(float t) const {
    return Vector3(GetNode().transform.WorldMatrix() * Vector4(Bezier::GetPoint(points, t), 1));
}

Vector3 MovementCurve::GetVelocity(float t) const {
    const Vector3 velocity = Bezier::GetFirstDerivative(points, t);
    return Vector3(GetNode().transform.WorldMatrix() * Vector4(velocity, 0));
}

Vector3 MovementCurve::GetDirection(float t) const {
    const Vector3 velocity = GetVelocity(t);
    const float length = glm::length(velocity);
    return length > 0 ? velocity / length : Vector3(0);
}

MovementCurve* BezierCurveMgr::GetMoveCurve(int32_t id) {
    if (id < 1) return nullptr;
    const auto unusedCurve = std::find_if(moveCurvePool.rbegin(), moveCurvePool.rend(),
                                          [](const auto& curve) { return curve && !curve->inUse; });
    MovementCurve& curve = unusedCurve == moveCurvePool.rend() ? CreateMoveCurve() : **unusedCurve;
    curve.SetData(Service<StaticDataContainer>().GetMotionPath(id));
    curve.inUse = true;
    return &curve;
}

MovementCurve& BezierCurveMgr::CreateMoveCurve() {
    host::Node& node =
        host::CreateNode<MovementCurve>("curve" + std::to_string(moveCurvePool.size()));
    moveCurvePool.push_back(node.Get<MovementCurve>());
    return *moveCurvePool.back();
}

void BezierCurveMgr::ReturnMoveCurve(MovementCurve* curve) {
    if (curve) curve->inUse = false;
}

}  // namespace ruvo
