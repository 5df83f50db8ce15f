#pragma once

#include "creatures/body/CreatureStage.h"
#include "host/objects/Part.h"
#include "host/ui/EventSystem.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A view of a creature in an environment that matches its nature. Players can drag to rotate the
/// creature, or tap it to play an animation.
class RuvoWindow : public host::Component,
                   public host::PointerDownHandler,
                   public host::PointerUpHandler,
                   public host::DragHandler {
public:
    void OnFrame() override;

    void SetRuvo(std::shared_ptr<Ruvo> newRuvo);
    /// Sets the zoom, from 0 (far) to 1 (near).
    void SetZoom(float zoomLevel);
    /// True if the creature has no 3D model.
    bool IsEmpty() const { return isEmpty; }
    /// Returns null before the first frame.
    CharStutasReplaceEnv* Stage() const;

    void OnPointerDown(const host::PointerPtr& at) override {
        ForwardTouch(*at, host::Touch::Phase::Began);
    }
    void OnDrag(const host::PointerPtr& at) override {
        ForwardTouch(*at, host::Touch::Phase::Moved);
    }
    void OnPointerUp(const host::PointerPtr& at) override {
        ForwardTouch(*at, host::Touch::Phase::Ended);
    }
    bool AcceptsDoubleTaps() const override { return true; }

private:
    void ForwardTouch(const host::Pointer& pointer, host::Touch::Phase phase);
    /// Scales tall creatures down, to prevent their names from covering their eyes.
    void FitBelowName(const CharStutasReplaceEnv& stage);

    host::Part<WorldImage> image{this, ""};
    std::shared_ptr<Ruvo> ruvo;
    /// The camera settings at one end of the zoom range. `farView` is read from the world's
    /// template.
    struct View {
        float fieldOfView = 0, pitch = 0;
    };
    View farView, nearView{36, 16};
    /// The label above the creature's head, or null.
    host::Ref<host::RectTransform> name;
    /// The creature's scale in the far view. In the near view, the scale is 1.
    float farScale = 1;
    bool isRuvoPending = false;
    bool isEmpty = false;

public:
    static constexpr auto fields = Fields(Field("name", &RuvoWindow::name));
};

}  // namespace ruvo
