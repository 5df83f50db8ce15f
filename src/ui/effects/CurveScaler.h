#pragma once

#include <optional>
#include <vector>

#include "host/objects/Node.h"
#include "host/time/Curve.h"

namespace ruvo {

/// Maps a value to an object's position, rotation and scale. Axes without a curve are left
/// unchanged.
class ScaleElement {
public:
    /// One curve for each axis.
    struct Axes {
        host::Curve x, y, z;

        bool IsEmpty() const { return x.IsEmpty() && y.IsEmpty() && z.IsEmpty(); }
        void Evaluate(float value, Vector3& result) const;

        static constexpr auto fields =
            Fields(Field("x", &Axes::x), Field("y", &Axes::y), Field("z", &Axes::z));
    };

    float Value() const { return value.value_or(0); }
    /// Does nothing if the value is unchanged.
    void SetValue(float newValue);
    host::Node* Target() const { return target.Get(); }
    void SetTarget(host::Node* newTarget);
    void UpdateValue();

    /// The last calculated transform, which is updated even without a target.
    Vector3 Position() const { return currentPosition; }
    Vector3 EulerAngle() const { return currentEuler; }
    host::Quaternion Rotation() const { return host::FromEuler(currentEuler); }
    Vector3 Scale() const { return currentScale; }

    Axes position, rotation, scale;

private:
    host::Ref<host::Node> target;
    std::optional<float> value;
    Vector3 currentPosition{0}, currentEuler{0}, currentScale{1};

public:
    static constexpr auto fields =
        Fields(Field("target", &ScaleElement::target), Field("position", &ScaleElement::position),
               Field("rotation", &ScaleElement::rotation), Field("scale", &ScaleElement::scale));
};

/// Transforms several objects according to a single value, such as the zoom level.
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
