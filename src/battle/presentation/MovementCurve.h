#pragma once

#include <span>

#include "core/SingletonBehaviour.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// Functions that evaluate cubic Bézier curves. `t` is clamped to [0, 1].
namespace Bezier {
Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t);
Vector3 GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t);
/// Overloads for a spline of n joined curves, defined by 3n + 1 control points.
Vector3 GetPoint(std::span<const Vector3> points, float t);
Vector3 GetFirstDerivative(std::span<const Vector3> points, float t);
}  // namespace Bezier

/// A path between two points in world space. With fewer than four control points, the path is a
/// straight line.
class MovementCurve final : public host::Component {
public:
    void SetData(std::vector<BezierPointData> path) { bezierData = std::move(path); }
    /// Moves the path's endpoints.
    void Reset(Vector3 start, Vector3 end);

    Vector3 GetPoint(float t) const;
    Vector3 GetVelocity(float t) const;
    Vector3 GetDirection(float t) const;

    int32_t ControlPointCount() const { return static_cast<int32_t>(points.size()); }
    Vector3 GetControlPoint(int32_t index) const { return points.at(std::size_t(index)); }
    int32_t CurveCount() const { return (ControlPointCount() - 1) / 3; }

private:
    friend class BezierCurveMgr;

    bool inUse = false;
    std::vector<Vector3> points = std::vector<Vector3>(4, Vector3(0));
    std::vector<BezierPointData> bezierData;
};

/// A pool of movement curves.
class BezierCurveMgr : public SingletonBehaviour<BezierCurveMgr> {
public:
    /// Acquires a curve from the pool. Returns null if `id` is below 1. The caller must return the
    /// curve with `ReturnMoveCurve`.
    MovementCurve* GetMoveCurve(int32_t id);
    void ReturnMoveCurve(MovementCurve* curve);

private:
    MovementCurve& CreateMoveCurve();

    std::vector<host::Ref<MovementCurve>> moveCurvePool;
};

}  // namespace ruvo
