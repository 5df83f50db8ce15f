#pragma once

#include "creatures/body/CreatureStage.h"
#include "host/objects/Part.h"
#include "host/ui/EventSystem.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A window on a creature in the scenery of its nature. Players turn it by dragging, and it gets
/// ready when they tap it.
class RuvoWindow : public host::Component,
                   public host::PointerDownHandler,
                   public host::PointerUpHandler,
                   public host::DragHandler {
public:
    void OnFrame() override;

    void SetRuvo(std::shared_ptr<Ruvo> newRuvo);
    /// From 0, far away, to 1.
    void SetZoom(float zoomLevel);
    /// There is no body for the creature.
    bool IsEmpty() const { return isEmpty; }
    /// None before the first frame.
    CharStutasReplaceEnv* Stage() const;

    void OnPointerDown(const host::PointerPtr& at) override {
        Tell(*at, host::Touch::Phase::Began);
    }
    void OnDrag(const host::PointerPtr& at) override { Tell(*at, host::Touch::Phase::Moved); }
    void OnPointerUp(const host::PointerPtr& at) override { Tell(*at, host::Touch::Phase::Ended); }
    bool HearsEachTap() const override { return true; }

private:
    void Tell(const host::Pointer& pointer, host::Touch::Phase phase);
    /// The tallest ones are smaller, or their names would hide their eyes.
    void FitBelowName(const CharStutasReplaceEnv& stage);

    host::Part<WorldImage> image{this, ""};
    std::shared_ptr<Ruvo> ruvo;
    /// The view from afar, which the world's template gives, and from near, for a window that has
    /// grown meanwhile.
    struct View {
        float fieldOfView = 0, pitch = 0;
    };
    View farView, nearView{36, 16};
    /// What stands over the creature's head, if anything.
    host::Ref<host::RectTransform> name;
    /// How large the creature is from afar. From near it has its own size.
    float farSize = 1;
    bool isNew = false;
    bool isEmpty = false;

public:
    static constexpr auto fields = Fields(Field("name", &RuvoWindow::name));
};

}  // namespace ruvo
