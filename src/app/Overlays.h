#pragma once

#include "host/objects/Part.h"
#include "host/ui/Text.h"

/// Debug overlays for build information and the frame rate.
namespace ruvo {

/// A debug overlay that shows the asset URL, the server address and the game version.
class BuildOverlay final : public host::Component {
public:
    void OnFrame() override;

private:
    host::Part<host::Text> buildText{this, "Build"};
    host::Part<host::Text> versionText{this, "Version"};
};

/// A debug overlay that shows the frame rate, the screen's pixel density and the game version.
class FPSDrawer final : public host::Component {
public:
    void OnFrame() override;

private:
    /// The smoothed frame time in seconds.
    float deltaTime = 0;
    host::Part<host::Text> fpsText{this, "FPS"};
    host::Part<host::Text> dpiText{this, "DPI"};
    host::Part<host::Text> versionText{this, "Version"};
};

}  // namespace ruvo
