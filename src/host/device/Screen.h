#pragma once

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// The window or screen that the program draws to. Sizes are in pixels.
class Screen {
public:
    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    /// Pixels per inch.
    float Density() const { return density; }

    /// The safe area insets in pixels, which exclude notches and rounded corners.
    const Edges& Insets() const { return insets; }

    /// Determines the maximum frame rate: 60 FPS for 0, 90 FPS for 1, and the display's refresh
    /// rate for higher values.
    int32_t Quality() const { return quality; }
    void SetQuality(int32_t value) { quality = value; }

    /// Rotates the screen to landscape, e.g. for videos, or back to portrait. Does nothing if the
    /// screen is already wide.
    void SetLandscape(bool value);

    // Called by the window and by headless programs.
    void Resize(Vector2 newSize);
    void SetInsets(const Edges& value);
    void SetDensity(float value) { density = value; }

    /// Raised when the size or the insets change.
    Event<> Resized;
    /// Raised when the window should swap its width and height.
    Event<> OrientationChanged;

private:
    bool isRotated = false;
    Vector2 size{1080, 1920};
    Edges insets;
    float density = 160;
    int32_t quality = 0;
};

}  // namespace ruvo::host
