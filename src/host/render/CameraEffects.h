#pragma once

#include "host/render/Camera.h"

namespace ruvo::host {

// Post-processing effects. Add them to the camera's object.

/// Fades the image to a colour. `maskValue` ranges from 0 (unchanged) to 1 (solid colour).
class ScreenTransitionImageEffect final : public Component {
public:
    float maskValue = 0;
    Color maskColor{0, 0, 0, 1};
    /// A greyscale mask for the order of the transition: dark areas are covered first. If null, the
    /// whole image fades evenly.
    TexturePtr maskTexture;
    /// If true, light areas are covered first.
    bool maskInvert = false;

    static constexpr auto fields =
        Fields(Field("maskValue", &ScreenTransitionImageEffect::maskValue),
               Field("maskColor", &ScreenTransitionImageEffect::maskColor),
               Field("maskTexture", &ScreenTransitionImageEffect::maskTexture),
               Field("maskInvert", &ScreenTransitionImageEffect::maskInvert));
};

/// Cross-fades from another image to the camera's image, as `Value` increases from 0 to 1.
class CameraTransition final : public Component {
public:
    float Value() const { return value; }
    void SetValue(float fraction) { value = fraction < 0 ? 0 : fraction > 1 ? 1 : fraction; }
    float Theshold() const { return theshold; }
    void SetTheshold(float fraction) { theshold = fraction < 0 ? 0 : fraction > 1 ? 1 : fraction; }

    /// The other image, or null for `transitionColor`.
    TexturePtr secondaryTexture;
    Color transitionColor{0, 0, 0, 1};
    /// A greyscale mask for the order of the transition: the camera's image appears first in dark
    /// areas. If null, the whole image fades evenly.
    TexturePtr transitionMask;

private:
    float value = 1;
    /// The softness of the edge between the two images.
    float theshold = 0.5f;

public:
    static constexpr auto fields = Fields(
        Field("Value", &CameraTransition::value), Field("Theshold", &CameraTransition::theshold),
        Field("transitionColor", &CameraTransition::transitionColor),
        Field("transitionMask", &CameraTransition::transitionMask));
};

/// Blurs objects that are nearer or farther than `focalLength`. Has no effect with software
/// rendering or on orthographic cameras.
class DepthOfField final : public Component {
public:
    float focalLength = 10;
    /// The blur radius at the horizon, as a fraction of the image's height.
    float blur = 0.003f;

    static constexpr auto fields = Fields(Field("focalLength", &DepthOfField::focalLength),
                                          Field("blur", &DepthOfField::blur));
};

/// Copies every frame that the camera renders to a texture.
class ScreenFork final : public Component {
public:
    TexturePtr copyTo;
};

}  // namespace ruvo::host
