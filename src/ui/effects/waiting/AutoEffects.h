#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Scrolls an image's texture continuously.
class AutoRawImageUV : public host::Component {
public:
    void OnFrame() override;

    /// The scroll velocity, in UV units per second.
    Vector2 direction{0};

private:
    host::Part<host::RawImage> image{this, ""};

public:
    static constexpr auto fields = Fields(Field("direction", &AutoRawImageUV::direction));
};

/// Scales an object back and forth between two sizes. Each direction takes `Duration` seconds.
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

/// A marker component with no behaviour.
class AlphaControl : public host::Component {};

}  // namespace ruvo
