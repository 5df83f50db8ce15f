#include <glm/geometric.hpp>

#include "host/device/Input.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// Logs the events that an object receives.
struct EventRecorder : Component {
    void Record(const char* event) { Service<std::string>() += GetNode().Name() + event + " "; }
};

std::string TakeEvents() {
    return std::exchange(Service<std::string>(), "");
}

struct ClickRecorder : EventRecorder, PointerDownHandler, PointerUpHandler, PointerClickHandler {
    void OnPointerDown(const PointerPtr&) override { Record(".down"); }
    void OnPointerUp(const PointerPtr&) override { Record(".up"); }
    void OnPointerClick(const PointerPtr&) override { Record(".click"); }
    bool AcceptsDoubleTaps() const override { return true; }
};
/// A recorder that treats a double click as a single click.
struct SingleTapRecorder : ClickRecorder {
    bool AcceptsDoubleTaps() const override { return false; }
};
struct DragRecorder : EventRecorder, DragHandler, BeginDragHandler, EndDragHandler {
    void OnBeginDrag(const PointerPtr&) override { Record(".begin"); }
    void OnDrag(const PointerPtr&) override { Record(".drag"); }
    void OnEndDrag(const PointerPtr&) override { Record(".end"); }
};
struct DropRecorder : EventRecorder, DropHandler, PointerEnterHandler, PointerExitHandler {
    void OnDrop(const PointerPtr&) override { Record(".drop"); }
    void OnPointerEnter(const PointerPtr&) override { Record(".enter"); }
    void OnPointerExit(const PointerPtr&) override { Record(".exit"); }
};

struct Touching : UiTest {
    Node& list = MakeNode<Image, DragRecorder>("list", &canvas, {400, 400});
    Node& button = MakeNode<Image, ClickRecorder>("button", &list, {100, 100});
    Finger finger;
};

TEST_F(Touching, ClickRequiresReleaseOnSameObject) {
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");
    finger.Press("Canvas/list/button");
    finger.MoveBy({4, 4});
    finger.Release();
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");
}

TEST_F(Touching, DragCancelsPressOfListButton) {
    finger.Press("Canvas/list/button");
    finger.MoveBy({0, 20}, 2.0 / 60);
    finger.Release();
    EXPECT_EQ(TakeEvents(), "button.down button.up list.begin list.drag list.drag list.end ");
}

TEST_F(Touching, DropIsReportedBeforeDragEndAndExit) {
    Node& area = MakeNode<Image, DropRecorder>("area", &canvas, {100, 100}, {300, 500});
    finger.Press("Canvas/list/button");
    finger.MoveTo(Finger::GetCenter(area), 0);
    TakeEvents();
    finger.Release();
    EXPECT_EQ(TakeEvents(), "area.drop list.end area.exit ");
}

TEST_F(Touching, TopmostTargetReceivesPress) {
    Node& coverImage = MakeNode<Image, ClickRecorder>("cover", &canvas, {100, 100});
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "cover.down cover.up cover.click ");
    coverImage.Get<Image>()->SetRaycastTarget(false);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");

    // An object with its own canvas can be drawn above the others.
    coverImage.Get<Image>()->SetRaycastTarget(true);
    auto& raised = button.Add<Canvas>();
    raised.SetOverridesSorting(true);
    raised.SetSortingOrder(5);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");
    Node& popups = CreateNode<Canvas>("popups");
    popups.Get<Canvas>()->SetSortingLayer("HUD");
    MakeNode<Image>("popup", &popups, {200, 200});
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "");
    popups.Add<CanvasGroup>().SetBlocksRaycasts(false);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");
    MakeNode<Mask>("mask", &canvas, {10, 10});
}

TEST_F(Touching, EqualCanvasesAreOrderedByHierarchy) {
    Node& lowerCanvas = CreateNode<Canvas>("low");
    Node& upperCanvas = CreateNode<Canvas>("high");
    MakeNode<Image, ClickRecorder>("first", &lowerCanvas, {200, 200});
    MakeNode<Image, ClickRecorder>("second", &upperCanvas, {200, 200});
    lowerCanvas.SetActive(false);
    lowerCanvas.SetActive(true);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "second.down second.up second.click ");
    lowerCanvas.SetSiblingIndex(10);
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "first.down first.up first.click ");
}

TEST_F(Touching, ToggleSwitchedOnWhileHiddenTurnsOthersOff) {
    canvas.SetActive(false);
    auto& group = canvas.Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i)
        toggles.push_back(&MakeNode("toggle", &canvas, {9, 9}).Add<Toggle>());
    toggles[0]->SetIsOn(true);
    for (Toggle* toggle : toggles) toggle->SetGroup(&group);
    toggles[2]->SetIsOn(true);
    canvas.SetActive(true);
    app.AdvanceFrame();
    EXPECT_FALSE(toggles[0]->IsOn());
    EXPECT_EQ(group.ActiveToggle(), toggles[2]);
}

TEST_F(Touching, MaskedObjectsIgnoreTouches) {
    Node& window = MakeNode<Mask>("window", &canvas, {100, 100}, {0, 400});
    Node& hidden = MakeNode<Image, ClickRecorder>("hidden", &window, {100, 100}, {0, 120});
    finger.Tap(hidden);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Touching, FingersAndMouseAreTrackedSeparately) {
    Finger second(2);
    auto& events = Service<EventSystem>();
    finger.Press("Canvas/list/button");
    second.Press({10, 10});
    EXPECT_EQ(Service<Input>().Touches().size(), 2u);
    EXPECT_TRUE(events.IsPointerOverUi(0));
    EXPECT_FALSE(events.IsPointerOverUi(1));
    finger.Release();
    auto& input = Service<Input>();
    input.Press(Finger::GetCenter(button), 5);
    app.AdvanceFrame();
    input.Press({10, 10});
    app.AdvanceFrame();
    EXPECT_FALSE(events.IsPointerOverUi(-1))
        << "the mouse is tracked separately from the first finger";
    input.Release({10, 10});
    input.Release(Finger::GetCenter(button), 5);
    second.Release();
    app.RunFor(0.1);

    input.Press(Finger::GetCenter(button));
    input.Release(Finger::GetCenter(button));
    app.AdvanceFrame();
    EXPECT_TRUE(input.IsMouseDown() && input.WasMousePressed());
    EXPECT_EQ(input.Touches().at(0).fingerId, 0);
    EXPECT_TRUE(events.IsPointerOverUi(0) && events.IsPointerOverUi(-1));
    app.AdvanceFrame();
    EXPECT_TRUE(input.WasMouseReleased());
    EXPECT_EQ(input.Touches().at(0).phase, Touch::Phase::Ended);
    app.AdvanceFrame();
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_FALSE(events.IsPointerOverUi(0));
}

TEST_F(Touching, CancelledTouchesAreReleased) {
    auto& input = Service<Input>();
    const Vector2 position = Finger::GetCenter(button);
    for (const int64_t source : {int64_t{5}, Input::mouseSource}) input.Press(position, source);
    app.AdvanceFrame();
    input.CancelAllTouches();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_EQ(TakeEvents(), "button.down button.down button.up button.up ");
    finger.Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ");
}

TEST_F(Touching, QuickDragStartsAtPressPosition) {
    auto& input = Service<Input>();
    const Vector2 position = Finger::GetCenter(button);
    input.Press(position);
    input.Move(position + Vector2(300, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "button.down ");
    EXPECT_EQ(input.MousePosition(), position);
    input.Release(position + Vector2(300, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "button.up list.begin list.drag ")
        << "the drag continues at the finger's last position";
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "list.end ");
    app.RunFor(1);
    input.Press(position);
    app.AdvanceFrame();
    input.Release(position + Vector2(3, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click ") << "a tap may move slightly";
    app.RunFor(1);
    input.Press(position);
    app.AdvanceFrame();
    input.Release(position + Vector2(15, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "button.down button.up list.begin list.drag list.end ")
        << "a short drag doesn't need another frame";
}

TEST_F(Touching, ExcessTapsAreDroppedAtLowFrameRate) {
    auto& input = Service<Input>();
    const Vector2 position = Finger::GetCenter(button);
    for (int i = 0; i < 10; ++i) {
        input.Press(position);
        input.Release(position);
    }
    app.RunFor(1);
    const std::string tapEvents = "button.down button.up button.click ";
    EXPECT_EQ(TakeEvents(), tapEvents + tapEvents + tapEvents);
}

TEST_F(Touching, DoubleClickHitsOnlyItsFirstTarget) {
    Node& coverImage = MakeNode<Image, SingleTapRecorder>("cover", &canvas, {200, 200});
    // The taps land on either side of the button's centre.
    const Vector2 position = Finger::GetCenter(button) - Vector2(35, 0);
    const auto tapAfter = [&](double pause, Vector2 offset = Vector2(0)) {
        app.RunFor(pause);
        finger.TapImmediately(position + offset);
        return TakeEvents();
    };
    const std::string once = "cover.down cover.up cover.click ";
    EXPECT_EQ(tapAfter(0), once);
    EXPECT_EQ(tapAfter(0.3), "");
    EXPECT_EQ(tapAfter(0.1), once) << "the delay starts at the last accepted tap";
    coverImage.SetActive(false);
    EXPECT_EQ(tapAfter(0.1), "");
    EXPECT_EQ(tapAfter(0, {50, 0}), "") << "the second click may be slightly off";
    EXPECT_NE(tapAfter(0, {70, 0}), "") << "a click further away is meant for another target";
    EXPECT_NE(tapAfter(0.1, {70, 0}), "") << "this target accepts every tap";

    // The world receives taps that don't hit the interface.
    const auto reachesWorld = [&] {
        finger.Press(position);
        const bool hasReachedWorld = !Service<EventSystem>().IsPointerOverUi(0);
        finger.Release();
        return hasReachedWorld;
    };
    coverImage.SetActive(true);
    EXPECT_EQ(tapAfter(1), once);
    canvas.SetActive(false);
    EXPECT_FALSE(reachesWorld());
    app.RunFor(0.4);
    EXPECT_TRUE(reachesWorld() && reachesWorld());
    canvas.SetActive(true);
    EXPECT_EQ(tapAfter(0.1), "") << "the interface appeared while the player was tapping balls";
    finger.Tap(position);
    EXPECT_EQ(TakeEvents(), once) << "a slower tap is intentional";
}

TEST_F(Touching, DoubleClickDistanceIgnoresScreenHeight) {
    Service<Screen>().Resize({704, 1600});
    const Node& target = MakeNode<Image, SingleTapRecorder>("calm", &canvas, {200, 200});
    const Vector2 position = Finger::GetCenter(target) - Vector2(35, 0);
    finger.TapImmediately(position);
    TakeEvents();
    finger.TapImmediately(position + Vector2(70, 0));
    EXPECT_NE(TakeEvents(), "");
}

TEST_F(Touching, NewPopupIgnoresAccidentalTaps) {
    Node& popup = MakeNode<Image, ClickRecorder>("popup", &canvas, {400, 400});
    const Node& other = MakeNode<Image, ClickRecorder>("other", &canvas, {100, 100}, {0, 300});
    const Vector2 popupPosition = Finger::GetCenter(popup) - Vector2(35, 0),
                  otherPosition = Finger::GetCenter(other);
    constexpr double shortPause = 0.25, longPause = 0.45;
    const struct {
        const char* description;
        std::optional<Vector2> previousTap;
        /// Seconds between the popup's appearance and the tap.
        double pause;
        bool isAccepted;
        std::optional<Vector2> immediateTap = {};
    } cases[] = {
        {"nobody has tapped before", {}, shortPause, false},
        {"it has been seen", {}, longPause, true},
        {"the finger has tapped on", popupPosition, shortPause, false},
        {"the finger has tapped on and looked", popupPosition, longPause, true},
        {"the finger has moved there", otherPosition, shortPause, true},
        {"it has moved from the next button", popupPosition + Vector2(70, 0), shortPause, true},
        {"a double click is seldom in one place", popupPosition + Vector2(50, 0), shortPause,
         false},
        {"nobody moves that fast", otherPosition, 0.1, false},
        {"the finger was there before the popup could be seen", otherPosition, shortPause, false,
         popupPosition}};
    for (const auto& [description, previousTap, pause, isAccepted, immediateTap] : cases) {
        popup.SetActive(false);
        app.RunFor(1);
        // A drag doesn't count as a tap, and resets the previous one.
        finger.Press(popupPosition);
        finger.MoveBy({0, 30});
        finger.Release();
        if (previousTap) finger.Tap(*previousTap);
        popup.SetActive(true);
        Service<EventSystem>().PushFocusLayer(popup);
        if (immediateTap) finger.TapImmediately(*immediateTap);
        TakeEvents();
        app.RunFor(pause);
        finger.TapImmediately(popupPosition);
        EXPECT_EQ(TakeEvents() != "", isAccepted) << description;
    }
}

TEST_F(Touching, RevealedPopupIgnoresImmediateTaps) {
    Node& popup = MakeNode<Image, SingleTapRecorder>("popup", &canvas, {400, 400});
    Service<EventSystem>().PushFocusLayer(popup);
    app.RunFor(1);
    for (const auto& [pause, isAccepted] : {std::pair(0.36, false), {0.42, true}}) {
        Node& message = MakeNode<Image, SingleTapRecorder>("message", &canvas, {400, 400});
        Service<EventSystem>().PushFocusLayer(message);
        finger.Tap(message);
        message.Destroy();
        TakeEvents();
        app.RunFor(pause);
        finger.TapImmediately(Finger::GetCenter(popup));
        EXPECT_EQ(TakeEvents() != "", isAccepted) << pause;
    }
}

TEST_F(Touching, ObjectDestroyedByClickStaysValidDuringFrame) {
    Node& closeButton = MakeNode<Image, Button>("closer", &canvas, {50, 50}, {0, 400});
    const Ref<Node> buttonRef = &closeButton;
    auto& clicked = closeButton.Get<Button>()->Clicked;
    const auto destroySubscription = clicked.Subscribe([&] { closeButton.Destroy(); });
    std::string readName;
    const auto second = clicked.Subscribe([&] { readName = closeButton.Name(); });
    finger.Press(Finger::GetCenter(closeButton));
    Service<Input>().Release(Finger::GetCenter(closeButton), 1);
    struct FrameObserver : Component {
        void OnFrame() override { wasAlive = static_cast<bool>(target); }
        Ref<Node> target;
        bool wasAlive = false;
    };
    auto& observer = canvas.Add<FrameObserver>();
    observer.target = buttonRef;
    app.AdvanceFrame();
    EXPECT_EQ(readName, "closer");
    EXPECT_TRUE(observer.wasAlive);
    EXPECT_FALSE(buttonRef);
}

TEST_F(Touching, ResizingWindowDoesNotInterruptDrag) {
    finger.Press("Canvas/list/button");
    finger.MoveBy({0, 30}, 0);
    Service<Screen>().Resize({1080, 1920});
    TakeEvents();
    finger.MoveBy({0, 30}, 0);
    finger.Release();
    EXPECT_EQ(TakeEvents(), "list.drag list.end ");
}

struct Scrolling : UiTest {
    Scrolling() {
        auto& scroll = *area.Get<ScrollArea>();
        rect.SetPivot({0.5f, 1});
        rect.SetAnchors({0.5f, 1}, {0.5f, 1});
        rect.SetAnchoredPosition({0, 0});
        scroll.SetContent(&rect);
    }
    /// Starts a drag by exceeding the drag threshold. The content follows the finger from this
    /// point, not from where it was pressed.
    void BeginDrag() {
        finger.Press("Canvas/area");
        finger.MoveBy({0, 10}, 0);
    }
    float GetScrollPosition() const { return rect.AnchoredPosition().y; }

    Node& area = MakeNode<Image, ScrollArea>("area", &canvas, {500, 1000});
    Node& content = MakeNode("content", &area, {500, 3000});
    RectTransform& rect = *RectTransform::Of(&content);
    Finger finger;
};

TEST_F(Scrolling, OverscrollResistsAndSpringsBack) {
    BeginDrag();
    finger.MoveBy({0, -300}, 0);
    EXPECT_NEAR(GetScrollPosition(), -141.63, 0.01);
    finger.MoveBy({0, 52}, 0);
    EXPECT_NEAR(GetScrollPosition(), -120.03, 0.01);
    finger.Release();
    app.RunFor(1);
    EXPECT_NEAR(GetScrollPosition(), 0, 0.5);
}

TEST_F(Scrolling, MouseWheelScrollsByRowWithoutClicking) {
    area.Add<ClickRecorder>();
    auto& scroll = *area.Get<ScrollArea>();
    auto& input = Service<Input>();
    input.Move(Finger::GetCenter(area));
    const auto scrollWheel = [&](Vector2 notches, int count = 1) {
        const Vector2 start = rect.AnchoredPosition();
        for (int i = 0; i < count; ++i) {
            input.Scroll(notches);
            app.AdvanceFrame();
        }
        app.RunFor(3);
        return rect.AnchoredPosition() - start;
    };
    constexpr float row = 160, tolerance = 25;
    EXPECT_NEAR(scrollWheel({0, -1}).y, row, tolerance);
    EXPECT_NEAR(scrollWheel({0, -0.1f}, 10).y, row, tolerance);
    EXPECT_NEAR(scrollWheel({0, 1}).y, -row, tolerance);
    EXPECT_EQ(scrollWheel({1, 0}), Vector2(0));
    scrollWheel({0, -1}, 40);
    EXPECT_NEAR(GetScrollPosition(), 2000, 0.5);

    scroll.SetVertical(false);
    scroll.SetHorizontal(true);
    EXPECT_EQ(scrollWheel({0, -1}), Vector2(0)) << "the whole content is visible";
    rect.SetSizeDelta({2000, 3000});
    scrollWheel({0, 1}, 40);
    EXPECT_NEAR(scrollWheel({0, -1}).x, -row, tolerance);
    EXPECT_NEAR(scrollWheel({1, 0}).x, -row, tolerance);
    MakeNode<Image>("popup", &canvas, {50, 50});
    EXPECT_EQ(scrollWheel({0, -1}), Vector2(0)) << "another object covers it";
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Scrolling, SecondFingerDoesNotScroll) {
    BeginDrag();
    finger.MoveBy({0, 200}, 0);
    Finger second(2);
    second.Press({352, 300});
    second.MoveBy({0, 400}, 0);
    finger.MoveBy({0, 1}, 0);
    EXPECT_NEAR(GetScrollPosition(), 201, 0.01);
    second.Release();
    finger.MoveBy({0, 9}, 0);
    EXPECT_NEAR(GetScrollPosition(), 210, 0.01);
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
    auto& input = Service<Input>();
    const auto flick = [&](int frames) {
        const double frame = 0.1 / frames;
        const Vector2 start = Finger::GetCenter(area), offset(0, 200);
        rect.SetAnchoredPosition({0, 0});
        input.Press(start);
        for (int i = 1; i <= frames; ++i) {
            app.AdvanceFrame(frame);
            input.Move(start + offset * (static_cast<float>(i) / static_cast<float>(frames)));
        }
        input.Release(start + offset);
        app.AdvanceFrame(frame);
        app.RunFor(3);
        return GetScrollPosition();
    };
    const float expectedDistance = flick(24);
    EXPECT_GT(expectedDistance, 500);
    EXPECT_NEAR(flick(2), expectedDistance, expectedDistance / 20);
}

TEST_F(Scrolling, ResizingWindowKeepsScrollPosition) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    Service<Screen>().Resize({352, 627});
    finger.MoveBy({0, 1}, 0);
    EXPECT_NEAR(GetScrollPosition(), 300, 0.01);
    finger.MoveBy({0, 50}, 0);
    EXPECT_NEAR(GetScrollPosition(), 400, 0.01);

    // The same applies between the press and the start of the drag.
    finger.Release();
    finger.Press("Canvas/area");
    const float previousPosition = GetScrollPosition();
    Service<Screen>().Resize({704, 1254});
    finger.MoveBy({0, 20}, 0);
    EXPECT_NEAR(GetScrollPosition(), previousPosition, 0.01);
}

TEST_F(Scrolling, DisablingScrollAreaEndsDrag) {
    auto& scroll = *area.Get<ScrollArea>();
    BeginDrag();
    finger.MoveBy({0, 100}, 0);
    scroll.SetEnabled(false);
    finger.MoveBy({0, 100}, 0);
    scroll.SetEnabled(true);
    finger.MoveBy({0, 100}, 0);
    finger.Release();
    app.RunFor(0.5);
    EXPECT_NEAR(GetScrollPosition(), 100, 0.01);
}

}  // namespace
}  // namespace ruvo::host
