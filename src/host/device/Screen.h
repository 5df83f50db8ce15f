#pragma once

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// The area that the program renders to, e.g. its window. Sizes are in pixels.
class Screen {
public:
    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    /// Returns the pixel density in pixels per inch.
    float PixelDensity() const { return pixelDensity; }

    /// Returns the safe area insets in pixels, i.e. the margins that may be obscured by notches or
    /// rounded corners.
    const EdgeInsets& SafeAreaInsets() const { return safeAreaInsets; }

    /// Returns the graphics quality level, which determines the frame rate limit: 60 FPS at level
    /// 0, 90 FPS at level 1, and the display's refresh rate at higher levels.
    int32_t QualityLevel() const { return qualityLevel; }
    void SetQualityLevel(int32_t value) { qualityLevel = value; }

    /// Rotates a portrait screen to landscape (true) or undoes that rotation (false). Has no effect
    /// on a screen that was already in landscape.
    void SetLandscape(bool value);

    // Called by the window, or directly in headless mode.
    void Resize(Vector2 newSize);
    void SetSafeAreaInsets(const EdgeInsets& value);
    void SetPixelDensity(float value) { pixelDensity = value; }

    /// Raised when the screen's size or safe area insets change.
    Event<> Resized;
    /// Raised after `SetLandscape` rotates the screen. The window then swaps its width and height.
    Event<> OrientationChanged;

private:
    bool isRotated = false;
    Vector2 size{1080, 1920};
    EdgeInsets safeAreaInsets;
    float pixelDensity = 160;
    int32_t qualityLevel = 0;
};

}  // namespace ruvo::host
