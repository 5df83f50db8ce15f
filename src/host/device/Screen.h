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

    /// The window's owner and headless programs tell the size.
    void Resize(Vector2 newSize);
    void SetDensity(float value) { density = value; }

    Event<> Resized;

private:
    Vector2 size{1080, 1920};
    float density = 160;
};

}  // namespace ruvo::host
