#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "host/device/Input.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// The events that all recorders have received, e.g. "button down".
using ReceivedEvents = std::vector<std::string>;

ReceivedEvents TakeEvents() {
    return std::exchange(Service<ReceivedEvents>(), {});
}

/// Returns the events of a tap on an object.
ReceivedEvents TapEvents(const std::string& name) {
    return {name + " down", name + " up", name + " click"};
}

struct EventRecorder : Component {
    void Record(const char* event) {
        Service<ReceivedEvents>().push_back(GetNode().Name() + " " + event);
    }
};
struct ClickRecorder : EventRecorder, PointerDownHandler, PointerUpHandler, PointerClickHandler {
    void OnPointerDown(const PointerPtr&) override { Record("down"); }
    void OnPointerUp(const PointerPtr&) override { Record("up"); }
    void OnPointerClick(const PointerPtr&) override { Record("click"); }
    bool AcceptsDoubleTaps() const override { return true; }
};
/// A recorder that treats a double click as a single click.
struct SingleTapRecorder : ClickRecorder {
    bool AcceptsDoubleTaps() const override { return false; }
};
struct DragRecorder : EventRecorder, DragHandler, BeginDragHandler, EndDragHandler {
    void OnBeginDrag(const PointerPtr&) override { Record("drag start"); }
    void OnDrag(const PointerPtr&) override { Record("drag"); }
    void OnEndDrag(const PointerPtr&) override { Record("drag end"); }
};
struct DropRecorder : EventRecorder, DropHandler, PointerEnterHandler, PointerExitHandler {
    void OnDrop(const PointerPtr&) override { Record("drop"); }
    void OnPointerEnter(const PointerPtr&) override { Record("enter"); }
    void OnPointerExit(const PointerPtr&) override { Record("exit"); }
};

/// A fixture with a button in a list that can be dragged.
struct Touching : UiTest {
    /// Gives the button its own canvas, with a higher sorting order than the others.
    void RaiseButton() {
        auto& ownCanvas = button.Add<Canvas>();
        ownCanvas.SetOverridesSorting(true);
        ownCanvas.SetSortingOrder(5);
    }

    static bool IsOverUi(int32_t pointerId) {
        return Service<EventSystem>().IsPointerOverUi(pointerId);
    }
    static std::vector<int32_t> GetTouchIds() {
        std::vector<int32_t> ids;
        for (const Touch& touch : Service<Input>().Touches()) ids.push_back(touch.fingerId);
        return ids;
    }

    Node& list = MakeNode<Image, DragRecorder>("list", &canvas, {400, 400});
    Node& button = MakeNode<Image, ClickRecorder>("button", &list, {100, 100});
    const Vector2 buttonCenter = Finger::GetCenter(button);
    Finger finger;

    /// Arguments for `EventSystem::IsPointerOverUi`.
    static constexpr int32_t mouseId = -1;
    static constexpr int32_t firstTouchId = 0;
    static constexpr int32_t secondTouchId = 1;
};

TEST_F(Touching, SmallMovementStillClicks) {
    finger.Press(buttonCenter);
    finger.MoveBy({4, 4});
    finger.Release();
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, DragCancelsPressOfListButton) {
    constexpr double twoFrames = 2.0 / 60;
    finger.Press(buttonCenter);
    finger.MoveBy({0, 20}, twoFrames);
    finger.Release();
    EXPECT_THAT(TakeEvents(), ElementsAre("button down", "button up", "list drag start",
                                          "list drag", "list drag", "list drag end"));
}

TEST_F(Touching, DropIsReportedBeforeDragEndAndExit) {
    Node& area = MakeNode<Image, DropRecorder>("area", &canvas, {100, 100}, {300, 500});
    finger.Press(buttonCenter);
    finger.MoveTo(Finger::GetCenter(area), 0);
    TakeEvents();
    finger.Release();
    EXPECT_THAT(TakeEvents(), ElementsAre("area drop", "list drag end", "area exit"));
}

/// A fixture in which another object covers the button.
struct CoveredButton : Touching {
    Node& cover = MakeNode<Image, ClickRecorder>("cover", &canvas, {100, 100});
};

TEST_F(CoveredButton, ReceivesTouchesOnlyIfCoverIgnoresThem) {
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("cover"));

    cover.Get<Image>()->SetRaycastTarget(false);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(CoveredButton, IsRaisedByItsOwnCanvas) {
    RaiseButton();
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, HigherSortingLayerIsAboveAllSortingOrders) {
    RaiseButton();
    Node& popups = CreateNode<Canvas>("popups");
    popups.Get<Canvas>()->SetSortingLayer("HUD");
    MakeNode<Image, ClickRecorder>("popup", &popups, {200, 200});
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("popup"));
}

TEST_F(Touching, CanvasGroupCanLetTouchesThroughToOtherCanvas) {
    Node& upperCanvas = CreateNode<Canvas, CanvasGroup>("upper canvas");
    upperCanvas.Get<CanvasGroup>()->SetBlocksRaycasts(false);
    MakeNode<Image, ClickRecorder>("cover", &upperCanvas, {100, 100});
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, ObjectWithoutHandlersStillBlocksTouches) {
    MakeNode<Image>("cover", &canvas, {100, 100});
    finger.Tap(button);
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

/// A fixture with two canvases that have the same sorting order and cover the button.
struct EqualCanvases : Touching {
    EqualCanvases() {
        MakeNode<Image, ClickRecorder>("first", &firstCanvas, {200, 200});
        MakeNode<Image, ClickRecorder>("second", &secondCanvas, {200, 200});
    }

    Node& firstCanvas = CreateNode<Canvas>("first canvas");
    Node& secondCanvas = CreateNode<Canvas>("second canvas");
};

TEST_F(EqualCanvases, AreOrderedByHierarchy) {
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("second"));
    firstCanvas.SetSiblingIndex(secondCanvas.SiblingIndex());
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("first"));
}

TEST_F(EqualCanvases, KeepTheirOrderWhenReactivated) {
    firstCanvas.SetActive(false);
    firstCanvas.SetActive(true);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("second"));
}

TEST_F(Touching, ObjectsOutsideMaskIgnoreTouches) {
    Node& window = MakeNode<Mask>("window", &canvas, {100, 100}, {0, 400});
    Node& item = MakeNode<Image, ClickRecorder>("item", &window, {100, 100});
    finger.Tap(item);
    EXPECT_EQ(TakeEvents(), TapEvents("item"));

    RectTransform::Of(&item)->SetAnchoredPosition({0, 120});
    finger.Tap(item);
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(Touching, FingersAndMouseAreTrackedSeparately) {
    const Vector2 background(10, 10);
    Finger secondFinger(2), mouse(Input::mouseSource);
    finger.Press(buttonCenter);
    secondFinger.Press(background);
    mouse.Press(buttonCenter);
    EXPECT_TRUE(IsOverUi(firstTouchId));
    EXPECT_FALSE(IsOverUi(secondTouchId));
    EXPECT_TRUE(IsOverUi(mouseId));

    secondFinger.MoveTo(buttonCenter);
    mouse.MoveTo(background);
    EXPECT_TRUE(IsOverUi(firstTouchId));
    EXPECT_TRUE(IsOverUi(secondTouchId));
    EXPECT_FALSE(IsOverUi(mouseId));
}

TEST_F(Touching, NewTouchGetsLowestFreeId) {
    Finger secondFinger(2), thirdFinger(3);
    finger.Press(buttonCenter);
    secondFinger.Press(buttonCenter);
    EXPECT_THAT(GetTouchIds(), ElementsAre(0, 1));
    finger.Release();
    app.AdvanceFrame();
    EXPECT_THAT(GetTouchIds(), ElementsAre(1));
    thirdFinger.Press(buttonCenter);
    EXPECT_THAT(GetTouchIds(), ElementsAre(0, 1));
}

TEST_F(Touching, QuickMouseClickLastsTwoFrames) {
    auto& input = Service<Input>();
    input.Press(buttonCenter);
    input.Release(buttonCenter);

    app.AdvanceFrame();
    EXPECT_TRUE(input.IsMouseDown());
    EXPECT_TRUE(input.WasMousePressed());
    app.AdvanceFrame();
    EXPECT_FALSE(input.IsMouseDown());
    EXPECT_TRUE(input.WasMouseReleased());
}

TEST_F(Touching, MouseIsAlsoReportedAsTouch) {
    Finger mouse(Input::mouseSource);
    mouse.Press(buttonCenter);
    EXPECT_THAT(Service<Input>().Touches(), SizeIs(1));
    EXPECT_TRUE(IsOverUi(mouseId));
    EXPECT_TRUE(IsOverUi(firstTouchId));
}

TEST_F(Touching, EndOfTouchIsReportedForOneFrame) {
    const auto& touches = Service<Input>().Touches();
    finger.Press(buttonCenter);
    finger.Release();
    ASSERT_THAT(touches, SizeIs(1));
    EXPECT_EQ(touches[0].phase, Touch::Phase::Ended);
    app.AdvanceFrame();
    EXPECT_THAT(touches, IsEmpty());
}

TEST_F(Touching, ReleasedFingerIsNoLongerOverUi) {
    finger.Press(buttonCenter);
    EXPECT_TRUE(IsOverUi(firstTouchId));
    finger.Release();
    EXPECT_FALSE(IsOverUi(firstTouchId));
}

TEST_F(Touching, CancelledTouchesAreReleasedWithoutClick) {
    Finger mouse(Input::mouseSource);
    finger.Press(buttonCenter);
    mouse.Press(buttonCenter);
    Service<Input>().CancelAllTouches();
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("button down", "button down", "button up", "button up"));
    app.AdvanceFrame();
    EXPECT_THAT(Service<Input>().Touches(), IsEmpty());
}

TEST_F(Touching, NewTouchesWorkAfterCancellation) {
    finger.Press(buttonCenter);
    Service<Input>().CancelAllTouches();
    app.AdvanceFrame();
    TakeEvents();
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, QuickDragIsSpreadOverFrames) {
    auto& input = Service<Input>();
    const Vector2 end = buttonCenter + Vector2(300, 0);
    input.Press(buttonCenter);
    input.Move(end);
    input.Release(end);

    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("button down"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("button up", "list drag start", "list drag"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("list drag end"));
}

TEST_F(Touching, MouseStaysAtPressPositionForOneFrame) {
    auto& input = Service<Input>();
    const Vector2 end = buttonCenter + Vector2(300, 0);
    input.Press(buttonCenter);
    input.Move(end);
    app.AdvanceFrame();
    EXPECT_EQ(input.MousePosition(), buttonCenter);
    app.AdvanceFrame();
    EXPECT_EQ(input.MousePosition(), end);
}

TEST_F(Touching, ShortDragDoesNotDelayRelease) {
    auto& input = Service<Input>();
    input.Press(buttonCenter);
    app.AdvanceFrame();
    TakeEvents();
    input.Release(buttonCenter + Vector2(15, 0));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(),
                ElementsAre("button up", "list drag start", "list drag", "list drag end"));
}

TEST_F(Touching, SmallMovementDoesNotDelayClick) {
    auto& input = Service<Input>();
    input.Press(buttonCenter);
    app.AdvanceFrame();
    input.Release(buttonCenter + Vector2(3, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, AtMostThreeTapsArePending) {
    auto& input = Service<Input>();
    for (int i = 0; i < 10; ++i) {
        input.Press(buttonCenter);
        input.Release(buttonCenter);
    }
    app.RunFor(1);
    EXPECT_THAT(TakeEvents(), Contains("button click").Times(3));
}

TEST_F(Touching, ReplacedEventSystemCancelsItsTouches) {
    const EventSystem& original = EventSystem::Current();
    finger.Press(buttonCenter);
    EXPECT_TRUE(original.IsPointerOverUi(firstTouchId));
    EventSystem replacement;
    EventSystem::SetCurrent(&replacement);
    app.AdvanceFrame();
    EXPECT_FALSE(original.IsPointerOverUi(firstTouchId));
}

TEST_F(Touching, EventSystemCanBeReplacedTemporarily) {
    const EventSystem& original = EventSystem::Current();
    {
        EventSystem replacement;
        EventSystem::SetCurrent(&replacement);
        finger.Press(buttonCenter);
        EXPECT_TRUE(replacement.IsPointerOverUi(firstTouchId));
    }
    EXPECT_EQ(&EventSystem::Current(), &original);
}

/// A fixture for taps that follow each other quickly.
struct QuickTaps : Touching {
    /// Taps after a pause in seconds, and returns the received events.
    ReceivedEvents TapAfter(double pause, float distance = 0) {
        TakeEvents();
        app.RunFor(pause);
        finger.TapImmediately(position + Vector2(distance, 0));
        return TakeEvents();
    }

    /// A finger that taps twice may move by the first distance. The second one means that the
    /// player has chosen another target.
    static constexpr float accidentalDistance = 50, deliberateDistance = 70;
    /// The position of most taps. The button is large enough for others at both distances.
    Vector2 position = buttonCenter - Vector2(35, 0);
};

/// A fixture in which the button, which accepts double taps, is behind an object that doesn't.
struct DoubleTaps : QuickTaps {
    /// Taps immediately. Returns true if the tap reaches the world behind the interface.
    bool TapWorld() {
        finger.Press(position);
        const bool reachesWorld = !IsOverUi(firstTouchId);
        finger.Release();
        return reachesWorld;
    }

    Node& cover = MakeNode<Image, SingleTapRecorder>("cover", &canvas, {200, 200});
};

TEST_F(DoubleTaps, SecondTapIsIgnored) {
    EXPECT_EQ(TapAfter(0), TapEvents("cover"));
    EXPECT_THAT(TapAfter(0.3), IsEmpty());
    EXPECT_EQ(TapAfter(0.1), TapEvents("cover")) << "the delay starts at the last accepted tap";
}

TEST_F(DoubleTaps, SecondTapDoesNotHitObjectBehind) {
    TapAfter(0);
    cover.SetActive(false);
    EXPECT_THAT(TapAfter(0.1), IsEmpty());
}

TEST_F(DoubleTaps, OnlyDistantSecondTapCounts) {
    TapAfter(0);
    cover.SetActive(false);
    EXPECT_THAT(TapAfter(0, accidentalDistance), IsEmpty());
    EXPECT_EQ(TapAfter(0, deliberateDistance), TapEvents("button"));
}

TEST_F(DoubleTaps, ObjectCanAcceptBothTaps) {
    cover.SetActive(false);
    EXPECT_EQ(TapAfter(0), TapEvents("button"));
    EXPECT_EQ(TapAfter(0.1), TapEvents("button"));
}

TEST_F(DoubleTaps, SecondTapDoesNotReachWorldBehindUi) {
    TapAfter(0);
    canvas.SetActive(false);
    EXPECT_FALSE(TapWorld());
    app.RunFor(0.4);
    EXPECT_TRUE(TapWorld());
}

TEST_F(DoubleTaps, WorldAcceptsBothTaps) {
    canvas.SetActive(false);
    EXPECT_TRUE(TapWorld());
    EXPECT_TRUE(TapWorld());
}

TEST_F(DoubleTaps, SecondTapInWorldDoesNotHitNewUi) {
    canvas.SetActive(false);
    TapWorld();
    canvas.SetActive(true);
    EXPECT_THAT(TapAfter(0.1), IsEmpty());
    EXPECT_EQ(TapAfter(0.4), TapEvents("cover")) << "a slower tap is intentional";
}

TEST_F(DoubleTaps, MaximumDistanceIgnoresScreenHeight) {
    Service<Screen>().Resize({704, 1600});
    position = Finger::GetCenter(cover) - Vector2(35, 0);
    TapAfter(0);
    EXPECT_EQ(TapAfter(0, deliberateDistance), TapEvents("cover"));
}

/// A fixture with a popup that hasn't opened yet. It will cover the button.
struct NewPopups : QuickTaps {
    NewPopups() { popup.SetActive(false); }

    void OpenPopup() {
        popup.SetActive(true);
        Service<EventSystem>().PushFocusLayer(popup);
    }
    /// Opens a message in front of the popup, and closes it by a tap.
    void CoverAndRevealPopup() {
        app.RunFor(1);
        Node& message = MakeNode<Image, ClickRecorder>("message", &canvas, {400, 400});
        Service<EventSystem>().PushFocusLayer(message);
        finger.Tap(message);
        message.Destroy();
    }

    Node& popup = MakeNode<Image, ClickRecorder>("popup", &canvas, {400, 400});
    Node& distantButton = MakeNode<Image, ClickRecorder>("distant", &canvas, {100, 100}, {0, 300});
    static constexpr double shortPause = 0.25, longPause = 0.45;
};

TEST_F(NewPopups, IgnoreTapsUntilTheyHaveBeenSeen) {
    OpenPopup();
    EXPECT_THAT(TapAfter(shortPause), IsEmpty());
    EXPECT_EQ(TapAfter(longPause - shortPause), TapEvents("popup"));
}

TEST_F(NewPopups, NeedFullTimeIfFingerWasAlreadyThere) {
    finger.Tap(position);
    OpenPopup();
    EXPECT_THAT(TapAfter(shortPause), IsEmpty());
    EXPECT_EQ(TapAfter(longPause - shortPause), TapEvents("popup"));
}

TEST_F(NewPopups, NeedFullTimeIfFingerHasHardlyMoved) {
    finger.Tap(position);
    OpenPopup();
    EXPECT_THAT(TapAfter(shortPause, accidentalDistance), IsEmpty());
}

TEST_F(NewPopups, NeedLessTimeIfFingerHasMovedThere) {
    finger.Tap(position);
    OpenPopup();
    EXPECT_EQ(TapAfter(shortPause, deliberateDistance), TapEvents("popup"));
}

TEST_F(NewPopups, IgnoreImmediateTapEvenIfFingerHasMovedThere) {
    finger.Tap(distantButton);
    OpenPopup();
    EXPECT_THAT(TapAfter(0.1), IsEmpty());
}

TEST_F(NewPopups, NeedFullTimeIfFingerCameTooEarly) {
    finger.Tap(distantButton);
    OpenPopup();
    // The player can't have seen the popup yet.
    finger.TapImmediately(position);
    EXPECT_THAT(TapAfter(shortPause), IsEmpty());
}

TEST_F(NewPopups, IgnoreTapsAgainWhenRevealed) {
    OpenPopup();
    CoverAndRevealPopup();
    // The next tap comes too late to be part of a double tap.
    EXPECT_THAT(TapAfter(0.36), IsEmpty());
}

TEST_F(NewPopups, AcceptTapsSoonAfterBeingRevealed) {
    OpenPopup();
    CoverAndRevealPopup();
    EXPECT_EQ(TapAfter(longPause), TapEvents("popup"));
}

/// A fixture with a button that destroys itself when it is clicked.
struct ClosingButton : Touching {
    Node& closeButton = MakeNode<Image, Button>("closer", &canvas, {50, 50}, {0, 400});
    Event<>& clicked = closeButton.Get<Button>()->Clicked;
    const Subscription destruction = clicked.Subscribe([this] { closeButton.Destroy(); });
};

TEST_F(ClosingButton, CanStillBeUsedByLaterListeners) {
    std::string name;
    const auto subscription = clicked.Subscribe([&] { name = closeButton.Name(); });
    finger.Tap(closeButton);
    EXPECT_EQ(name, "closer");
}

TEST_F(ClosingButton, ExistsUntilEndOfFrame) {
    const Ref<Node> reference = &closeButton;
    bool existedWhenDrawing = false;
    const auto drawing = app.Subscribe(FramePhase::Drawing,
                                       [&] { existedWhenDrawing = static_cast<bool>(reference); });
    finger.Tap(closeButton);
    EXPECT_TRUE(existedWhenDrawing);
    EXPECT_FALSE(reference);
}

TEST_F(Touching, ResizingWindowDoesNotInterruptDrag) {
    finger.Press(buttonCenter);
    finger.MoveBy({0, 30}, 0);
    Service<Screen>().Resize({1080, 1920});
    TakeEvents();
    finger.MoveBy({0, 30}, 0);
    finger.Release();
    EXPECT_THAT(TakeEvents(), ElementsAre("list drag", "list drag end"));
}

/// A fixture with two toggles in a group. Both are off.
struct ToggleGroups : UiTest {
    Toggle& CreateToggle(const std::string& name, Vector2 position) {
        auto& toggle = *MakeNode<Image, Toggle>(name, &canvas, {50, 50}, position).Get<Toggle>();
        toggle.SetGroup(&group);
        subscriptions.push_back(toggle.ValueChanged.Subscribe(
            [this, name](bool isOn) { changes.push_back(name + (isOn ? " on" : " off")); }));
        return toggle;
    }

    std::vector<std::string> changes;
    std::vector<Subscription> subscriptions;
    ToggleGroup& group = canvas.Add<ToggleGroup>();
    Toggle& first = CreateToggle("first", {0, 0});
    Toggle& second = CreateToggle("second", {100, 0});
    Finger finger;
};

TEST_F(ToggleGroups, KeepOneToggleOn) {
    EXPECT_EQ(group.ActiveToggle(), nullptr);
    finger.Tap(first.GetNode());
    finger.Tap(second.GetNode());
    finger.Tap(second.GetNode());
    EXPECT_THAT(changes, ElementsAre("first on", "first off", "second on"));
    EXPECT_EQ(group.ActiveToggle(), &second);
}

TEST_F(ToggleGroups, CanAllowSwitchingOffActiveToggle) {
    group.SetAllowsSwitchOff(true);
    finger.Tap(first.GetNode());
    finger.Tap(first.GetNode());
    EXPECT_THAT(changes, ElementsAre("first on", "first off"));
    EXPECT_EQ(group.ActiveToggle(), nullptr);
}

using Controls = UiTest;

TEST_F(Controls, ToggleSwitchedOnWhileHiddenTurnsOthersOff) {
    canvas.SetActive(false);
    auto& group = canvas.Add<ToggleGroup>();
    auto& first = MakeNode("first", &canvas, {9, 9}).Add<Toggle>();
    auto& second = MakeNode("second", &canvas, {9, 9}).Add<Toggle>();
    first.SetIsOn(true);
    first.SetGroup(&group);
    second.SetGroup(&group);

    second.SetIsOn(true);
    canvas.SetActive(true);
    app.AdvanceFrame();
    EXPECT_FALSE(first.IsOn());
    EXPECT_EQ(group.ActiveToggle(), &second);
}

TEST_F(Controls, CanvasGroupDisablesItsChildren) {
    auto& button = *MakeNode<Image, Button>("button", &canvas, {50, 50}).Get<Button>();
    int clickCount = 0;
    const auto subscription = button.Clicked.Subscribe([&] { ++clickCount; });
    auto& group = canvas.Add<CanvasGroup>();
    Finger finger;

    group.SetInteractable(false);
    finger.Tap(button.GetNode());
    EXPECT_EQ(clickCount, 0);
    group.SetInteractable(true);
    finger.Tap(button.GetNode());
    EXPECT_EQ(clickCount, 1);
}

TEST_F(Controls, DisabledControlsAreStillActive) {
    auto& button = *MakeNode<Button>("button", &canvas, {50, 50}).Get<Button>();
    auto& group = canvas.Add<CanvasGroup>();
    group.SetInteractable(false);
    EXPECT_THAT(Selectable::AllActive(), ElementsAre(&button));
    group.SetInteractable(true);
    EXPECT_THAT(Selectable::AllActive(), ElementsAre(&button));
}

/// A fixture with a vertical list that is three times as high as its scroll area.
struct Scrolling : UiTest {
    Scrolling() {
        rect.SetPivot({0.5f, 1});
        rect.SetAnchors({0.5f, 1}, {0.5f, 1});
        rect.SetAnchoredPosition({0, 0});
        scrollArea.SetContent(&rect);
    }
    /// Moves the finger vertically within a single frame.
    void Drag(float distance) { finger.MoveBy({0, distance}, 0); }
    /// Starts a drag by exceeding the drag threshold. The content follows the finger from this
    /// point, not from where it was pressed.
    void BeginDrag() {
        finger.Press("Canvas/area");
        Drag(10);
    }
    /// Moves the finger by `flickLength` within 0.1 seconds, and returns how far the content moves.
    float Flick(int frameCount) {
        auto& input = Service<Input>();
        const double frameTime = 0.1 / frameCount;
        const Vector2 step(0, flickLength / static_cast<float>(frameCount));
        Vector2 position = Finger::GetCenter(area);
        rect.SetAnchoredPosition({0, 0});
        input.Press(position);
        for (int i = 0; i < frameCount; ++i) {
            app.AdvanceFrame(frameTime);
            input.Move(position += step);
        }
        input.Release(position);
        app.AdvanceFrame(frameTime);
        app.RunFor(3);
        return GetScrollPosition();
    }
    /// Halves the window's width and height, so that each pixel covers two canvas units.
    static void HalveWindow() { Service<Screen>().Resize(Service<Screen>().Size() / 2.0f); }
    float GetScrollPosition() const { return rect.AnchoredPosition().y; }

    static constexpr float flickLength = 200;
    Node& area = MakeNode<Image, ScrollArea>("area", &canvas, {500, 1000});
    ScrollArea& scrollArea = *area.Get<ScrollArea>();
    RectTransform& rect = MakeRect("content", &area, {500, 3000});
    Finger finger;
};

TEST_F(Scrolling, ResistanceIncreasesBeyondEndOfList) {
    BeginDrag();
    Drag(-200);
    const float firstPosition = GetScrollPosition();
    EXPECT_NEAR(firstPosition, -200 / 2, 10) << "the list should follow at about half the speed";
    Drag(-200);
    EXPECT_LT(GetScrollPosition(), firstPosition);
    EXPECT_GT(GetScrollPosition(), 2 * firstPosition) << "the second pull must have less effect";
    Drag(200);
    EXPECT_NEAR(GetScrollPosition(), firstPosition, 0.1);
}

TEST_F(Scrolling, ListSpringsBackToItsEnd) {
    BeginDrag();
    Drag(-300);
    EXPECT_LT(GetScrollPosition(), -100);
    finger.Release();
    app.RunFor(1);
    EXPECT_NEAR(GetScrollPosition(), 0, 0.5);
}

/// A fixture with the mouse cursor over the list.
struct MouseWheel : Scrolling {
    MouseWheel() { Service<Input>().Move(Finger::GetCenter(area)); }

    /// Turns the wheel in `count` frames, and returns how far the content has moved in the end.
    Vector2 Scroll(Vector2 notches, int count = 1) {
        const Vector2 start = rect.AnchoredPosition();
        for (int i = 0; i < count; ++i) {
            Service<Input>().Scroll(notches);
            app.AdvanceFrame();
        }
        app.RunFor(3);
        return rect.AnchoredPosition() - start;
    }

    // Arguments for `Scroll`.
    static constexpr Vector2 up{0, 1};
    static constexpr Vector2 down{0, -1};
    static constexpr Vector2 right{1, 0};

    static constexpr float rowHeight = 160;
    static constexpr float tolerance = 25;
};

TEST_F(MouseWheel, ScrollsByRow) {
    EXPECT_NEAR(Scroll(down).y, rowHeight, tolerance);
    EXPECT_NEAR(Scroll(up).y, -rowHeight, tolerance);
    EXPECT_EQ(Scroll(right), Vector2(0)) << "the list only scrolls vertically";
}

TEST_F(MouseWheel, SmallStepsAddUp) {
    constexpr int stepCount = 10;
    EXPECT_NEAR(Scroll(down * 0.1f, stepCount).y, rowHeight, tolerance);
}

TEST_F(MouseWheel, DoesNotClick) {
    area.Add<ClickRecorder>();
    Scroll(down);
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(MouseWheel, StopsAtEndOfList) {
    Scroll(down, 40);
    EXPECT_NEAR(GetScrollPosition(), 3000 - 1000, 0.5);
}

/// A fixture with a list that only scrolls horizontally. At first, its whole width is visible.
struct HorizontalMouseWheel : MouseWheel {
    HorizontalMouseWheel() {
        scrollArea.SetVertical(false);
        scrollArea.SetHorizontal(true);
    }
};

TEST_F(HorizontalMouseWheel, DoesNotScrollFullyVisibleList) {
    EXPECT_EQ(Scroll(down), Vector2(0));
}

TEST_F(HorizontalMouseWheel, ScrollsWideListInBothWheelDirections) {
    rect.SetSizeDelta({2000, 3000});
    EXPECT_NEAR(Scroll(down).x, -rowHeight, tolerance);
    EXPECT_NEAR(Scroll(right).x, -rowHeight, tolerance);
}

TEST_F(MouseWheel, IgnoresListBehindOtherObject) {
    MakeNode<Image>("popup", &canvas, {50, 50});
    EXPECT_EQ(Scroll(down), Vector2(0));
}

TEST_F(Scrolling, SecondFingerDoesNotScroll) {
    BeginDrag();
    Finger secondFinger(2);
    secondFinger.Press("Canvas/area");
    secondFinger.MoveBy({0, 400}, 0);
    Drag(100);
    EXPECT_NEAR(GetScrollPosition(), 100, 0.01);
    secondFinger.Release();
    Drag(100);
    EXPECT_NEAR(GetScrollPosition(), 200, 0.01) << "the first finger should still scroll";
}

TEST_F(Scrolling, ListContinuesByInertia) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01);
    finger.Release();
    app.RunFor(0.2);
    EXPECT_GT(GetScrollPosition(), 350);
}

TEST_F(Scrolling, TouchStopsMovingList) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    finger.Release();
    app.RunFor(0.1);
    EXPECT_GT(GetScrollPosition(), 300) << "the list should still be moving";
    finger.Press("Canvas/area");
    const float stoppedPosition = GetScrollPosition();
    app.RunFor(0.2);
    EXPECT_EQ(GetScrollPosition(), stoppedPosition);
}

TEST_F(Scrolling, CodeCanMoveContentAfterTouchHasStoppedIt) {
    BeginDrag();
    Drag(100);
    finger.Release();
    finger.Press("Canvas/area");
    finger.Release();

    rect.SetAnchoredPosition({0, 1000});
    app.RunFor(0.2);
    EXPECT_EQ(GetScrollPosition(), 1000);
}

TEST_F(Scrolling, FlickDistanceIsIndependentOfFrameRate) {
    const float smoothDistance = Flick(24);
    EXPECT_GT(smoothDistance, 2 * flickLength) << "the content should continue by inertia";
    EXPECT_NEAR(Flick(2), smoothDistance, smoothDistance / 20);
}

TEST_F(Scrolling, ResizingWindowRestartsDrag) {
    BeginDrag();
    Drag(300);
    HalveWindow();
    Drag(1);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01) << "the first movement only restarts the drag";
    constexpr int unitsPerPixel = 2;
    Drag(50);
    EXPECT_NEAR(GetScrollPosition(), 300 + unitsPerPixel * 50, 0.01);
}

TEST_F(Scrolling, ResizingWindowBeforeDragKeepsScrollPosition) {
    rect.SetAnchoredPosition({0, 300});
    finger.Press("Canvas/area");
    HalveWindow();
    Drag(20);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01);
}

TEST_F(Scrolling, DisablingScrollAreaEndsDrag) {
    BeginDrag();
    Drag(200);
    scrollArea.SetEnabled(false);
    Drag(100);
    EXPECT_NEAR(GetScrollPosition(), 200, 0.01);
    scrollArea.SetEnabled(true);
    Drag(100);
    finger.Release();
    app.RunFor(0.5);
    EXPECT_NEAR(GetScrollPosition(), 200, 0.01) << "the player must start a new drag";
}

}  // namespace
}  // namespace ruvo::host
