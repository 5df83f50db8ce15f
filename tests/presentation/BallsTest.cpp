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

/// A fixture with the ball panel and the board that it displays.
struct BallPanel : host::UiTest, IUiBallPoolInput {
    BallPanel() {
        RegisterComponents();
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

    UIBallPoolInputPanel* panel;
    BallPoolMgr board;
    Subscription change;
    std::vector<std::string> events;
    Vector2 tappedPosition{0};
};

TEST_F(BallPanel, BallsAppearInBatchesWithoutDuplicates) {
    const auto countVisible = [&] { return GetVisibleBallNames().size(); };
    panel->SpawnBall(MakeBalls(15));
    panel->SpawnBall(MakeBalls(15));
    EXPECT_EQ(countVisible(), 6u);
    app.RunFor(UIBallPoolInputPanel::SpawnCooldown - 0.01);
    EXPECT_EQ(countVisible(), 6u);
    app.RunFor(0.03);
    EXPECT_EQ(countVisible(), 12u);
    app.RunFor(UIBallPoolInputPanel::SpawnCooldown);
    EXPECT_EQ(countVisible(), 15u);
}

TEST_F(BallPanel, QueuedBallsCanBeRemovedOrChanged) {
    // The last two balls wait for the second batch.
    panel->SpawnBall(MakeBalls(8));
    panel->RemoveCurrentBall({{7, fire}});
    panel->ChangeCurrentBall({{8, water}});
    app.RunFor(UIBallPoolInputPanel::SpawnCooldown + 0.1);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "2", "3", "4", "5", "6", "8"));
    EXPECT_EQ(FindBall("8").Get<UIBattleBallCell>()->CurrentBallId(), water);
}

TEST_F(BallPanel, BallsSettleInsideTray) {
    const Node& container = *panel->GetNode().Find("Container");
    const Rect tray = host::RectTransform::Of(&container)->GetRect();
    const auto getPositions = [&] {
        std::map<std::string, Vector2> positions;
        for (const std::string& name : GetVisibleBallNames())
            positions[name] = Vector2(FindBall(name).transform.Position());
        return positions;
    };
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Service<host::Random>().Seed(seed);
        panel->SpawnBall(MakeBalls(19));
        app.RunFor(6);
        const std::map<std::string, Vector2> positions = getPositions();
        for (const auto& [name, position] : positions) {
            EXPECT_TRUE(tray.Contains(position)) << "ball " << name;
        }

        app.RunFor(0.5);
        for (const auto& [name, position] : getPositions()) {
            EXPECT_LT(glm::distance(position, positions.at(name)), 2)
                << "ball " << name << " is still moving";
        }
        panel->RemoveCurrentBall(MakeBalls(19));
    }
}

TEST_F(BallPanel, EachTouchTapsOneBall) {
    board.Init();
    app.RunFor(5);
    const std::vector<std::string> initialBalls = GetVisibleBallNames();
    ASSERT_EQ(initialBalls.size(), 18u);
    events.clear();
    const std::string& tappedBall = initialBalls[6];
    const Vector2 ballCenter = host::Finger::GetCenter(FindBall(tappedBall));

    host::Finger finger;
    constexpr Vector2 offset(9, -5);
    finger.Press(ballCenter + offset);
    EXPECT_THAT(events, ElementsAre("tap " + tappedBall, "remove", "add"));
    EXPECT_LT(glm::distance(tappedPosition, ballCenter), 2);
    const std::vector<std::string> currentBalls = GetVisibleBallNames();
    EXPECT_EQ(currentBalls.size(), 18u);
    EXPECT_THAT(currentBalls, Not(Contains(tappedBall)));

    // Holding and releasing the finger has no effect on the other balls.
    app.RunFor(0.5);
    finger.Release();
    EXPECT_EQ(events.size(), 3u);
    EXPECT_EQ(GetVisibleBallNames(), currentBalls);
}

TEST_F(BallPanel, TapBetweenBallsSelectsNearestBall) {
    for (const Vector2 screen : {Vector2(704, 1254), Vector2(432, 960), Vector2(1080, 2400)}) {
        Service<host::Screen>().Resize(screen);
        panel->RemoveCurrentBall(MakeBalls(2));
        panel->SpawnBall(MakeBalls(2));
        app.RunFor(UIBallPoolInputPanel::SpawnCooldown + 0.1);
        // Places the balls so close to each other that their touch areas overlap.
        panel->GetNode().Find("Container")->Get<host::Room2D>()->SetEnabled(false);
        DropBall("1", {-55, 0});
        DropBall("2", {55, 0});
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
    constexpr Vector2 aboveTray{0, 250};
    DropBall("1", aboveTray);
    host::Finger().Press(host::Finger::GetCenter(FindBall("1")));
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(BallPanel, HiddenBallsCannotBeTapped) {
    panel->SpawnBall(MakeBalls(1));
    constexpr Vector2 insideTray{0, 0};
    DropBall("1", insideTray);
    app.RunFor(2);
    const Vector2 ballPosition = host::Finger::GetCenter(FindBall("1"));
    panel->HideUI();
    host::Finger().Press(ballPosition);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(BallPanel, HintedAndNewFeverBallsGlow) {
    BattleBalls balls = MakeBalls(4);
    balls.push_back({5, fever});
    panel->RefreshHint(std::vector{wood, ground});
    panel->SpawnBall(balls);
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("2", "3", "fever"));

    panel->RefreshHint(std::vector{fire});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("1"));
    panel->RefreshFeverBall();
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("fever"));
    panel->HideUI();
    EXPECT_THAT(GetGlowingBallNames(), IsEmpty());
}

TEST_F(BallPanel, FeverBallCanBeHidden) {
    panel->SpawnBall({{1, fire}, {2, fever}});
    panel->ActiveFeverBall(false);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1"));
    panel->ActiveFeverBall(true);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "fever"));
}

TEST_F(BallPanel, GlowFadesInAndOut) {
    const auto getAlpha = [&] {
        return FindBall("fever").Find("Glow")->Get<host::Image>()->GetColor().a;
    };
    panel->SpawnBall({{1, fever}});
    constexpr double fade = 0.5;
    app.AdvanceFrame(fade / 2);
    EXPECT_FLOAT_EQ(getAlpha(), 0.5f);
    app.AdvanceFrame(fade / 2);
    app.AdvanceFrame(fade / 4);
    EXPECT_FLOAT_EQ(getAlpha(), 0.75f);
}

TEST_F(BallPanel, PhysicsTimeStepIsLongerWhileBallsAreShown) {
    const auto& clock = Service<host::Clock>();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), 0.04f);
    panel->HideUI();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), host::Clock::defaultFixedDeltaTime);
    panel->ShowUI();
    panel->GetNode().DestroyImmediate();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), host::Clock::defaultFixedDeltaTime);
}

/// A fixture with the layer that shows an effect for each tapped ball.
struct TapEffects : BallPanel {
    void ShowEffects(int count) {
        for (int i = 0; i < count; ++i) {
            layer.Get<UIBattleBallClickEffect>()->ShowEffect(tapPosition, fever);
        }
    }
    auto CountVisible() const {
        return std::ranges::count_if(layer.GetAllInChildren<UIBattleBallClickEffectCell>(),
                                     &host::Component::IsRunning);
    }

    static constexpr Vector2 tapPosition{100, 200};
    Node& layer = host::CreateFromTemplate("Prefab/Battle/BallClickEffect", &canvas);
};

TEST_F(TapEffects, MoreEffectsAreCreatedIfNeeded) {
    EXPECT_EQ(layer.ChildCount(), 4);
    EXPECT_EQ(CountVisible(), 0);

    ShowEffects(5);
    EXPECT_EQ(layer.ChildCount(), 5);
    EXPECT_EQ(CountVisible(), 5);
}

TEST_F(TapEffects, EffectAppearsAtTapAndEnds) {
    ShowEffects(1);
    EXPECT_LT(glm::distance(host::Finger::GetCenter(layer.Child(0)), tapPosition), 0.1f);
    app.RunFor(0.3);
    EXPECT_EQ(CountVisible(), 1);
    app.RunFor(0.5);
    EXPECT_EQ(CountVisible(), 0);
}

TEST_F(TapEffects, HiddenEffectsEndAndCanBeReused) {
    ShowEffects(5);
    layer.SetActive(false);
    layer.SetActive(true);
    EXPECT_EQ(CountVisible(), 0);

    ShowEffects(5);
    app.RunFor(0.3);
    EXPECT_EQ(CountVisible(), 5);
    EXPECT_EQ(layer.ChildCount(), 5);
}

}  // namespace
}  // namespace ruvo
