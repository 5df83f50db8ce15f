#pragma once

#include "battle/presentation/MovementCurve.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

enum class BezierControlPointMode : int32_t { Free = 0, Aligned = 1, Mirrored = 2 };

/// Shapes the ways along which creatures move, and makes data of them.
class BezierSplinePreview {
public:
    BezierSplinePreview() { Reset(); }

    /// One straight piece.
    void Reset();
    void AddCurve();
    /// The first piece stays.
    void RemoveCurve();

    int32_t CurveCount() const { return (ControlPointCount() - 1) / 3; }
    int32_t ControlPointCount() const { return static_cast<int32_t>(points.size()); }
    Vector3 GetControlPoint(int32_t index) const { return points.at(std::size_t(index)); }
    /// A joint takes its handles along. The last one keeps its distance, by which the shares of the
    /// way are measured.
    void SetControlPoint(int32_t index, Vector3 point);
    BezierControlPointMode GetControlPointMode(int32_t index) const {
        return modes.at(Joint(index));
    }
    void SetControlPointMode(int32_t index, BezierControlPointMode mode);

    Vector3 GetPoint(float t) const { return Bezier::GetPoint(points, t); }
    Vector3 GetVelocity(float t) const { return Bezier::GetFirstDerivative(points, t); }

    std::vector<BezierPointData> CreateData() const;
    /// Fails with std::invalid_argument when the points make no chain.
    void LoadData(const std::vector<BezierPointData>& data);

private:
    static std::size_t Joint(int32_t index) { return static_cast<std::size_t>(index + 1) / 3; }
    void EnforceMode(int32_t index);

    std::vector<Vector3> points;
    /// One for each joint.
    std::vector<BezierControlPointMode> modes;
};

}  // namespace ruvo
