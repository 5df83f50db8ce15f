#include "battle/presentation/waiting/BezierSplinePreview.h"

#include <glm/geometric.hpp>
#include <stdexcept>

namespace ruvo {

void BezierSplinePreview::Reset() {
    points = {{0, 0, 0}, {0, 0, 1}, {0, 0, 2}, {0, 0, 3}};
    modes.assign(2, BezierControlPointMode::Free);
}

void BezierSplinePreview::AddCurve() {
    const Vector3 last = points.back();
    for (const float z : {1.0f, 2.0f, 3.0f}) points.push_back(last + Vector3(0, 0, z));
    modes.push_back(modes.back());
    EnforceMode(ControlPointCount() - 4);
}

void BezierSplinePreview::RemoveCurve() {
    if (CurveCount() < 2) return;
    points.resize(points.size() - 3);
    modes.erase(modes.end() - 2);
    EnforceMode(ControlPointCount() - 1);
}

void BezierSplinePreview::SetControlPoint(int32_t index, Vector3 point) {
    Vector3& changed = points.at(static_cast<std::size_t>(index));
    if (index == ControlPointCount() - 1) point.z = changed.z;
    const Vector3 offset = point - changed;
    changed = point;
    if (index % 3 == 0) {
        if (index > 0) points[static_cast<std::size_t>(index) - 1] += offset;
        if (index + 1 < ControlPointCount()) points[static_cast<std::size_t>(index) + 1] += offset;
    }
    EnforceMode(index);
}

void BezierSplinePreview::SetControlPointMode(int32_t index, BezierControlPointMode mode) {
    modes.at(JointIndex(index)) = mode;
    EnforceMode(index);
}

void BezierSplinePreview::EnforceMode(int32_t index) {
    const std::size_t joint = JointIndex(index);
    const BezierControlPointMode mode = modes.at(joint);
    if (mode == BezierControlPointMode::Free || joint == 0 || joint + 1 == modes.size()) return;
    const std::size_t jointIndex = joint * 3;
    const bool editedAfter = static_cast<std::size_t>(index) > jointIndex;
    const Vector3 fixedHandle = points[editedAfter ? jointIndex + 1 : jointIndex - 1];
    Vector3& other = points[editedAfter ? jointIndex - 1 : jointIndex + 1];
    Vector3 offset = points[jointIndex] - fixedHandle;
    const float length = glm::length(offset);
    if (mode == BezierControlPointMode::Aligned && length > 0) {
        offset *= glm::distance(points[jointIndex], other) / length;
    }
    other = points[jointIndex] + offset;
}

std::vector<BezierPointData> BezierSplinePreview::CreateData() const {
    std::vector<BezierPointData> data;
    for (const Vector3& point : points) data.push_back({point.z / points.back().z, point});
    data.front().percent = 0;
    return data;
}

void BezierSplinePreview::LoadData(const std::vector<BezierPointData>& data) {
    if (data.size() < 4 || data.size() % 3 != 1) {
        throw std::invalid_argument("The number of points must be 3n + 1");
    }
    points.clear();
    for (const BezierPointData& pointData : data) points.push_back(pointData.point);
    modes.resize(data.size() / 3 + 1, modes.back());
    EnforceMode(ControlPointCount() - 1);
}

}  // namespace ruvo
