#pragma once

#include <array>

#include "host/ui/EventSystem.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIButton.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A button that tracks whether it is held down.
class PreviewKey : public host::Component,
                   public host::PointerDownHandler,
                   public host::PointerUpHandler {
public:
    void OnPointerDown(const host::PointerPtr&) override { isDown = true; }
    void OnPointerUp(const host::PointerPtr&) override { isDown = false; }
    void OnDisabled() override { isDown = false; }
    bool IsDown() const { return isDown; }

private:
    bool isDown = false;
};

/// Rotates and zooms the preview camera.
class PreviewRotate : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    /// The camera's rotation speeds, in degrees per second.
    float speedHorizontal = 60, speedVertical = 60;
    /// The zoom speed, in units per second.
    float zoomSpeed = 2;

    host::Part<WorldImage> stageImage{this, "Stage"};
    host::Part<host::InputField> inputZoom{this, "Camera/Zoom"};
    host::Part<UIButton> btnReset{this, "Camera/Reset"};
    std::array<host::Part<PreviewKey>, 6> keys{{{this, "Camera/A"},
                                                {this, "Camera/D"},
                                                {this, "Camera/W"},
                                                {this, "Camera/S"},
                                                {this, "Camera/Q"},
                                                {this, "Camera/E"}}};

public:
    static constexpr auto fields = Fields(Field("speedHorizontal", &PreviewRotate::speedHorizontal),
                                          Field("speedVertical", &PreviewRotate::speedVertical),
                                          Field("zoomSpeed", &PreviewRotate::zoomSpeed));
};

}  // namespace ruvo
