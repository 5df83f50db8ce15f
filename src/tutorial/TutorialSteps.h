#pragma once

#include "definitions/rows/Social.h"
#include "host/time/Tween.h"
#include "tutorial/TutorialGuide.h"

namespace ruvo {

class TutorialUi;

/// The base class of the views that show tutorial steps. Each type of step has its own view. The
/// hand is a child of the visible view.
class TutorialSubUiBase : public host::Component {
public:
    void SetUiCanvas(TutorialUi& ui) { uiCanvas = &ui; }
    virtual void Show(const TutorialData& step, TutorialHand& itsHand);
    virtual void Hide();

protected:
    /// Converts a point on a UI object to local coordinates. `fraction` is its position relative to
    /// the object's size. Returns the centre of the screen for null and for 3D objects.
    Vector2 GetLocalPosition(const host::Node* target, Vector2 fraction = {0.5f, 0.5f}) const;
    const host::Node* Target() const;
    /// Moves the fingertip to `place`, and rotates the hand so that it stays visible.
    void PointAt(Vector2 position);

    host::Ref<TutorialUi> uiCanvas;
    host::Ref<TutorialHand> hand;
    TutorialData currentData;
    host::Part<host::RectTransform> rectHandLocate{this, "HandLocate"};
};

/// A view for steps in which the guide speaks. After one second, a tap anywhere continues. If the
/// step has a target, the hand points at it, the screen isn't darkened, and only the speech bubble
/// and the target respond to taps.
class TutorialTextBubble : public TutorialSubUiBase {
public:
    void OnCreated() override;
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void OnFrame() override { UpdateHandPosition(); }

private:
    static constexpr float COOLDOWN_TIME = 1;

    void UpdateHandPosition();

    host::Routine RunTapCooldown();

    bool clickCooldown = true;
    host::Part<host::Node> darkOverlay{this, "Dark"};
    host::Part<TutorialRuvo> imgRuvo{this, "imgRuvo"};
    host::Part<TutorialBubble> bubble{this, "imgRuvo/Bubble"};
    /// Extends the touch area of the speech bubble. Inactive if the step has a target.
    host::Part<host::Node> extendedTouchArea{this, "imgRuvo/Bubble/Around"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps with text and an image.
class TutorialImage final : public TutorialTextBubble {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;

private:
    host::Part<host::Image> imgContent{this, "imgContent"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps that require a tap on a UI object. The hand follows the object.
class TutorialButton : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void OnFrame() override { UpdateHandPosition(); }

protected:
    virtual TutorialHand::PlayMode HandPlayMode() const { return TutorialHand::PlayMode::Click; }

private:
    void UpdateHandPosition();

    host::Part<host::RectTransform> light{this, "HandLocate/Light"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps that require the player to press and hold the target.
class TutorialTapHold final : public TutorialButton {
protected:
    TutorialHand::PlayMode HandPlayMode() const override { return TutorialHand::PlayMode::Hold; }

public:
    static constexpr auto fields = Fields();
};

/// A view for steps that require a drag. The hand repeatedly moves from the target to the drop
/// position.
class TutorialDrag final : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void Hide() override;

private:
    host::TweenHandle handTween;

public:
    static constexpr auto fields = Fields();
};

/// A view for steps whose target is a 3D object. If the object is off-screen, an arrow points
/// towards it.
class TutorialButton3D final : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void OnFrame() override { UpdateHandPosition(); }

private:
    void UpdateHandPosition();

    host::Part<host::RectTransform> imgArrow{this, "imgArrow"};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
