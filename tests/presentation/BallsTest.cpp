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
struct Balls : host::Interface, IUiBallPoolInput {
    Balls() {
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
        tapped = screenPos;
        board.OnBallClick(uid);
    }

    static BattleBalls Some(int32_t count, int32_t firstUid = 1) {
        BattleBalls balls;
        for (int32_t i = 0; i < count; ++i) balls.push_back({firstUid + i, i % 6 + 1});
        return balls;
    }
    /// Returns the names of the visible balls.
    std::vector<std::string> Shown() const {
        std::vector<std::string> names;
        const Node& container = *panel->GetNode().Find("Container");
        for (int i = 0; i < container.ChildCount(); ++i) {
            if (container.Child(i).IsActive()) names.push_back(container.Child(i).Name());
        }
        return names;
    }
    Node& Ball(const std::string& name) const {
        return *panel->GetNode().Find("Container/" + name);
    }
    std::vector<std::string> Glowing() const {
        std::vector<std::string> names = Shown();
        std::erase_if(names,
                      [&](const auto& name) { return !Ball(name).Find("Glow")->IsActive(); });
        return names;
    }

    UIBallPoolInputPanel* panel;
    BallPoolMgr board;
    Subscription change;
    std::string events;
    Vector2 tapped{0};
};

TEST_F(Balls, AppearInBatchesWithoutDuplicates) {
    panel->SpawnBall(Some(15));
    panel->SpawnBall(Some(15));
    EXPECT_EQ(Shown().size(), 6u);
    app.RunFor(0.29);
    EXPECT_EQ(Shown().size(), 6u);
    app.RunFor(0.03);
    EXPECT_EQ(Shown().size(), 12u);
    // A ball that hasn't appeared yet can still be removed or change its colour.
    panel->RemoveCurrentBall({{14, 2}});
    panel->ChangeCurrentBall({{15, 4}});
    app.RunFor(0.3);
    EXPECT_EQ(Shown().size(), 14u);
    EXPECT_EQ(Shown().back(), "15");
    EXPECT_EQ(Ball("15").Get<UIBattleBallCell>()->CurrentBallId(), 4);
}

TEST_F(Balls, SettleInsideTheTray) {
    const Node& container = *panel->GetNode().Find("Container");
    const Rect tray = host::RectTransform::Of(&container)->GetRect();
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        Service<host::Random>().Seed(seed);
        panel->SpawnBall(Some(19));
        app.RunFor(6);
        std::vector<Vector2> places;
        for (const auto& name : Shown()) {
            places.emplace_back(Ball(name).transform.Position());
            EXPECT_TRUE(tray.Contains(places.back())) << seed << " " << places.back().y;
        }
        app.RunFor(0.5);
        for (std::size_t i = 0; i < places.size(); ++i) {
            const Vector2 now(Ball(Shown()[i]).transform.Position());
            EXPECT_LT(glm::distance(now, places[i]), 2) << seed;
        }
        panel->RemoveCurrentBall(Some(19));
    }
}

TEST_F(Balls, EachTouchTapsOneBall) {
    board.Init();
    app.RunFor(5);
    const auto before = Shown();
    ASSERT_EQ(before.size(), 18u);
    events.clear();
    const Vector2 middle = host::Finger::GetCenter(Ball(before[6]));
    host::Finger finger;
    finger.Press(middle + Vector2(9, -5));
    const std::string heard = "tap" + before[6] + " remove add ";
    EXPECT_EQ(events, heard);
    EXPECT_LT(glm::distance(tapped, middle), 2);
    // The ball is gone, and exactly one new ball has appeared.
    const auto after = Shown();
    EXPECT_EQ(after.size(), 18u);
    EXPECT_EQ(std::ranges::count(after, before[6]), 0);
    app.RunFor(0.5);
    finger.Release();
    EXPECT_EQ(events, heard);
    EXPECT_EQ(Shown(), after);
}

TEST_F(Balls, TapBetweenBallsSelectsTheNearest) {
    for (const Vector2 size : {Vector2(704, 1254), Vector2(432, 960), Vector2(1080, 2400)}) {
        Service<host::Screen>().Resize(size);
        panel->RemoveCurrentBall(Some(2));
        panel->SpawnBall(Some(2));
        app.RunFor(0.4);
        panel->GetNode().Find("Container")->Get<host::Room2D>()->SetEnabled(false);
        Ball("1").Get<UIBattleBallCell>()->Drop({-55, 0});
        Ball("2").Get<UIBattleBallCell>()->Drop({55, 0});
        const Vector2 one = host::Finger::GetCenter(Ball("1")),
                      two = host::Finger::GetCenter(Ball("2"));
        events.clear();
        host::Finger().Tap(glm::mix(one, two, 0.49f));
        host::Finger().Tap(glm::mix(one, two, 0.51f));
        EXPECT_EQ(events, "tap1 tap2 ");
    }
}

TEST_F(Balls, HiddenBallsCannotBeTapped) {
    panel->SpawnBall(Some(1));
    Ball("1").Get<UIBattleBallCell>()->Drop({0, 250});
    host::Finger().Press(host::Finger::GetCenter(Ball("1")));
    EXPECT_EQ(events, "");
    app.RunFor(2);
    const Vector2 place = host::Finger::GetCenter(Ball("1"));
    panel->HideUI();
    host::Finger().Press(place);
    EXPECT_EQ(events, "");
}

TEST_F(Balls, HintedAndFeverBallsGlow) {
    BattleBalls balls = Some(4);
    balls.push_back({5, feverId});
    panel->RefreshHint(std::vector<int32_t>{2, 3});
    panel->SpawnBall(balls);
    EXPECT_THAT(Glowing(), ElementsAre("2", "3", "fever"));
    panel->RefreshHint(std::vector<int32_t>{1});
    EXPECT_THAT(Glowing(), ElementsAre("1"));
    panel->ActiveFeverBall(false);
    EXPECT_THAT(Shown(), ElementsAre("1", "2", "3", "4"));
    panel->HideUI();
    EXPECT_THAT(Glowing(), IsEmpty());
    panel->ShowUI();
    panel->ActiveFeverBall(true);
    panel->RefreshFeverBall();
    EXPECT_THAT(Glowing(), ElementsAre("fever"));

    const auto alpha = [&] { return Ball("fever").Find("Glow")->Get<host::Image>()->GetColor().a; };
    app.AdvanceFrame(0.25);
    EXPECT_FLOAT_EQ(alpha(), 0.5f);
    app.AdvanceFrame(0.25);
    app.AdvanceFrame(0.125);
    EXPECT_FLOAT_EQ(alpha(), 0.75f);
}

TEST_F(Balls, FixedTimeStepIsLongerWhileShown) {
    const auto& clock = Service<host::Clock>();
    EXPECT_FLOAT_EQ(clock.FixedDelta(), 0.04f);
    panel->HideUI();
    EXPECT_FLOAT_EQ(clock.FixedDelta(), 0.02f);
    panel->ShowUI();
    panel->GetNode().DestroyImmediate();
    EXPECT_FLOAT_EQ(clock.FixedDelta(), 0.02f);
}

TEST_F(Balls, TapEffectsAreShownAndReused) {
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
