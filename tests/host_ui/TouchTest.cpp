#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "host/device/Input.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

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
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));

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

TEST_F(Touching, EqualCanvasesAreOrderedByHierarchy) {
    Node& firstCanvas = CreateNode<Canvas>("first");
    Node& secondCanvas = CreateNode<Canvas>("second");
    MakeNode<Image, ClickRecorder>("first image", &firstCanvas, {200, 200});
    MakeNode<Image, ClickRecorder>("second image", &secondCanvas, {200, 200});

    // Reactivating a canvas doesn't raise it.
    firstCanvas.SetActive(false);
    firstCanvas.SetActive(true);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("second image"));

    firstCanvas.SetSiblingIndex(secondCanvas.SiblingIndex());
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("first image"));
}

TEST_F(Touching, MaskedObjectsIgnoreTouches) {
    Node& window = MakeNode<Mask>("window", &canvas, {100, 100}, {0, 400});
    Node& hidden = MakeNode<Image, ClickRecorder>("hidden", &window, {100, 100}, {0, 120});
    finger.Tap(hidden);
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(Touching, FingersAndMouseAreTrackedSeparately) {
    const auto& events = Service<EventSystem>();
    const Vector2 background(10, 10);
    Finger secondFinger(2);
    Finger mouse(Input::mouseSource);
    finger.Press(buttonCenter);
    secondFinger.Press(background);
    EXPECT_EQ(Service<Input>().Touches().size(), 2u);
    EXPECT_TRUE(events.IsPointerOverUi(firstTouchId));
    EXPECT_FALSE(events.IsPointerOverUi(secondTouchId));

    mouse.Press(background);
    EXPECT_FALSE(events.IsPointerOverUi(mouseId));
}

TEST_F(Touching, NewTouchGetsLowestFreeId) {
    finger.Press(buttonCenter);
    Finger(2).Press(buttonCenter);
    finger.Release();
    EXPECT_FALSE(Service<EventSystem>().IsPointerOverUi(firstTouchId));

    Finger(3).Press(buttonCenter);
    EXPECT_TRUE(Service<EventSystem>().IsPointerOverUi(firstTouchId));
}

TEST_F(Touching, QuickMouseClickLastsTwoFrames) {
    auto& input = Service<Input>();
    const auto& events = Service<EventSystem>();
    input.Press(buttonCenter);
    input.Release(buttonCenter);

    app.AdvanceFrame();
    EXPECT_TRUE(input.IsMouseDown());
    EXPECT_TRUE(input.WasMousePressed());
    EXPECT_TRUE(events.IsPointerOverUi(mouseId));
    EXPECT_TRUE(events.IsPointerOverUi(firstTouchId)) << "the mouse is also reported as a touch";

    app.AdvanceFrame();
    EXPECT_TRUE(input.WasMouseReleased());
    EXPECT_EQ(input.Touches().at(0).phase, Touch::Phase::Ended);

    app.AdvanceFrame();
    EXPECT_THAT(input.Touches(), IsEmpty());
    EXPECT_FALSE(events.IsPointerOverUi(firstTouchId));
}

TEST_F(Touching, CancelledTouchesAreReleasedWithoutClick) {
    Finger mouse(Input::mouseSource);
    finger.Press(buttonCenter);
    mouse.Press(buttonCenter);

    auto& input = Service<Input>();
    input.CancelAllTouches();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_THAT(input.Touches(), IsEmpty());
    EXPECT_THAT(TakeEvents(), ElementsAre("button down", "button down", "button up", "button up"));

    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), TapEvents("button"));
}

TEST_F(Touching, QuickDragStartsAtPressPosition) {
    auto& input = Service<Input>();
    const Vector2 end = buttonCenter + Vector2(300, 0);
    input.Press(buttonCenter);
    input.Move(end);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("button down"));
    EXPECT_EQ(input.MousePosition(), buttonCenter);

    // The release waits for another frame, so that the movement isn't lost.
    input.Release(end);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("button up", "list drag start", "list drag"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("list drag end"));
}

TEST_F(Touching, ShortMovementDoesNotDelayRelease) {
    const auto releaseAfterMoving = [&](float distance) {
        auto& input = Service<Input>();
        input.Press(buttonCenter);
        app.AdvanceFrame();
        input.Release(buttonCenter + Vector2(distance, 0));
        app.AdvanceFrame();
        return TakeEvents();
    };
    EXPECT_EQ(releaseAfterMoving(3), TapEvents("button"));
    EXPECT_THAT(releaseAfterMoving(15), ElementsAre("button down", "button up", "list drag start",
                                                    "list drag", "list drag end"));
}

TEST_F(Touching, ExcessTapsAreDroppedAtLowFrameRate) {
    auto& input = Service<Input>();
    for (int i = 0; i < 10; ++i) {
        input.Press(buttonCenter);
        input.Release(buttonCenter);
    }
    app.RunFor(1);
    EXPECT_THAT(TakeEvents(), ElementsAre("button down", "button up", "button click",  //
                                          "button down", "button up", "button click",  //
                                          "button down", "button up", "button click"));
}

/// A fixture in which the button, which accepts double taps, is behind an object that doesn't.
struct DoubleTaps : Touching {
    /// Taps after a pause in seconds, and returns the received events.
    ReceivedEvents TapAfter(double pause, float distance = 0) {
        app.RunFor(pause);
        finger.TapImmediately(position + Vector2(distance, 0));
        return TakeEvents();
    }
    /// Taps immediately. Returns false if the interface intercepts or ignores the tap.
    bool TapReachesWorld() {
        finger.Press(position);
        const bool isOverUi = Service<EventSystem>().IsPointerOverUi(firstTouchId);
        finger.Release();
        return !isOverUi;
    }

    Node& cover = MakeNode<Image, SingleTapRecorder>("cover", &canvas, {200, 200});
    /// The position of most taps. The button is large enough for others 70 units to the right.
    Vector2 position = buttonCenter - Vector2(35, 0);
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
    EXPECT_THAT(TapAfter(0, 50), IsEmpty()) << "the second tap may be slightly off";
    EXPECT_EQ(TapAfter(0, 70), TapEvents("button"))
        << "a tap further away is meant for another target";
}

TEST_F(DoubleTaps, ObjectCanAcceptBothTaps) {
    cover.SetActive(false);
    EXPECT_EQ(TapAfter(0), TapEvents("button"));
    EXPECT_EQ(TapAfter(0.1), TapEvents("button"));
}

TEST_F(DoubleTaps, SecondTapDoesNotReachWorldBehindUi) {
    TapAfter(0);
    canvas.SetActive(false);
    EXPECT_FALSE(TapReachesWorld());

    app.RunFor(0.4);
    EXPECT_TRUE(TapReachesWorld());
}

TEST_F(DoubleTaps, SecondTapInWorldDoesNotHitNewUi) {
    canvas.SetActive(false);
    EXPECT_TRUE(TapReachesWorld());
    EXPECT_TRUE(TapReachesWorld()) << "the world accepts double taps";

    canvas.SetActive(true);
    EXPECT_THAT(TapAfter(0.1), IsEmpty());
    finger.Tap(position);
    EXPECT_EQ(TakeEvents(), TapEvents("cover")) << "a slower tap is intentional";
}

TEST_F(DoubleTaps, MaximumDistanceIgnoresScreenHeight) {
    Service<Screen>().Resize({704, 1600});
    position = Finger::GetCenter(cover) - Vector2(35, 0);
    TapAfter(0);
    EXPECT_EQ(TapAfter(0, 70), TapEvents("cover")) << "this is far enough for another target";
}

/// A fixture with a popup that hasn't opened yet.
struct NewPopups : Touching {
    NewPopups() { popup.SetActive(false); }

    void OpenPopup() {
        popup.SetActive(true);
        Service<EventSystem>().PushFocusLayer(popup);
    }
    /// Taps the popup after a pause in seconds. Returns false if it ignores the tap.
    bool AcceptsTapAfter(double pause) {
        TakeEvents();
        app.RunFor(pause);
        finger.TapImmediately(position);
        return !TakeEvents().empty();
    }

    Node& popup = MakeNode<Image, ClickRecorder>("popup", &canvas, {400, 400});
    Node& distantButton = MakeNode<Image, ClickRecorder>("distant", &canvas, {100, 100}, {0, 300});
    /// The position of taps on the popup. The button behind it is also there.
    const Vector2 position = buttonCenter - Vector2(35, 0);
    static constexpr double shortPause = 0.25;
    static constexpr double longPause = 0.45;
};

TEST_F(NewPopups, IgnoreTapsUntilTheyHaveBeenSeen) {
    OpenPopup();
    EXPECT_FALSE(AcceptsTapAfter(shortPause));

    popup.SetActive(false);
    app.AdvanceFrame();
    OpenPopup();
    EXPECT_TRUE(AcceptsTapAfter(longPause));
}

TEST_F(NewPopups, NeedLessTimeIfFingerHasMovedThere) {
    const Vector2 distantPosition = Finger::GetCenter(distantButton);
    const struct {
        const char* description;
        Vector2 previousTap;
        double pause;
        bool isAccepted;
    } cases[] = {
        {"the finger was already there", position, shortPause, false},
        {"the player has had enough time", position, longPause, true},
        {"the finger has moved there", distantPosition, shortPause, true},
        {"nobody moves that fast", distantPosition, 0.1, false},
        {"the finger has moved from the next button", position + Vector2(70, 0), shortPause, true},
        {"a double tap may be slightly off", position + Vector2(50, 0), shortPause, false},
    };
    for (const auto& [description, previousTap, pause, isAccepted] : cases) {
        popup.SetActive(false);
        app.RunFor(1);
        finger.Tap(previousTap);
        OpenPopup();
        EXPECT_EQ(AcceptsTapAfter(pause), isAccepted) << description;
    }
}

TEST_F(NewPopups, NeedFullTimeIfFingerCameTooEarly) {
    finger.Tap(distantButton);
    OpenPopup();
    // The player can't have seen the popup yet.
    finger.TapImmediately(position);
    EXPECT_FALSE(AcceptsTapAfter(shortPause));
}

TEST_F(NewPopups, RevealedPopupIgnoresImmediateTaps) {
    OpenPopup();
    app.RunFor(1);
    for (const auto& [pause, isAccepted] : {std::pair(0.36, false), {0.42, true}}) {
        Node& message = MakeNode<Image, ClickRecorder>("message", &canvas, {400, 400});
        Service<EventSystem>().PushFocusLayer(message);
        finger.Tap(message);
        message.Destroy();
        EXPECT_EQ(AcceptsTapAfter(pause), isAccepted) << pause;
    }
}

TEST_F(Touching, ObjectDestroyedByClickStaysValidDuringFrame) {
    struct Observer : Component {
        void OnFrame() override { wasAlive = static_cast<bool>(target); }
        Ref<Node> target;
        bool wasAlive = false;
    };
    Node& closeButton = MakeNode<Image, Button>("closer", &canvas, {50, 50}, {0, 400});
    auto& observer = canvas.Add<Observer>();
    observer.target = &closeButton;
    auto& clicked = closeButton.Get<Button>()->Clicked;
    const auto destroySubscription = clicked.Subscribe([&] { closeButton.Destroy(); });
    std::string readName;
    const auto readSubscription = clicked.Subscribe([&] { readName = closeButton.Name(); });

    finger.Tap(closeButton);

    EXPECT_EQ(readName, "closer") << "later listeners can still use the object";
    EXPECT_TRUE(observer.wasAlive) << "so can other objects in the same frame";
    EXPECT_FALSE(observer.target);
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
    EXPECT_THAT(Selectable::AllActive(), ElementsAre(&button))
        << "the group must neither remove the button from this list nor add it again";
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
    float GetScrollPosition() const { return rect.AnchoredPosition().y; }

    Node& area = MakeNode<Image, ScrollArea>("area", &canvas, {500, 1000});
    ScrollArea& scrollArea = *area.Get<ScrollArea>();
    RectTransform& rect = *RectTransform::Of(&MakeNode("content", &area, {500, 3000}));
    Finger finger;
};

TEST_F(Scrolling, OverscrollResistsAndSpringsBack) {
    // The further the finger is from the start, the more slowly the content follows.
    BeginDrag();
    Drag(-300);
    EXPECT_NEAR(GetScrollPosition(), -141.63, 0.01);
    Drag(50);
    EXPECT_NEAR(GetScrollPosition(), -120.88, 0.01) << "at a distance of 250";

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

TEST_F(MouseWheel, ScrollsByRowWithoutClicking) {
    area.Add<ClickRecorder>();
    EXPECT_NEAR(Scroll(down).y, rowHeight, tolerance);
    EXPECT_NEAR(Scroll(down * 0.1f, 10).y, rowHeight, tolerance);
    EXPECT_NEAR(Scroll(up).y, -rowHeight, tolerance);
    EXPECT_EQ(Scroll(right), Vector2(0)) << "the list only scrolls vertically";
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(MouseWheel, StopsAtEndOfList) {
    Scroll(down, 40);
    EXPECT_NEAR(GetScrollPosition(), 3000 - 1000, 0.5);
}

TEST_F(MouseWheel, VerticalWheelAlsoScrollsHorizontalList) {
    scrollArea.SetVertical(false);
    scrollArea.SetHorizontal(true);
    EXPECT_EQ(Scroll(down), Vector2(0)) << "the whole width is visible";

    // Moves to the left end of a wider list.
    rect.SetSizeDelta({2000, 3000});
    Scroll(up, 40);

    EXPECT_NEAR(Scroll(down).x, -rowHeight, tolerance);
    EXPECT_NEAR(Scroll(right).x, -rowHeight, tolerance);
}

TEST_F(MouseWheel, IgnoresListBehindOtherObject) {
    MakeNode<Image>("popup", &canvas, {50, 50});
    EXPECT_EQ(Scroll(down), Vector2(0));
}

TEST_F(Scrolling, SecondFingerDoesNotScroll) {
    BeginDrag();
    Drag(200);
    Finger secondFinger(2);
    secondFinger.Press("Canvas/area");
    secondFinger.MoveBy({0, 400}, 0);
    Drag(1);
    EXPECT_NEAR(GetScrollPosition(), 200 + 1, 0.01);

    secondFinger.Release();
    Drag(9);
    EXPECT_NEAR(GetScrollPosition(), 200 + 1 + 9, 0.01);
}

TEST_F(Scrolling, ContinuesByInertiaUntilTouched) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01);
    finger.Release();
    app.RunFor(0.2);
    EXPECT_GT(GetScrollPosition(), 350);

    finger.Press("Canvas/area");
    const float stoppedPosition = GetScrollPosition();
    app.RunFor(0.2);
    EXPECT_EQ(GetScrollPosition(), stoppedPosition);
    finger.Release();

    // Code can still move the content, and nothing moves it back.
    rect.SetAnchoredPosition({0, 1000});
    app.RunFor(0.2);
    EXPECT_EQ(GetScrollPosition(), 1000);
}

TEST_F(Scrolling, FlickDistanceIsIndependentOfFrameRate) {
    // Moves the finger by 200 pixels within 0.1 seconds, and returns how far the content moves.
    const auto flick = [&](int frameCount) {
        auto& input = Service<Input>();
        const double frameTime = 0.1 / frameCount;
        const Vector2 start = Finger::GetCenter(area);
        const Vector2 offset(0, 200);
        rect.SetAnchoredPosition({0, 0});
        input.Press(start);
        for (int i = 1; i <= frameCount; ++i) {
            app.AdvanceFrame(frameTime);
            input.Move(start + offset * (static_cast<float>(i) / static_cast<float>(frameCount)));
        }
        input.Release(start + offset);
        app.AdvanceFrame(frameTime);
        app.RunFor(3);
        return GetScrollPosition();
    };
    const float smoothDistance = flick(24);
    EXPECT_GT(smoothDistance, 500);
    EXPECT_NEAR(flick(2), smoothDistance, smoothDistance / 20);
}

TEST_F(Scrolling, ResizingWindowKeepsScrollPosition) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    // There are now two canvas units per pixel.
    Service<Screen>().Resize({704 / 2, 1254 / 2});
    Drag(1);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01) << "the drag starts again after resizing";
    Drag(50);
    EXPECT_NEAR(GetScrollPosition(), 300 + 2 * 50, 0.01);

    // The same applies between the press and the start of the drag.
    finger.Release();
    finger.Press("Canvas/area");
    const float previousPosition = GetScrollPosition();
    Service<Screen>().Resize({704, 1254});
    Drag(20);
    EXPECT_NEAR(GetScrollPosition(), previousPosition, 0.01);
}

TEST_F(Scrolling, DisablingScrollAreaEndsDrag) {
    BeginDrag();
    Drag(100);
    scrollArea.SetEnabled(false);
    Drag(100);
    scrollArea.SetEnabled(true);
    Drag(100);
    finger.Release();
    app.RunFor(0.5);
    EXPECT_NEAR(GetScrollPosition(), 100, 0.01);
}

}  // namespace
}  // namespace ruvo::host
