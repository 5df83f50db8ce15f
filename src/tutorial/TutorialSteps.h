#pragma once

#include "definitions/rows/Social.h"
#include "host/time/Tween.h"
#include "tutorial/TutorialGuide.h"

namespace ruvo {

class TutorialUi;

/// One way to show a step. The hand belongs to the one that is shown.
class TutorialSubUiBase : public host::Component {
public:
    void SetUiCanvas(TutorialUi& ui) { uiCanvas = &ui; }
    virtual void Show(const TutorialData& step, TutorialHand& itsHand);
    virtual void Hide();

protected:
    /// A point of an object of the interface, otherwise its middle, seen from here; the screen's
    /// middle without one.
    Vector2 PlaceOf(const host::Node* target, Vector2 share = {0.5f, 0.5f}) const;
    const host::Node* Target() const;
    /// The hand is seen whole.
    void PointAt(Vector2 place);

    host::Ref<TutorialUi> uiCanvas;
    host::Ref<TutorialHand> hand;
    TutorialData currentData;
    host::Part<host::RectTransform> rectHandLocate{this, "HandLocate"};
};

/// The guide speaks, and a tap anywhere goes on. The first second is for reading. When something
/// can be used meanwhile, the hand points at that, nothing is veiled, and only a tap on the guide
/// or the bubble goes on.
class TutorialTextBubble : public TutorialSubUiBase {
public:
    void OnCreated() override;
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void OnFrame() override { PlaceHand(); }

private:
    static constexpr float COOLDOWN_TIME = 1;

    void PlaceHand();

    host::Routine CoolDown();

    bool clickCooldown = true;
    host::Part<host::Node> dark{this, "Dark"};
    host::Part<TutorialRuvo> imgRuvo{this, "imgRuvo"};
    host::Part<TutorialBubble> bubble{this, "imgRuvo/Bubble"};
    /// Lets a tap beside the guide count as one on the bubble.
    host::Part<host::Node> around{this, "imgRuvo/Bubble/Around"};

public:
    static constexpr auto fields = Fields();
};

/// The same with a picture.
class TutorialImage final : public TutorialTextBubble {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;

private:
    host::Part<host::Image> imgContent{this, "imgContent"};

public:
    static constexpr auto fields = Fields();
};

/// The hand points at what is to be tapped, and follows it.
class TutorialButton : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void OnFrame() override { UpdateHandPosition(); }

protected:
    virtual TutorialHand::PlayMode Movement() const { return TutorialHand::PlayMode::Click; }

private:
    void UpdateHandPosition();

    host::Part<host::RectTransform> light{this, "HandLocate/Light"};

public:
    static constexpr auto fields = Fields();
};

/// The same for what is to be held.
class TutorialTapHold final : public TutorialButton {
protected:
    TutorialHand::PlayMode Movement() const override { return TutorialHand::PlayMode::Hold; }

public:
    static constexpr auto fields = Fields();
};

/// The hand moves from the target to where it is to be dropped, again and again.
class TutorialDrag final : public TutorialSubUiBase {
public:
    void Show(const TutorialData& step, TutorialHand& itsHand) override;
    void Hide() override;

private:
    host::TweenHandle movement;

public:
    static constexpr auto fields = Fields();
};

/// Points at something in the world or, when that is out of sight, to the side where it lies.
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
