#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

// Components that move by themselves, as their templates say.

namespace ruvo {

/// Fades the graphic's colour to another one and back. A sweep takes the square of `duration`.
class AutoFlash : public host::Component {
public:
    void OnFrame() override;

    /// Begins again with the first colour.
    void Reset();

    host::Color startColor, endColor;
    float duration = 1;
    bool play = true;

private:
    host::Part<host::Graphic> uiGraphic{this, "", host::Need::Optional};
    float lerp = 0;
    float currentTime = 0;
    bool forward = true;

public:
    static constexpr auto fields =
        Fields(Field("startColor", &AutoFlash::startColor), Field("endColor", &AutoFlash::endColor),
               Field("duration", &AutoFlash::duration), Field("play", &AutoFlash::play));
};

/// Lets the texture glide over its image.
class AutoRawImageUV : public host::Component {
public:
    void OnFrame() override;

    /// In textures per second.
    Vector2 direction{0};

private:
    host::Part<host::RawImage> img{this, ""};

public:
    static constexpr auto fields = Fields(Field("direction", &AutoRawImageUV::direction));
};

class AutoRotate : public host::Component {
public:
    void OnFrame() override;

    /// Degrees per second about each axis.
    Vector3 speed{0};
    bool play = false;

    static constexpr auto fields =
        Fields(Field("speed", &AutoRotate::speed), Field("play", &AutoRotate::play));
};

/// Swings between two sizes, `Duration` seconds each way.
class AutoScale : public host::Component {
public:
    void OnFrame() override;

    float Duration = 1;
    Vector3 MaxScale{1}, MinScale{1};
    bool play = true;

private:
    float currentTime = 0;
    float direction = 1;

public:
    static constexpr auto fields =
        Fields(Field("Duration", &AutoScale::Duration), Field("MaxScale", &AutoScale::MaxScale),
               Field("MinScale", &AutoScale::MinScale), Field("play", &AutoScale::play));
};

/// Only marks its object.
class AlphaControl : public host::Component {};

}  // namespace ruvo
