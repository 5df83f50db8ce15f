#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/hud/UIBallPoolInputPanel.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo {
namespace {

using host::Node;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

/// A fixture with the ball panel and the board that it displays.
struct BallPanel : host::UiTest, IUiBallPoolInput {
    BallPanel() {
        RegisterComponents();
        // Lets the balls fall in the same way each time.
        Service<host::Random>().Seed(1);
        panel = host::CreateFromTemplate("Prefab/Battle/BallPanel", &canvas)
                    .Get<UIBallPoolInputPanel>();
        panel->SetListener(this);
        panel->ShowUI();
        board.SetBallRatio({1, 1, 1, 1, 1, 1});
        change = board.OnBallChanged.Subscribe([this](auto type, const BattleBalls& balls) {
            using enum BallPoolMgr::BallChangeType;
            switch (type) {
                case add:
                    events.push_back("add");
                    return panel->SpawnBall(balls);
                case remove:
                    events.push_back("remove");
                    return panel->RemoveCurrentBall(balls);
                case change:
                    events.push_back("change");
                    return panel->ChangeCurrentBall(balls);
            }
        });
    }

    void OnClickBall(int32_t uid, Vector2 screenPos) override {
        events.push_back("tap " + std::to_string(uid));
        tappedPosition = screenPos;
        board.OnBallClick(uid);
    }

    /// Fills the board, and waits until the balls are at rest.
    void FillBoard() {
        board.Init();
        app.RunFor(5);
        events.clear();
    }
    /// Returns balls with the UIDs 1 to `count`. The first ones are of the types fire, wood, ground
    /// and water.
    static BattleBalls MakeBalls(int32_t count) {
        BattleBalls balls;
        for (int32_t i = 0; i < count; ++i) balls.push_back({i + 1, i % 6 + 1});
        return balls;
    }
    /// Returns the names of the visible balls: their UIDs, or "fever" for a fever ball.
    std::vector<std::string> GetVisibleBallNames() const {
        std::vector<std::string> names;
        const Node& container = *panel->GetNode().Find("Container");
        for (int i = 0; i < container.ChildCount(); ++i) {
            if (container.Child(i).IsActive()) names.push_back(container.Child(i).Name());
        }
        return names;
    }
    Node& FindBall(const std::string& name) const {
        return *panel->GetNode().Find("Container/" + name);
    }
    std::vector<Vector2> GetBallPositions() const {
        std::vector<Vector2> positions;
        for (const std::string& ball : GetVisibleBallNames())
            positions.emplace_back(FindBall(ball).transform.Position());
        return positions;
    }
    /// Keeps the balls where they are.
    void DisablePhysics() const {
        panel->GetNode().Find("Container")->Get<host::Room2D>()->SetEnabled(false);
    }
    void DropBall(const std::string& name, Vector2 position) const {
        FindBall(name).Get<UIBattleBallCell>()->Drop(position);
    }
    std::vector<std::string> GetGlowingBallNames() const {
        std::vector<std::string> names = GetVisibleBallNames();
        std::erase_if(names,
                      [&](const auto& name) { return !FindBall(name).Find("Glow")->IsActive(); });
        return names;
    }

    /// Types of balls. See `Def::Command`.
    static constexpr int32_t fire = 1, wood = 2, ground = 3, water = 4, fever = -1;
    /// The number of balls that appear at the same time. The others wait in a queue.
    static constexpr int32_t batchSize = 6;
    /// Positions in the panel.
    static constexpr Vector2 insideTray{0, 0}, aboveTray{0, 250};

    UIBallPoolInputPanel* panel;
    BallPoolMgr board;
    Subscription change;
    std::vector<std::string> events;
    Vector2 tappedPosition{0};
};

TEST_F(BallPanel, BallsAppearInBatches) {
    panel->SpawnBall(MakeBalls(2 * batchSize + 3));
    EXPECT_THAT(GetVisibleBallNames(), SizeIs(batchSize));
    app.RunFor(UIBallPoolInputPanel::SpawnCooldown - 0.01);
    EXPECT_THAT(GetVisibleBallNames(), SizeIs(batchSize));
    app.RunFor(0.03);
    EXPECT_THAT(GetVisibleBallNames(), SizeIs(2 * batchSize));
    app.RunFor(UIBallPoolInputPanel::SpawnCooldown);
    EXPECT_THAT(GetVisibleBallNames(), SizeIs(2 * batchSize + 3));
}

TEST_F(BallPanel, BallsThatAreAlreadyKnownAreIgnored) {
    panel->SpawnBall(MakeBalls(batchSize + 1));
    panel->SpawnBall(MakeBalls(batchSize + 1));
    app.RunFor(1);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "2", "3", "4", "5", "6", "7"));
}

TEST_F(BallPanel, QueuedBallCanBeRemoved) {
    panel->SpawnBall(MakeBalls(batchSize + 2));
    panel->RemoveCurrentBall({{7, fire}});
    app.RunFor(1);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "2", "3", "4", "5", "6", "8"));
}

TEST_F(BallPanel, QueuedBallCanBeChanged) {
    panel->SpawnBall(MakeBalls(batchSize));
    panel->SpawnBall({{7, fire}});
    panel->ChangeCurrentBall({{7, water}});
    app.RunFor(1);
    EXPECT_EQ(FindBall("7").Get<UIBattleBallCell>()->CurrentBallId(), water);
}

TEST_F(BallPanel, BallsSettleInsideTray) {
    const Rect tray = host::RectTransform::Of(panel->GetNode().Find("Container"))->GetRect();
    const BattleBalls balls = MakeBalls(19);
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Service<host::Random>().Seed(seed);
        panel->SpawnBall(balls);
        app.RunFor(6);
        const std::vector<Vector2> positions = GetBallPositions();
        app.RunFor(0.5);
        const std::vector<Vector2> laterPositions = GetBallPositions();
        ASSERT_EQ(positions.size(), balls.size());
        for (std::size_t i = 0; i < positions.size(); ++i) {
            SCOPED_TRACE(testing::Message() << "ball " << i << ", random seed " << seed);
            EXPECT_TRUE(tray.Contains(positions[i]));
            host::ExpectNear(laterPositions[i], positions[i], 2);
        }
        panel->RemoveCurrentBall(balls);
    }
}

TEST_F(BallPanel, TappedBallIsReplaced) {
    FillBoard();
    constexpr int ballCount = 18;
    ASSERT_THAT(GetVisibleBallNames(), SizeIs(ballCount));
    const std::string tappedBall = GetVisibleBallNames()[6];

    host::Finger().Press(host::Finger::GetCenter(FindBall(tappedBall)));
    EXPECT_THAT(events, ElementsAre("tap " + tappedBall, "remove", "add"));
    EXPECT_THAT(GetVisibleBallNames(), SizeIs(ballCount));
    EXPECT_THAT(GetVisibleBallNames(), Not(Contains(tappedBall)));
}

TEST_F(BallPanel, HeldFingerDoesNotTapNextBall) {
    panel->SpawnBall(MakeBalls(2));
    DisablePhysics();
    DropBall("1", insideTray);
    DropBall("2", aboveTray);
    const Vector2 position = host::Finger::GetCenter(FindBall("1"));
    host::Finger finger;
    finger.Press(position);

    // The second ball falls under the finger.
    panel->RemoveCurrentBall({{1, fire}});
    DropBall("2", insideTray);
    app.RunFor(0.5);
    finger.Release();
    EXPECT_THAT(events, ElementsAre("tap 1"));

    finger.Press(position);
    EXPECT_THAT(events, ElementsAre("tap 1", "tap 2"));
}

TEST_F(BallPanel, TapBesideCentreReportsCentre) {
    panel->SpawnBall(MakeBalls(1));
    app.RunFor(2);
    const Vector2 center = host::Finger::GetCenter(FindBall("1"));
    constexpr Vector2 offset(9, -5);
    host::Finger().Press(center + offset);
    host::ExpectNear(tappedPosition, center, 1);
}

TEST_F(BallPanel, TapBetweenBallsSelectsNearestBall) {
    panel->SpawnBall(MakeBalls(2));
    DisablePhysics();
    // The balls are so close to each other that their touch areas overlap.
    DropBall("1", {-55, 0});
    DropBall("2", {55, 0});
    constexpr Vector2 referenceScreen(704, 1254), smallPhone(432, 960), largePhone(1080, 2400);
    for (const Vector2 screen : {referenceScreen, smallPhone, largePhone}) {
        Service<host::Screen>().Resize(screen);
        app.RunFor(0.1);
        const Vector2 left = host::Finger::GetCenter(FindBall("1"));
        const Vector2 right = host::Finger::GetCenter(FindBall("2"));
        events.clear();
        host::Finger().Tap(glm::mix(left, right, 0.49f));
        host::Finger().Tap(glm::mix(left, right, 0.51f));
        EXPECT_THAT(events, ElementsAre("tap 1", "tap 2"))
            << "on a screen that is " << screen.x << " pixels wide";
    }
}

TEST_F(BallPanel, BallsAboveTrayCannotBeTapped) {
    panel->SpawnBall(MakeBalls(1));
    DisablePhysics();
    DropBall("1", aboveTray);
    host::Finger().Tap(FindBall("1"));
    EXPECT_THAT(events, IsEmpty());

    DropBall("1", insideTray);
    host::Finger().Tap(FindBall("1"));
    EXPECT_THAT(events, ElementsAre("tap 1"));
}

TEST_F(BallPanel, HiddenBallsCannotBeTapped) {
    panel->SpawnBall(MakeBalls(1));
    DropBall("1", insideTray);
    app.RunFor(2);
    const Vector2 ballPosition = host::Finger::GetCenter(FindBall("1"));
    panel->HideUI();
    host::Finger().Press(ballPosition);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(BallPanel, HintedBallsGlowUntilPanelIsHidden) {
    panel->SpawnBall(MakeBalls(4));
    panel->RefreshHint(std::vector{wood, ground});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("2", "3"));
    panel->RefreshHint(std::vector{fire});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("1"));
    panel->HideUI();
    EXPECT_THAT(GetGlowingBallNames(), IsEmpty());
}

TEST_F(BallPanel, HintAppliesToNewBalls) {
    panel->RefreshHint(std::vector{wood, ground});
    panel->SpawnBall(MakeBalls(4));
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("2", "3"));
}

TEST_F(BallPanel, FeverBallGlowsWithoutHint) {
    panel->SpawnBall({{1, fire}, {2, fever}});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("fever"));
}

TEST_F(BallPanel, OnlyFeverBallGlowsIfItIsHinted) {
    panel->SpawnBall({{1, fire}, {2, fever}});
    panel->RefreshHint(std::vector{fire});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("1"));
    panel->RefreshFeverBall();
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("fever"));
}

TEST_F(BallPanel, FeverBallCanBeHidden) {
    panel->SpawnBall({{1, fire}, {2, fever}});
    panel->ActiveFeverBall(false);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1"));
    panel->ActiveFeverBall(true);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "fever"));
}

TEST_F(BallPanel, GlowFadesInAndOut) {
    panel->SpawnBall({{1, fever}});
    const auto& glow = *FindBall("fever").Find("Glow")->Get<host::Image>();
    constexpr double fade = 0.5;
    app.AdvanceFrame(fade / 2);
    EXPECT_FLOAT_EQ(glow.GetColor().a, 0.5f);
    app.AdvanceFrame(fade / 2);
    EXPECT_FLOAT_EQ(glow.GetColor().a, 1);
    app.AdvanceFrame(fade / 4);
    EXPECT_FLOAT_EQ(glow.GetColor().a, 0.75f);
}

TEST_F(BallPanel, PhysicsTimeStepIsLongerWhileBallsAreShown) {
    const auto& clock = Service<host::Clock>();
    constexpr float longStep = 0.04f, normalStep = host::Clock::defaultFixedDeltaTime;
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), longStep);
    panel->HideUI();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), normalStep);
    panel->ShowUI();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), longStep);
}

TEST_F(BallPanel, RemovedPanelRestoresPhysicsTimeStep) {
    panel->GetNode().DestroyImmediate();
    EXPECT_FLOAT_EQ(Service<host::Clock>().FixedDeltaTime(), host::Clock::defaultFixedDeltaTime);
}

/// A fixture with the layer that shows an effect for each tapped ball.
struct TapEffects : host::UiTest {
    TapEffects() {
        RegisterComponents();
        layer = &host::CreateFromTemplate("Prefab/Battle/BallClickEffect", &canvas);
    }
    void ShowEffects(int count) {
        constexpr int32_t fire = 1;
        for (int i = 0; i < count; ++i) {
            layer->Get<UIBattleBallClickEffect>()->ShowEffect(tapPosition, fire);
        }
    }
    auto CountVisible() const {
        return std::ranges::count_if(layer->GetAllInChildren<UIBattleBallClickEffectCell>(),
                                     &host::Component::IsRunning);
    }

    static constexpr Vector2 tapPosition{100, 200};
    Node* layer;
};

TEST_F(TapEffects, MoreAreCreatedIfNeeded) {
    EXPECT_EQ(layer->ChildCount(), 4);
    EXPECT_EQ(CountVisible(), 0);

    ShowEffects(5);
    EXPECT_EQ(layer->ChildCount(), 5);
    EXPECT_EQ(CountVisible(), 5);
}

TEST_F(TapEffects, AppearAtTap) {
    ShowEffects(1);
    host::ExpectNear(host::Finger::GetCenter(layer->Child(0)), tapPosition, 0.1f);
}

TEST_F(TapEffects, EndByThemselves) {
    ShowEffects(1);
    app.RunFor(0.3);
    EXPECT_EQ(CountVisible(), 1);
    app.RunFor(0.5);
    EXPECT_EQ(CountVisible(), 0);
}

TEST_F(TapEffects, CanBeReusedAfterBeingHidden) {
    ShowEffects(5);
    layer->SetActive(false);
    layer->SetActive(true);
    EXPECT_EQ(CountVisible(), 0);

    ShowEffects(5);
    app.RunFor(0.3);
    EXPECT_EQ(CountVisible(), 5);
    EXPECT_EQ(layer->ChildCount(), 5);
}

}  // namespace
}  // namespace ruvo
