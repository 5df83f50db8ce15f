#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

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
