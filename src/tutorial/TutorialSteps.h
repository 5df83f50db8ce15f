#pragma once

#include "definitions/rows/Social.h"
#include "host/time/Tween.h"
#include "tutorial/TutorialGuide.h"

namespace ruvo {

class TutorialUi;

/// Base class for views that display tutorial steps. Each type of step has its own view. The hand
/// becomes a child of the visible view.
class TutorialSubUiBase : public host::Component {
public:
    void SetUiCanvas(TutorialUi& ui) { uiCanvas = &ui; }
    virtual void Show(const TutorialData& step, TutorialHand& tutorialHand);
    virtual void Hide();

protected:
    /// Converts a point on a UI object to local coordinates. `normalizedPoint` is a fraction of the
    /// object's size. Returns the centre of the screen if `target` is null or a 3D object.
    Vector2 GetLocalPosition(const host::Node* target,
                             Vector2 normalizedPoint = {0.5f, 0.5f}) const;
    const host::Node* Target() const;
    /// Moves the fingertip to `position`, rotating the hand so that it stays on the screen.
    void PointAt(Vector2 position);

    host::Ref<TutorialUi> uiCanvas;
    host::Ref<TutorialHand> hand;
    TutorialData currentData;
    host::Part<host::RectTransform> handAnchor{this, "HandLocate"};
};

/// A view for steps in which the guide character speaks. After one second, the player can tap
/// anywhere to continue. If the step has a target, only taps on the target, the character or the
/// speech bubble are accepted.
class TutorialTextBubble : public TutorialSubUiBase {
public:
    void OnCreated() override;
    void Show(const TutorialData& step, TutorialHand& tutorialHand) override;
    void OnFrame() override { UpdateHandPosition(); }

private:
    static constexpr float COOLDOWN_TIME = 1;

    void UpdateHandPosition();

    host::Coroutine RunTapCooldown();

    bool clickCooldown = true;
    host::Part<host::Node> darkOverlay{this, "Dark"};
    host::Part<TutorialRuvo> imgRuvo{this, "imgRuvo"};
    host::Part<TutorialBubble> bubble{this, "imgRuvo/Bubble"};
    /// An extra touch area around the speech bubble. Disabled if the step has a target.
    host::Part<host::Node> extendedTouchArea{this, "imgRuvo/Bubble/Around"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps that display text and an image.
class TutorialImage final : public TutorialTextBubble {
public:
    void Show(const TutorialData& step, TutorialHand& tutorialHand) override;

private:
    host::Part<host::Image> imgContent{this, "imgContent"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps in which the player must tap a UI object.
class TutorialButton : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& tutorialHand) override;
    void OnFrame() override { UpdateHandPosition(); }

protected:
    virtual TutorialHand::PlayMode HandPlayMode() const { return TutorialHand::PlayMode::Click; }

private:
    void UpdateHandPosition();

    host::Part<host::RectTransform> highlight{this, "HandLocate/Light"};

public:
    static constexpr auto fields = Fields();
};

/// A view for steps in which the player must press and hold the target.
class TutorialTapHold final : public TutorialButton {
protected:
    TutorialHand::PlayMode HandPlayMode() const override { return TutorialHand::PlayMode::Hold; }

public:
    static constexpr auto fields = Fields();
};

/// A view for steps in which the player must drag the target.
class TutorialDrag final : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& tutorialHand) override;
    void Hide() override;

private:
    host::TweenHandle handTween;

public:
    static constexpr auto fields = Fields();
};

/// A view for steps that target a 3D object. If the object is beyond the left or right edge of the
/// screen, an arrow points towards it.
class TutorialButton3D final : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& tutorialHand) override;
    void OnFrame() override { UpdateHandPosition(); }

private:
    void UpdateHandPosition();

    host::Part<host::RectTransform> imgArrow{this, "imgArrow"};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
