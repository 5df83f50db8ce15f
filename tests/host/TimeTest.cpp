#include <gtest/gtest.h>

#include "base/Log.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {
namespace {

struct Time : testing::Test {
    Application app;
    std::string diary;
    struct Actor : Component {};
    Node& node = CreateNode("n");
    Actor& actor = node.Add<Actor>();

    std::string Take() { return std::exchange(diary, ""); }
};

TEST_F(Time, WaitsEndInTheExpectedOrder) {
    bool open = true;
    const auto note = [&](const char* text) { diary += text; };
    const auto play = [&](const char* name, Wait wait) -> Routine {
        note("(");
        co_await std::move(wait);
        note(name);
    };
    actor.Start(play("frame ", NextFrame()));
    actor.Start(play("second ", Seconds(1)));
    actor.Start(play("zero ", Seconds(0)));
    actor.Start(play("real ", RealSeconds(0.5)));
    actor.Start(play("open ", Until([&] { return open; })));
    actor.Start(play("end ", EndOfFrame()));
    EXPECT_EQ(Take(), "((((((");
    Service<Clock>().SetTimeScale(0.5f);
    app.AdvanceFrame(0.5);
    EXPECT_EQ(Take(), "frame zero real open end ");
    app.AdvanceFrame(1.4);
    EXPECT_EQ(Take(), "");
    app.AdvanceFrame(0.1);
    EXPECT_EQ(Take(), "second ");
}

TEST_F(Time, ZeroWaitLastsUntilNextFrame) {
    struct Starter : Component {
        void OnStarted() override {
            Start([](std::string& diary) -> Routine {
                co_await Seconds(0);
                diary += "later";
            }(*diary));
        }
        std::string* diary = nullptr;
    };
    node.Add<Starter>().diary = &diary;
    app.AdvanceFrame();
    EXPECT_EQ(Take(), "");
    app.AdvanceFrame();
    EXPECT_EQ(Take(), "later");
}

TEST_F(Time, NestedRoutinesEndWithTheirObject) {
    struct Guard {
        ~Guard() { text += "gone "; }
        std::string& text;
    };
    const auto inner = [&](bool fails) -> Routine {
        diary += "in ";
        co_await NextFrame();
        if (fails) throw std::runtime_error("inner");
    };
    const auto outer = [&](bool fails) -> Routine {
        const Guard guard{diary};
        try {
            co_await inner(fails);
            diary += "back ";
        } catch (const std::runtime_error&) {
            diary += "caught ";
            throw;
        }
        co_await Seconds(100);
    };
    Log::Capture log;
    actor.Start(outer(true));
    const RoutineHandle second = actor.Start(outer(false));
    app.AdvanceFrame();
    EXPECT_EQ(Take(), "in in caught gone back ");
    EXPECT_EQ(log.Count("A routine failed: inner"), 1);
    actor.SetEnabled(false);
    EXPECT_TRUE(second.IsRunning());
    node.SetActive(false);
    EXPECT_FALSE(second.IsRunning());
    EXPECT_EQ(Take(), "gone ");

    const RoutineHandle third = actor.Start(outer(false));
    app.AdvanceFrame();
    EXPECT_EQ(Take(), "");
    node.SetActive(true);
    EXPECT_EQ(Take(), "in ");
    EXPECT_TRUE(third.IsRunning());
    node.Destroy();
    app.AdvanceFrame();
    EXPECT_FALSE(third.IsRunning());
    EXPECT_EQ(Take(), "back gone ");
}

TEST_F(Time, DestroyedComponentStartsNoRoutine) {
    struct Leaver : Component {
        void OnDestroyed() override {
            Start([](Leaver& self) -> Routine {
                while (true) {
                    *self.diary += "begun ";
                    co_await NextFrame();
                }
            }(*this));
        }
        std::string* diary = nullptr;
    };
    auto& leaver = node.Add<Leaver>();
    leaver.diary = &diary;
    leaver.Destroy();
    app.RunFor(0.1);
    EXPECT_EQ(Take(), "");
}

TEST_F(Time, ARoutineMayStopItself) {
    RoutineHandle self;
    const auto play = [&]() -> Routine {
        co_await NextFrame();
        self.Stop();
        diary += "still ";
        co_await NextFrame();
        diary += "never";
    };
    self = actor.Start(play());
    app.RunFor(0.1);
    EXPECT_EQ(Take(), "still ");
}

TEST_F(Time, LongFramesAreClampedOnlyWithWindow) {
    auto& clock = Service<Clock>();
    for (int i = 0; i < 10; ++i) app.AdvanceFrame(0.1);
    EXPECT_EQ(clock.Time(), 1.0);
    app.AdvanceFrame(60);
    EXPECT_EQ(clock.DeltaTime(), 60.0f);
    clock.FollowSystemClock();
    const DateTime date = clock.UtcNow();
    app.AdvanceFrame(5);
    EXPECT_EQ(clock.DeltaTime(), Clock::maxFrameDelta);
    EXPECT_GE(clock.UnscaledDeltaTime(), 5.0f);
    EXPECT_GE((clock.UtcNow() - date).ticks, 5 * TimeSpan::ticksPerSecond);
}

TEST_F(Time, RandomStaysInItsRange) {
    auto& random = Service<Random>();
    for (int i = 0; i < 1000; ++i) {
        EXPECT_GE(random.Range(-1, 2), -1);
        EXPECT_LE(random.Range(-1, 2), 2);
        EXPECT_LT(static_cast<uint32_t>(random.Index(3)), 3u);
    }
    EXPECT_EQ(random.Index(0), 0);
}

TEST_F(Time, RoutineMayStopTheNextPendingOne) {
    RoutineHandle next;
    const auto say = [&](std::string word, std::function<void()> act) -> Routine {
        diary += word;
        if (act) act();
        co_await NextFrame();
    };
    const std::function<void()> ways[] = {[&] { next.Stop(); }, [&] { node.SetActive(false); }};
    for (const auto& way : ways) {
        node.SetActive(false);
        actor.Start(say("first", way));
        next = actor.Start(say("next", nullptr));
        node.SetActive(true);
        EXPECT_EQ(Take(), "first");
    }
}

}  // namespace
}  // namespace ruvo::host
