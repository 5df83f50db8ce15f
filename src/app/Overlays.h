#pragma once

#include "host/objects/Part.h"
#include "host/ui/Text.h"

/// What developers see over every screen.
namespace ruvo {

/// Where the game's files and its server are, and the program's version.
class BuildOverlay final : public host::Component {
public:
    void OnFrame() override;

private:
    host::Part<host::Text> txtBuild{this, "Build"};
    host::Part<host::Text> txtVersion{this, "Version"};
};

/// How many pictures there are in a second, and how fine the screen is.
class FPSDrawer final : public host::Component {
public:
    void OnFrame() override;

private:
    /// The seconds of a frame, smoothed.
    float deltaTime = 0;
    host::Part<host::Text> txtFPS{this, "FPS"};
    host::Part<host::Text> txtDPI{this, "DPI"};
    host::Part<host::Text> txtVersion{this, "Version"};
};

}  // namespace ruvo
