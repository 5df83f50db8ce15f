#pragma once

#include "host/render/Camera.h"

namespace ruvo::host {

// Post-processing effects. To apply one, add it to the camera's object.

/// Fades the camera's image to a solid colour as `maskValue` increases from 0 to 1.
class ScreenTransitionImageEffect final : public Component {
public:
    float maskValue = 0;
    Color maskColor{0, 0, 0, 1};
    /// A greyscale mask that controls the order of the fade: dark areas fade first. If null, the
    /// entire image fades uniformly.
    TexturePtr maskTexture;
    /// Whether to invert the mask, so that light areas fade first.
    bool maskInvert = false;

    static constexpr auto fields =
        Fields(Field("maskValue", &ScreenTransitionImageEffect::maskValue),
               Field("maskColor", &ScreenTransitionImageEffect::maskColor),
               Field("maskTexture", &ScreenTransitionImageEffect::maskTexture),
               Field("maskInvert", &ScreenTransitionImageEffect::maskInvert));
};

/// Cross-fades from another image to the camera's image as `Value` increases from 0 to 1.
class CameraTransition final : public Component {
public:
    float Value() const { return value; }
    void SetValue(float fraction) { value = fraction < 0 ? 0 : fraction > 1 ? 1 : fraction; }
    float Theshold() const { return theshold; }
    void SetTheshold(float fraction) { theshold = fraction < 0 ? 0 : fraction > 1 ? 1 : fraction; }

    /// The image to fade from, or null to fade from `transitionColor`.
    TexturePtr secondaryTexture;
    Color transitionColor{0, 0, 0, 1};
    /// A greyscale mask that controls the order of the fade: dark areas fade first. If null, the
    /// entire image fades uniformly.
    TexturePtr transitionMask;

private:
    float value = 1;
    /// The softness of the transition's edge, from 0 (sharp) to 1 (softest).
    float theshold = 0.5f;

public:
    static constexpr auto fields = Fields(
        Field("Value", &CameraTransition::value), Field("Theshold", &CameraTransition::theshold),
        Field("transitionColor", &CameraTransition::transitionColor),
        Field("transitionMask", &CameraTransition::transitionMask));
};

/// Blurs objects in front of and behind the focus distance. Has no effect with software rendering
/// or orthographic cameras.
class DepthOfField final : public Component {
public:
    float focusDistance = 10;
    /// The maximum blur radius, as a fraction of the image height.
    float maxBlurRadius = 0.003f;

    static constexpr auto fields = Fields(Field("focalLength", &DepthOfField::focusDistance),
                                          Field("blur", &DepthOfField::maxBlurRadius));
};

/// Copies each rendered frame of its camera to `copyTo`, which must have the viewport's size.
class ScreenFork final : public Component {
public:
    TexturePtr copyTo;
};

}  // namespace ruvo::host
