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
using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto feverId = static_cast<int32_t>(Def::Command::Fever);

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
            events += type == add ? "add " : type == remove ? "remove " : "change ";
            if (type == add) panel->SpawnBall(balls);
            if (type == remove) panel->RemoveCurrentBall(balls);
            if (type == change) panel->ChangeCurrentBall(balls);
        });
    }

    void OnClickBall(int32_t uid, Vector2 screenPos) override {
        events += "tap" + std::to_string(uid) + " ";
        tappedPosition = screenPos;
        board.OnBallClick(uid);
    }

    static BattleBalls MakeBalls(int32_t count, int32_t firstUid = 1) {
        BattleBalls balls;
        for (int32_t i = 0; i < count; ++i) balls.push_back({firstUid + i, i % 6 + 1});
        return balls;
    }
    /// Returns the names of the visible balls.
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
    std::vector<std::string> GetGlowingBallNames() const {
        std::vector<std::string> names = GetVisibleBallNames();
        std::erase_if(names,
                      [&](const auto& name) { return !FindBall(name).Find("Glow")->IsActive(); });
        return names;
    }

    UIBallPoolInputPanel* panel;
    BallPoolMgr board;
    Subscription change;
    std::string events;
    Vector2 tappedPosition{0};
};

TEST_F(BallPanel, BallsAppearInBatchesWithoutDuplicates) {
    panel->SpawnBall(MakeBalls(15));
    panel->SpawnBall(MakeBalls(15));
    EXPECT_EQ(GetVisibleBallNames().size(), 6u);
    app.RunFor(0.29);
    EXPECT_EQ(GetVisibleBallNames().size(), 6u);
    app.RunFor(0.03);
    EXPECT_EQ(GetVisibleBallNames().size(), 12u);
    // A ball that hasn't appeared yet can still be removed or change its colour.
    panel->RemoveCurrentBall({{14, 2}});
    panel->ChangeCurrentBall({{15, 4}});
    app.RunFor(0.3);
    EXPECT_EQ(GetVisibleBallNames().size(), 14u);
    EXPECT_EQ(GetVisibleBallNames().back(), "15");
    EXPECT_EQ(FindBall("15").Get<UIBattleBallCell>()->CurrentBallId(), 4);
}

TEST_F(BallPanel, BallsSettleInsideTray) {
    const Node& container = *panel->GetNode().Find("Container");
    const Rect tray = host::RectTransform::Of(&container)->GetRect();
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Service<host::Random>().Seed(seed);
        panel->SpawnBall(MakeBalls(19));
        app.RunFor(6);
        std::vector<Vector2> positions;
        for (const auto& name : GetVisibleBallNames()) {
            positions.emplace_back(FindBall(name).transform.Position());
            EXPECT_TRUE(tray.Contains(positions.back())) << seed << " " << positions.back().y;
        }
        app.RunFor(0.5);
        for (std::size_t i = 0; i < positions.size(); ++i) {
            const Vector2 position(FindBall(GetVisibleBallNames()[i]).transform.Position());
            EXPECT_LT(glm::distance(position, positions[i]), 2) << seed;
        }
        panel->RemoveCurrentBall(MakeBalls(19));
    }
}

TEST_F(BallPanel, EachTouchTapsOneBall) {
    board.Init();
    app.RunFor(5);
    const auto initialBalls = GetVisibleBallNames();
    ASSERT_EQ(initialBalls.size(), 18u);
    events.clear();
    const Vector2 ballCenter = host::Finger::GetCenter(FindBall(initialBalls[6]));
    host::Finger finger;
    finger.Press(ballCenter + Vector2(9, -5));
    const std::string expectedEvents = "tap" + initialBalls[6] + " remove add ";
    EXPECT_EQ(events, expectedEvents);
    EXPECT_LT(glm::distance(tappedPosition, ballCenter), 2);
    // The ball is gone, and exactly one new ball has appeared.
    const auto currentBalls = GetVisibleBallNames();
    EXPECT_EQ(currentBalls.size(), 18u);
    EXPECT_EQ(std::ranges::count(currentBalls, initialBalls[6]), 0);
    app.RunFor(0.5);
    finger.Release();
    EXPECT_EQ(events, expectedEvents);
    EXPECT_EQ(GetVisibleBallNames(), currentBalls);
}

TEST_F(BallPanel, TapBetweenBallsSelectsNearestBall) {
    for (const Vector2 size : {Vector2(704, 1254), Vector2(432, 960), Vector2(1080, 2400)}) {
        Service<host::Screen>().Resize(size);
        panel->RemoveCurrentBall(MakeBalls(2));
        panel->SpawnBall(MakeBalls(2));
        app.RunFor(0.4);
        panel->GetNode().Find("Container")->Get<host::Room2D>()->SetEnabled(false);
        FindBall("1").Get<UIBattleBallCell>()->Drop({-55, 0});
        FindBall("2").Get<UIBattleBallCell>()->Drop({55, 0});
        const Vector2 firstCenter = host::Finger::GetCenter(FindBall("1")),
                      secondCenter = host::Finger::GetCenter(FindBall("2"));
        events.clear();
        host::Finger().Tap(glm::mix(firstCenter, secondCenter, 0.49f));
        host::Finger().Tap(glm::mix(firstCenter, secondCenter, 0.51f));
        EXPECT_EQ(events, "tap1 tap2 ");
    }
}

TEST_F(BallPanel, HiddenBallsCannotBeTapped) {
    panel->SpawnBall(MakeBalls(1));
    FindBall("1").Get<UIBattleBallCell>()->Drop({0, 250});
    host::Finger().Press(host::Finger::GetCenter(FindBall("1")));
    EXPECT_EQ(events, "");
    app.RunFor(2);
    const Vector2 ballPosition = host::Finger::GetCenter(FindBall("1"));
    panel->HideUI();
    host::Finger().Press(ballPosition);
    EXPECT_EQ(events, "");
}

TEST_F(BallPanel, HintedAndFeverBallsGlow) {
    BattleBalls balls = MakeBalls(4);
    balls.push_back({5, feverId});
    panel->RefreshHint(std::vector<int32_t>{2, 3});
    panel->SpawnBall(balls);
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("2", "3", "fever"));
    panel->RefreshHint(std::vector<int32_t>{1});
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("1"));
    panel->ActiveFeverBall(false);
    EXPECT_THAT(GetVisibleBallNames(), ElementsAre("1", "2", "3", "4"));
    panel->HideUI();
    EXPECT_THAT(GetGlowingBallNames(), IsEmpty());
    panel->ShowUI();
    panel->ActiveFeverBall(true);
    panel->RefreshFeverBall();
    EXPECT_THAT(GetGlowingBallNames(), ElementsAre("fever"));

    const auto alpha = [&] {
        return FindBall("fever").Find("Glow")->Get<host::Image>()->GetColor().a;
    };
    app.AdvanceFrame(0.25);
    EXPECT_FLOAT_EQ(alpha(), 0.5f);
    app.AdvanceFrame(0.25);
    app.AdvanceFrame(0.125);
    EXPECT_FLOAT_EQ(alpha(), 0.75f);
}

TEST_F(BallPanel, PhysicsTimeStepIsLongerWhileBallsAreShown) {
    const auto& clock = Service<host::Clock>();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), 0.04f);
    panel->HideUI();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), 0.02f);
    panel->ShowUI();
    panel->GetNode().DestroyImmediate();
    EXPECT_FLOAT_EQ(clock.FixedDeltaTime(), 0.02f);
}

TEST_F(BallPanel, TapEffectsAreShownAndReused) {
    Node& layer = host::CreateFromTemplate("Prefab/Battle/BallClickEffect", &canvas);
    auto& effect = *layer.Get<UIBattleBallClickEffect>();
    const auto playing = [&] {
        int count = 0;
        for (int i = 0; i < layer.ChildCount(); ++i) count += layer.Child(i).IsActive();
        return count;
    };
    EXPECT_EQ(layer.ChildCount(), 4);
    EXPECT_EQ(playing(), 0);
    for (int i = 0; i < 5; ++i) effect.ShowEffect({100, 200}, feverId);
    EXPECT_EQ(layer.ChildCount(), 5);
    EXPECT_EQ(playing(), 5);
    EXPECT_LT(glm::distance(host::Finger::GetCenter(layer.Child(0)), Vector2(100, 200)), 0.1f);
    // Hiding the layer ends its effects.
    layer.SetActive(false);
    layer.SetActive(true);
    EXPECT_EQ(playing(), 0);
    effect.ShowEffect({100, 200}, 1);
    app.RunFor(0.3);
    EXPECT_EQ(playing(), 1);
    app.RunFor(0.5);
    EXPECT_EQ(playing(), 0);
    EXPECT_EQ(layer.ChildCount(), 5);
}

}  // namespace
}  // namespace ruvo
