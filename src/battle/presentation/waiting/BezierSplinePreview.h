#pragma once

#include "battle/presentation/MovementCurve.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

enum class BezierControlPointMode : int32_t { Free = 0, Aligned = 1, Mirrored = 2 };

/// An editor for movement curves.
class BezierSplinePreview {
public:
    BezierSplinePreview() { Reset(); }

    /// Resets the path to a single straight segment.
    void Reset();
    void AddCurve();
    /// Removes the last curve, unless it is the only one.
    void RemoveCurve();

    int32_t CurveCount() const { return (ControlPointCount() - 1) / 3; }
    int32_t ControlPointCount() const { return static_cast<int32_t>(points.size()); }
    Vector3 GetControlPoint(int32_t index) const { return points.at(std::size_t(index)); }
    /// Moves a control point. Moving a joint also moves its handles. The z coordinate of the last
    /// point can't be changed, because it defines the length of the path.
    void SetControlPoint(int32_t index, Vector3 point);
    BezierControlPointMode GetControlPointMode(int32_t index) const {
        return modes.at(JointIndex(index));
    }
    void SetControlPointMode(int32_t index, BezierControlPointMode mode);

    Vector3 GetPoint(float t) const { return Bezier::GetPoint(points, t); }
    Vector3 GetVelocity(float t) const { return Bezier::GetFirstDerivative(points, t); }

    std::vector<BezierPointData> CreateData() const;
    /// Replaces the path. Throws `std::invalid_argument` unless the number of points is 3n + 1.
    void LoadData(const std::vector<BezierPointData>& data);

private:
    static std::size_t JointIndex(int32_t index) { return static_cast<std::size_t>(index + 1) / 3; }
    void EnforceMode(int32_t index);

    std::vector<Vector3> points;
    /// The control point mode of each joint, including both endpoints of the path.
    std::vector<BezierControlPointMode> modes;
};

}  // namespace ruvo
