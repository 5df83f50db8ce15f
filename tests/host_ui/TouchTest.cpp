#include <glm/geometric.hpp>

#include "host/device/Input.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// Logs the events that an object receives.
struct Scribe : Component {
    void Write(const char* event) { Service<std::string>() += GetNode().Name() + event + " "; }
};

std::string TakeDiary() {
    return std::exchange(Service<std::string>(), "");
}

struct PressScribe : Scribe, PointerDownHandler, PointerUpHandler, PointerClickHandler {
    void OnPointerDown(const PointerPtr&) override { Write(".down"); }
    void OnPointerUp(const PointerPtr&) override { Write(".up"); }
    void OnPointerClick(const PointerPtr&) override { Write(".click"); }
    bool AcceptsDoubleTaps() const override { return true; }
};
/// Treats a double click as a single tap.
struct CalmScribe : PressScribe {
    bool AcceptsDoubleTaps() const override { return false; }
};
struct DragScribe : Scribe, DragHandler, BeginDragHandler, EndDragHandler {
    void OnBeginDrag(const PointerPtr&) override { Write(".begin"); }
    void OnDrag(const PointerPtr&) override { Write(".drag"); }
    void OnEndDrag(const PointerPtr&) override { Write(".end"); }
};
struct AreaScribe : Scribe, DropHandler, PointerEnterHandler, PointerExitHandler {
    void OnDrop(const PointerPtr&) override { Write(".drop"); }
    void OnPointerEnter(const PointerPtr&) override { Write(".enter"); }
    void OnPointerExit(const PointerPtr&) override { Write(".exit"); }
};

struct Touching : Interface {
    Node& list = Make<Image, DragScribe>("list", &canvas, {400, 400});
    Node& button = Make<Image, PressScribe>("button", &list, {100, 100});
    Finger finger;
};

TEST_F(Touching, ClickRequiresReleaseOnSameObject) {
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");
    finger.Press("Canvas/list/button");
    finger.MoveBy({4, 4});
    finger.Release();
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");
}

TEST_F(Touching, DragCancelsPressOfListButton) {
    finger.Press("Canvas/list/button");
    finger.MoveBy({0, 20}, 2.0 / 60);
    finger.Release();
    EXPECT_EQ(TakeDiary(), "button.down button.up list.begin list.drag list.drag list.end ");
}

TEST_F(Touching, DropPrecedesEndOfDragAndExit) {
    Node& area = Make<Image, AreaScribe>("area", &canvas, {100, 100}, {300, 500});
    finger.Press("Canvas/list/button");
    finger.MoveTo(Finger::GetCenter(area), 0);
    TakeDiary();
    finger.Release();
    EXPECT_EQ(TakeDiary(), "area.drop list.end area.exit ");
}

TEST_F(Touching, TheTopmostTargetGetsThePress) {
    Node& cover = Make<Image, PressScribe>("cover", &canvas, {100, 100});
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "cover.down cover.up cover.click ");
    cover.Get<Image>()->SetRaycastTarget(false);
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");

    // An object with its own canvas can be drawn above the others.
    cover.Get<Image>()->SetRaycastTarget(true);
    auto& raised = button.Add<Canvas>();
    raised.SetOverridesSorting(true);
    raised.SetSortingOrder(5);
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");
    Node& popups = CreateNode<Canvas>("popups");
    popups.Get<Canvas>()->SetSortingLayer("HUD");
    Make<Image>("popup", &popups, {200, 200});
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "");
    popups.Add<CanvasGroup>().SetBlocksRaycasts(false);
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");
    Make<Mask>("mask", &canvas, {10, 10});
}

TEST_F(Touching, EqualCanvasesAreOrderedByHierarchy) {
    Node& low = CreateNode<Canvas>("low");
    Node& high = CreateNode<Canvas>("high");
    Make<Image, PressScribe>("first", &low, {200, 200});
    Make<Image, PressScribe>("second", &high, {200, 200});
    low.SetActive(false);
    low.SetActive(true);
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "second.down second.up second.click ");
    low.SetSiblingIndex(10);
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "first.down first.up first.click ");
}

TEST_F(Touching, ToggleSetWhileHiddenTurnsOthersOff) {
    canvas.SetActive(false);
    auto& group = canvas.Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i) toggles.push_back(&Make("toggle", &canvas, {9, 9}).Add<Toggle>());
    toggles[0]->SetIsOn(true);
    for (Toggle* toggle : toggles) toggle->SetGroup(&group);
    toggles[2]->SetIsOn(true);
    canvas.SetActive(true);
    app.AdvanceFrame();
    EXPECT_FALSE(toggles[0]->IsOn());
    EXPECT_EQ(group.ActiveToggle(), toggles[2]);
}

TEST_F(Touching, MaskedObjectsIgnoreTouches) {
    Node& window = Make<Mask>("window", &canvas, {100, 100}, {0, 400});
    Node& hidden = Make<Image, PressScribe>("hidden", &window, {100, 100}, {0, 120});
    finger.Tap(hidden);
    EXPECT_EQ(TakeDiary(), "");
}

TEST_F(Touching, FingersAndMouseAreTrackedSeparately) {
    Finger second(2);
    auto& events = Service<EventSystem>();
    finger.Press("Canvas/list/button");
    second.Press({10, 10});
    EXPECT_EQ(Service<Input>().Touches().size(), 2u);
    EXPECT_TRUE(events.IsOverUi(0));
    EXPECT_FALSE(events.IsOverUi(1));
    finger.Release();
    auto& input = Service<Input>();
    input.Press(Finger::GetCenter(button), 5);
    app.AdvanceFrame();
    input.Press({10, 10});
    app.AdvanceFrame();
    EXPECT_FALSE(events.IsOverUi(-1)) << "the mouse is tracked separately from the first finger";
    input.Release({10, 10});
    input.Release(Finger::GetCenter(button), 5);
    second.Release();
    app.RunFor(0.1);

    input.Press(Finger::GetCenter(button));
    input.Release(Finger::GetCenter(button));
    app.AdvanceFrame();
    EXPECT_TRUE(input.IsMouseDown() && input.WasMousePressed());
    EXPECT_EQ(input.Touches().at(0).fingerId, 0);
    EXPECT_TRUE(events.IsOverUi(0) && events.IsOverUi(-1));
    app.AdvanceFrame();
    EXPECT_TRUE(input.WasMouseReleased());
    EXPECT_EQ(input.Touches().at(0).phase, Touch::Phase::Ended);
    app.AdvanceFrame();
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_FALSE(events.IsOverUi(0));
}

TEST_F(Touching, CancelledTouchesAreReleased) {
    auto& input = Service<Input>();
    const Vector2 place = Finger::GetCenter(button);
    for (const int64_t source : {int64_t{5}, Input::mouseSource}) input.Press(place, source);
    app.AdvanceFrame();
    input.CancelAll();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_EQ(TakeDiary(), "button.down button.down button.up button.up ");
    finger.Tap(button);
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ");
}

TEST_F(Touching, QuickDragPressesAtItsStart) {
    auto& input = Service<Input>();
    const Vector2 place = Finger::GetCenter(button);
    input.Press(place);
    input.Move(place + Vector2(300, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "button.down ");
    EXPECT_EQ(input.MousePosition(), place);
    input.Release(place + Vector2(300, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "button.up list.begin list.drag ")
        << "the drag continues at the finger's last position";
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "list.end ");
    app.RunFor(1);
    input.Press(place);
    app.AdvanceFrame();
    input.Release(place + Vector2(3, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "button.down button.up button.click ") << "a tap may move slightly";
    app.RunFor(1);
    input.Press(place);
    app.AdvanceFrame();
    input.Release(place + Vector2(15, 0));
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "button.down button.up list.begin list.drag list.end ")
        << "a short drag doesn't need another frame";
}

TEST_F(Touching, SlowGameDropsExcessTaps) {
    auto& input = Service<Input>();
    const Vector2 place = Finger::GetCenter(button);
    for (int i = 0; i < 10; ++i) {
        input.Press(place);
        input.Release(place);
    }
    app.RunFor(1);
    const std::string tap = "button.down button.up button.click ";
    EXPECT_EQ(TakeDiary(), tap + tap + tap);
}

TEST_F(Touching, DoubleClickHitsOnlyItsFirstTarget) {
    Node& cover = Make<Image, CalmScribe>("cover", &canvas, {200, 200});
    // The taps land on either side of the button's centre.
    const Vector2 place = Finger::GetCenter(button) - Vector2(35, 0);
    const auto tap = [&](double pause, Vector2 aside = Vector2(0)) {
        app.RunFor(pause);
        finger.TapImmediately(place + aside);
        return TakeDiary();
    };
    const std::string once = "cover.down cover.up cover.click ";
    EXPECT_EQ(tap(0), once);
    EXPECT_EQ(tap(0.3), "");
    EXPECT_EQ(tap(0.1), once) << "the delay starts at the last accepted tap";
    cover.SetActive(false);
    EXPECT_EQ(tap(0.1), "");
    EXPECT_EQ(tap(0, {50, 0}), "") << "the second click may be slightly off";
    EXPECT_NE(tap(0, {70, 0}), "") << "a click further away is meant for another target";
    EXPECT_NE(tap(0.1, {70, 0}), "") << "this target accepts every tap";

    // The world receives taps that don't hit the interface.
    const auto reachesWorld = [&] {
        finger.Press(place);
        const bool reaches = !Service<EventSystem>().IsOverUi(0);
        finger.Release();
        return reaches;
    };
    cover.SetActive(true);
    EXPECT_EQ(tap(1), once);
    canvas.SetActive(false);
    EXPECT_FALSE(reachesWorld());
    app.RunFor(0.4);
    EXPECT_TRUE(reachesWorld() && reachesWorld());
    canvas.SetActive(true);
    EXPECT_EQ(tap(0.1), "") << "the interface appeared while the player was tapping balls";
    finger.Tap(place);
    EXPECT_EQ(TakeDiary(), once) << "a slower tap is intentional";
}

TEST_F(Touching, DoubleClickDistanceIgnoresScreenHeight) {
    Service<Screen>().Resize({704, 1600});
    const Node& calm = Make<Image, CalmScribe>("calm", &canvas, {200, 200});
    const Vector2 place = Finger::GetCenter(calm) - Vector2(35, 0);
    finger.TapImmediately(place);
    TakeDiary();
    finger.TapImmediately(place + Vector2(70, 0));
    EXPECT_NE(TakeDiary(), "");
}

TEST_F(Touching, NewPopupIgnoresTapsUntilSeen) {
    Node& popup = Make<Image, PressScribe>("popup", &canvas, {400, 400});
    const Node& other = Make<Image, PressScribe>("other", &canvas, {100, 100}, {0, 300});
    const Vector2 place = Finger::GetCenter(popup) - Vector2(35, 0),
                  aside = Finger::GetCenter(other);
    constexpr double gone = 0.25, seen = 0.45;
    const struct {
        const char* what;
        std::optional<Vector2> before;
        /// The time from the popup's appearance to the tap, in seconds, and whether the popup
        /// receives the tap.
        double pause;
        bool isHeard;
        std::optional<Vector2> tooEarly = {};
    } cases[] = {
        {"nobody has tapped before", {}, gone, false},
        {"it has been seen", {}, seen, true},
        {"the finger has tapped on", place, gone, false},
        {"the finger has tapped on and looked", place, seen, true},
        {"the finger has moved there", aside, gone, true},
        {"it has moved from the next button", place + Vector2(70, 0), gone, true},
        {"a double click is seldom in one place", place + Vector2(50, 0), gone, false},
        {"nobody moves that fast", aside, 0.1, false},
        {"the finger was there before the popup could be seen", aside, gone, false, place}};
    for (const auto& [what, before, pause, isHeard, tooEarly] : cases) {
        popup.SetActive(false);
        app.RunFor(1);
        // A drag doesn't count as a tap, and resets the previous one.
        finger.Press(place);
        finger.MoveBy({0, 30});
        finger.Release();
        if (before) finger.Tap(*before);
        popup.SetActive(true);
        Service<EventSystem>().PushFocusLayer(popup);
        if (tooEarly) finger.TapImmediately(*tooEarly);
        TakeDiary();
        app.RunFor(pause);
        finger.TapImmediately(place);
        EXPECT_EQ(TakeDiary() != "", isHeard) << what;
    }
}

TEST_F(Touching, UncoveredPopupIgnoresImmediateTaps) {
    Node& popup = Make<Image, CalmScribe>("popup", &canvas, {400, 400});
    Service<EventSystem>().PushFocusLayer(popup);
    app.RunFor(1);
    for (const auto& [pause, isHeard] : {std::pair(0.36, false), {0.42, true}}) {
        Node& message = Make<Image, CalmScribe>("message", &canvas, {400, 400});
        Service<EventSystem>().PushFocusLayer(message);
        finger.Tap(message);
        message.Destroy();
        TakeDiary();
        app.RunFor(pause);
        finger.TapImmediately(Finger::GetCenter(popup));
        EXPECT_EQ(TakeDiary() != "", isHeard) << pause;
    }
}

TEST_F(Touching, ObjectDestroyedInClickStaysReadable) {
    Node& closer = Make<Image, Button>("closer", &canvas, {50, 50}, {0, 400});
    const Ref<Node> kept = &closer;
    auto& clicked = closer.Get<Button>()->Clicked;
    const auto first = clicked.Subscribe([&] { closer.Destroy(); });
    std::string read;
    const auto second = clicked.Subscribe([&] { read = closer.Name(); });
    finger.Press(Finger::GetCenter(closer));
    Service<Input>().Release(Finger::GetCenter(closer), 1);
    struct Watcher : Component {
        void OnFrame() override { isThere = static_cast<bool>(target); }
        Ref<Node> target;
        bool isThere = false;
    };
    auto& watcher = canvas.Add<Watcher>();
    watcher.target = kept;
    app.AdvanceFrame();
    EXPECT_EQ(read, "closer");
    EXPECT_TRUE(watcher.isThere);
    EXPECT_FALSE(kept);
}

TEST_F(Touching, ResizingWindowKeepsTheDrag) {
    finger.Press("Canvas/list/button");
    finger.MoveBy({0, 30}, 0);
    Service<Screen>().Resize({1080, 1920});
    TakeDiary();
    finger.MoveBy({0, 30}, 0);
    finger.Release();
    EXPECT_EQ(TakeDiary(), "list.drag list.end ");
}

struct Scrolling : Interface {
    Scrolling() {
        auto& scroll = *area.Get<ScrollArea>();
        rect.SetPivot({0.5f, 1});
        rect.SetAnchors({0.5f, 1}, {0.5f, 1});
        rect.SetAnchoredPosition({0, 0});
        scroll.SetContent(&rect);
    }
    /// Starts a drag. The content follows the finger from this point, not from where it was
    /// pressed.
    void BeginDrag() {
        finger.Press("Canvas/area");
        finger.MoveBy({0, 10}, 0);
    }
    float Place() const { return rect.AnchoredPosition().y; }

    Node& area = Make<Image, ScrollArea>("area", &canvas, {500, 1000});
    Node& content = Make("content", &area, {500, 3000});
    RectTransform& rect = *RectTransform::Of(&content);
    Finger finger;
};

TEST_F(Scrolling, OverscrollResistsAndSpringsBack) {
    BeginDrag();
    finger.MoveBy({0, -300}, 0);
    EXPECT_NEAR(Place(), -141.63, 0.01);
    finger.MoveBy({0, 52}, 0);
    EXPECT_NEAR(Place(), -120.03, 0.01);
    finger.Release();
    app.RunFor(1);
    EXPECT_NEAR(Place(), 0, 0.5);
}

TEST_F(Scrolling, WheelScrollsByRowsWithoutTapping) {
    area.Add<PressScribe>();
    auto& scroll = *area.Get<ScrollArea>();
    auto& input = Service<Input>();
    input.Move(Finger::GetCenter(area));
    const auto turn = [&](Vector2 notches, int times = 1) {
        const Vector2 start = rect.AnchoredPosition();
        for (int i = 0; i < times; ++i) {
            input.Scroll(notches);
            app.AdvanceFrame();
        }
        app.RunFor(3);
        return rect.AnchoredPosition() - start;
    };
    constexpr float row = 160, tolerance = 25;
    EXPECT_NEAR(turn({0, -1}).y, row, tolerance);
    EXPECT_NEAR(turn({0, -0.1f}, 10).y, row, tolerance);
    EXPECT_NEAR(turn({0, 1}).y, -row, tolerance);
    EXPECT_EQ(turn({1, 0}), Vector2(0));
    turn({0, -1}, 40);
    EXPECT_NEAR(Place(), 2000, 0.5);

    scroll.SetVertical(false);
    scroll.SetHorizontal(true);
    EXPECT_EQ(turn({0, -1}), Vector2(0)) << "the whole content is visible";
    rect.SetSizeDelta({2000, 3000});
    turn({0, 1}, 40);
    EXPECT_NEAR(turn({0, -1}).x, -row, tolerance);
    EXPECT_NEAR(turn({1, 0}).x, -row, tolerance);
    Make<Image>("popup", &canvas, {50, 50});
    EXPECT_EQ(turn({0, -1}), Vector2(0)) << "another object covers it";
    EXPECT_EQ(TakeDiary(), "");
}

TEST_F(Scrolling, SecondFingerDoesNotScroll) {
    BeginDrag();
    finger.MoveBy({0, 200}, 0);
    Finger second(2);
    second.Press({352, 300});
    second.MoveBy({0, 400}, 0);
    finger.MoveBy({0, 1}, 0);
    EXPECT_NEAR(Place(), 201, 0.01);
    second.Release();
    finger.MoveBy({0, 9}, 0);
    EXPECT_NEAR(Place(), 210, 0.01);
}

TEST_F(Scrolling, ContinuesByInertiaUntilTouched) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    EXPECT_NEAR(Place(), 300, 0.01);
    finger.Release();
    app.RunFor(0.2);
    EXPECT_GT(Place(), 350);
    finger.Press("Canvas/area");
    const float stopped = Place();
    app.RunFor(0.2);
    EXPECT_EQ(Place(), stopped);
    finger.Release();
    // Code can still move the content, and nothing moves it back.
    rect.SetAnchoredPosition({0, 1000});
    app.RunFor(0.2);
    EXPECT_EQ(Place(), 1000);
}

TEST_F(Scrolling, FlickDistanceIsIndependentOfFrameRate) {
    auto& input = Service<Input>();
    const auto flick = [&](int frames) {
        const double frame = 0.1 / frames;
        const Vector2 start = Finger::GetCenter(area), way(0, 200);
        rect.SetAnchoredPosition({0, 0});
        input.Press(start);
        for (int i = 1; i <= frames; ++i) {
            app.AdvanceFrame(frame);
            input.Move(start + way * (static_cast<float>(i) / static_cast<float>(frames)));
        }
        input.Release(start + way);
        app.AdvanceFrame(frame);
        app.RunFor(3);
        return Place();
    };
    const float usual = flick(24);
    EXPECT_GT(usual, 500);
    EXPECT_NEAR(flick(2), usual, usual / 20);
}

TEST_F(Scrolling, ResizingWindowKeepsScrollPosition) {
    BeginDrag();
    finger.MoveBy({0, 300}, 0.2);
    Service<Screen>().Resize({352, 627});
    finger.MoveBy({0, 1}, 0);
    EXPECT_NEAR(Place(), 300, 0.01);
    finger.MoveBy({0, 50}, 0);
    EXPECT_NEAR(Place(), 400, 0.01);

    // The same applies between the press and the start of the drag.
    finger.Release();
    finger.Press("Canvas/area");
    const float place = Place();
    Service<Screen>().Resize({704, 1254});
    finger.MoveBy({0, 20}, 0);
    EXPECT_NEAR(Place(), place, 0.01);
}

TEST_F(Scrolling, DisablingDuringDragEndsIt) {
    auto& scroll = *area.Get<ScrollArea>();
    BeginDrag();
    finger.MoveBy({0, 100}, 0);
    scroll.SetEnabled(false);
    finger.MoveBy({0, 100}, 0);
    scroll.SetEnabled(true);
    finger.MoveBy({0, 100}, 0);
    finger.Release();
    app.RunFor(0.5);
    EXPECT_NEAR(Place(), 100, 0.01);
}

}  // namespace
}  // namespace ruvo::host
