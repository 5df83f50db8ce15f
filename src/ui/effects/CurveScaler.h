#pragma once

#include <optional>
#include <vector>

#include "host/objects/Node.h"
#include "host/time/Curve.h"

namespace ruvo {

/// Maps a value to an object's position, rotation and scale using animation curves.
class ScaleElement {
public:
    /// One curve per axis. Axes with an empty curve are left unchanged.
    struct AxisCurves {
        host::Curve x, y, z;

        bool IsEmpty() const { return x.IsEmpty() && y.IsEmpty() && z.IsEmpty(); }
        void Evaluate(float value, Vector3& result) const;

        static constexpr auto fields = Fields(
            Field("x", &AxisCurves::x), Field("y", &AxisCurves::y), Field("z", &AxisCurves::z));
    };

    float Value() const { return value.value_or(0); }
    /// Sets the value and, if it has changed, updates the target's transform.
    void SetValue(float newValue);
    host::Node* Target() const { return target.Get(); }
    void SetTarget(host::Node* newTarget);
    void UpdateValue();

    /// The most recently calculated transform. Valid even if there is no target.
    Vector3 Position() const { return currentPosition; }
    Vector3 EulerAngle() const { return currentEuler; }
    host::Quaternion Rotation() const { return host::FromEuler(currentEuler); }
    Vector3 Scale() const { return currentScale; }

    AxisCurves position, rotation, scale;

private:
    host::Ref<host::Node> target;
    std::optional<float> value;
    Vector3 currentPosition{0}, currentEuler{0}, currentScale{1};

public:
    static constexpr auto fields =
        Fields(Field("target", &ScaleElement::target), Field("position", &ScaleElement::position),
               Field("rotation", &ScaleElement::rotation), Field("scale", &ScaleElement::scale));
};

/// Moves, rotates and scales several objects, driven by a single value such as the zoom level.
class CurveScaler : public host::Component {
public:
    void OnEnabled() override;

    float Value() const { return value; }
    void UpdateValues(float newValue);
    void UpdateValues() { UpdateValues(value); }

private:
    std::vector<ScaleElement> scaleElements;
    float value = 0;

public:
    static constexpr auto fields = Fields(Field("scaleElements", &CurveScaler::scaleElements),
                                          Field("value", &CurveScaler::value));
};

}  // namespace ruvo
