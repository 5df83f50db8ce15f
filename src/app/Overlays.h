#pragma once

#include "host/objects/Part.h"
#include "host/ui/Text.h"

/// Debug overlays.
namespace ruvo {

/// Shows the addresses of the game's files and server, and the program's version.
class BuildOverlay final : public host::Component {
public:
    void OnFrame() override;

private:
    host::Part<host::Text> txtBuild{this, "Build"};
    host::Part<host::Text> txtVersion{this, "Version"};
};

/// Shows the frame rate, the screen's pixel density and the program's version.
class FPSDrawer final : public host::Component {
public:
    void OnFrame() override;

private:
    /// The smoothed duration of a frame in seconds.
    float deltaTime = 0;
    host::Part<host::Text> txtFPS{this, "FPS"};
    host::Part<host::Text> txtDPI{this, "DPI"};
    host::Part<host::Text> txtVersion{this, "Version"};
};

}  // namespace ruvo
