#pragma once

#include "creatures/body/CreatureStage.h"
#include "host/objects/Part.h"
#include "host/ui/EventSystem.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// Displays a creature in an environment matching its nature. Players can drag the creature to
/// rotate it, or tap it to play an animation.
class RuvoWindow : public host::Component,
                   public host::PointerDownHandler,
                   public host::PointerUpHandler,
                   public host::DragHandler {
public:
    void OnFrame() override;

    void SetRuvo(std::shared_ptr<Ruvo> newRuvo);
    /// Sets the zoom level, from 0 (zoomed out) to 1 (zoomed in).
    void SetZoom(float zoomLevel);
    /// Returns true if the creature has no 3D model. After `SetRuvo`, false until the next frame.
    bool IsModelMissing() const { return isModelMissing; }
    /// Returns the 3D stage, or null before the first frame.
    CharStutasReplaceEnv* GetStage() const;

    void OnPointerDown(const host::PointerPtr& pointer) override {
        ForwardTouch(*pointer, host::Touch::Phase::Began);
    }
    void OnDrag(const host::PointerPtr& pointer) override {
        ForwardTouch(*pointer, host::Touch::Phase::Moved);
    }
    void OnPointerUp(const host::PointerPtr& pointer) override {
        ForwardTouch(*pointer, host::Touch::Phase::Ended);
    }
    bool AcceptsDoubleTaps() const override { return true; }

private:
    void ForwardTouch(const host::Pointer& pointer, host::Touch::Phase phase);
    /// Shrinks tall creatures so that the name label doesn't cover their eyes.
    void ScaleCreatureToFit(const CharStutasReplaceEnv& stage);

    host::Part<WorldImage> image{this, ""};
    std::shared_ptr<Ruvo> ruvo;
    /// The camera settings at one end of the zoom range.
    struct View {
        float fieldOfView = 0, pitch = 0;
    };
    /// The camera settings when fully zoomed out (`farView`) and fully zoomed in (`nearView`).
    /// `farView` is copied from the stage's camera.
    View farView, nearView{36, 16};
    /// An optional name label above the creature's head.
    host::Ref<host::RectTransform> name;
    /// The creature's scale when fully zoomed out. When fully zoomed in, the scale is 1.
    float zoomedOutScale = 1;
    bool isRuvoPending = false;
    bool isModelMissing = false;

public:
    static constexpr auto fields = Fields(Field("name", &RuvoWindow::name));
};

}  // namespace ruvo
