#pragma once

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// The area that the program draws on, in pixels.
class Screen {
public:
    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    /// Pixels per inch.
    float Density() const { return density; }

    /// How far notches and round corners reach into it from each edge, in pixels.
    const Edges& Insets() const { return insets; }

    /// From 0, which spares the battery, upwards. The window draws up to 60 frames a second at 0,
    /// up to 90 at 1, and above that as many as the display shows.
    int32_t Quality() const { return quality; }
    void SetQuality(int32_t value) { quality = value; }

    /// Films are watched in landscape. A screen that is wide already stays as it is.
    void SetLandscape(bool value);

    /// The window's owner and headless programs tell the size.
    void Resize(Vector2 newSize);
    void SetInsets(const Edges& value);
    void SetDensity(float value) { density = value; }

    /// The size or the insets are others now.
    Event<> Resized;
    /// It wants to be as wide as it was high.
    Event<> Turned;

private:
    bool isTurned = false;
    Vector2 size{1080, 1920};
    Edges insets;
    float density = 160;
    int32_t quality = 0;
};

}  // namespace ruvo::host
