#pragma once

#include "host/render/Camera.h"

namespace ruvo::host {

// What happens to a camera's picture before it is seen. They stand on the camera's object.

/// Covers the picture with a colour, from nothing at 0 to all of it at 1.
class ScreenTransitionImageEffect final : public Component {
public:
    float maskValue = 0;
    Color maskColor{0, 0, 0, 1};
    /// Where it is dark, the cover comes first and leaves last. Without one it comes everywhere at
    /// once.
    TexturePtr maskTexture;
    /// Where it is light.
    bool maskInvert = false;

    static constexpr auto fields =
        Fields(Field("maskValue", &ScreenTransitionImageEffect::maskValue),
               Field("maskColor", &ScreenTransitionImageEffect::maskColor),
               Field("maskTexture", &ScreenTransitionImageEffect::maskTexture),
               Field("maskInvert", &ScreenTransitionImageEffect::maskInvert));
};

/// Lets the picture come out of another one: at 0 only that one is seen, at 1 only the camera's.
class CameraTransition final : public Component {
public:
    float Value() const { return value; }
    void SetValue(float share) { value = share < 0 ? 0 : share > 1 ? 1 : share; }
    float Theshold() const { return theshold; }
    void SetTheshold(float share) { theshold = share < 0 ? 0 : share > 1 ? 1 : share; }

    /// Without one it comes out of the colour.
    TexturePtr secondaryTexture;
    Color transitionColor{0, 0, 0, 1};
    /// Where it is dark, the camera's picture comes first.
    TexturePtr transitionMask;

private:
    float value = 1;
    /// How soft the border between the two is.
    float theshold = 0.5f;

public:
    static constexpr auto fields = Fields(
        Field("Value", &CameraTransition::value), Field("Theshold", &CameraTransition::theshold),
        Field("transitionColor", &CameraTransition::transitionColor),
        Field("transitionMask", &CameraTransition::transitionMask));
};

/// Leaves sharp what is `focalLength` away, and softens the rest. Processors, which draw slowly,
/// leave it out, and so do orthographic cameras.
class DepthOfField final : public Component {
public:
    float focalLength = 10;
    /// How far a point at the horizon spreads, as a share of the picture's height.
    float blur = 0.003f;

    static constexpr auto fields = Fields(Field("focalLength", &DepthOfField::focalLength),
                                          Field("blur", &DepthOfField::blur));
};

/// Copies each picture into a texture.
class ScreenFork final : public Component {
public:
    TexturePtr copyTo;
};

}  // namespace ruvo::host
