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
    std::string eventLog;
    struct Actor : Component {};
    Node& node = CreateNode("n");
    Actor& actor = node.Add<Actor>();

    std::string TakeEvents() { return std::exchange(eventLog, ""); }
};

TEST_F(Time, CoroutinesResumeInExpectedOrder) {
    bool open = true;
    const auto record = [&](const char* text) { eventLog += text; };
    const auto play = [&](const char* name, Wait wait) -> Coroutine {
        record("(");
        co_await std::move(wait);
        record(name);
    };
    actor.Start(play("frame ", NextFrame()));
    actor.Start(play("second ", Seconds(1)));
    actor.Start(play("zero ", Seconds(0)));
    actor.Start(play("real ", RealSeconds(0.5)));
    actor.Start(play("open ", Until([&] { return open; })));
    actor.Start(play("end ", EndOfFrame()));
    EXPECT_EQ(TakeEvents(), "((((((");
    Service<Clock>().SetTimeScale(0.5f);
    app.AdvanceFrame(0.5);
    EXPECT_EQ(TakeEvents(), "frame zero real open end ");
    app.AdvanceFrame(1.4);
    EXPECT_EQ(TakeEvents(), "");
    app.AdvanceFrame(0.1);
    EXPECT_EQ(TakeEvents(), "second ");
}

TEST_F(Time, ZeroWaitLastsUntilNextFrame) {
    struct Starter : Component {
        void OnStarted() override {
            Start([](std::string& eventLog) -> Coroutine {
                co_await Seconds(0);
                eventLog += "later";
            }(*eventLog));
        }
        std::string* eventLog = nullptr;
    };
    node.Add<Starter>().eventLog = &eventLog;
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "");
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "later");
}

TEST_F(Time, NestedCoroutinesStopWithTheirObject) {
    struct Guard {
        ~Guard() { text += "gone "; }
        std::string& text;
    };
    const auto innerCoroutine = [&](bool shouldFail) -> Coroutine {
        eventLog += "in ";
        co_await NextFrame();
        if (shouldFail) throw std::runtime_error("inner");
    };
    const auto outerCoroutine = [&](bool shouldFail) -> Coroutine {
        const Guard destructionLogger{eventLog};
        try {
            co_await innerCoroutine(shouldFail);
            eventLog += "back ";
        } catch (const std::runtime_error&) {
            eventLog += "caught ";
            throw;
        }
        co_await Seconds(100);
    };
    Log::Capture log;
    actor.Start(outerCoroutine(true));
    const CoroutineHandle second = actor.Start(outerCoroutine(false));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "in in caught gone back ");
    EXPECT_EQ(log.Count("A routine failed: inner"), 1);
    actor.SetEnabled(false);
    EXPECT_TRUE(second.IsRunning());
    node.SetActive(false);
    EXPECT_FALSE(second.IsRunning());
    EXPECT_EQ(TakeEvents(), "gone ");

    const CoroutineHandle thirdHandle = actor.Start(outerCoroutine(false));
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "");
    node.SetActive(true);
    EXPECT_EQ(TakeEvents(), "in ");
    EXPECT_TRUE(thirdHandle.IsRunning());
    node.Destroy();
    app.AdvanceFrame();
    EXPECT_FALSE(thirdHandle.IsRunning());
    EXPECT_EQ(TakeEvents(), "back gone ");
}

TEST_F(Time, DestroyedComponentStartsNoCoroutine) {
    struct DestructionStarter : Component {
        void OnDestroyed() override {
            Start([](DestructionStarter& self) -> Coroutine {
                while (true) {
                    *self.eventLog += "begun ";
                    co_await NextFrame();
                }
            }(*this));
        }
        std::string* eventLog = nullptr;
    };
    auto& component = node.Add<DestructionStarter>();
    component.eventLog = &eventLog;
    component.Destroy();
    app.RunFor(0.1);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Time, CoroutineMayStopItself) {
    CoroutineHandle self;
    const auto play = [&]() -> Coroutine {
        co_await NextFrame();
        self.Stop();
        eventLog += "still ";
        co_await NextFrame();
        eventLog += "never";
    };
    self = actor.Start(play());
    app.RunFor(0.1);
    EXPECT_EQ(TakeEvents(), "still ");
}

TEST_F(Time, LongFramesAreClampedOnlyWithSystemClock) {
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

TEST_F(Time, RandomNumbersStayInRange) {
    auto& random = Service<Random>();
    for (int i = 0; i < 1000; ++i) {
        EXPECT_GE(random.Range(-1, 2), -1);
        EXPECT_LE(random.Range(-1, 2), 2);
        EXPECT_LT(static_cast<uint32_t>(random.Index(3)), 3u);
    }
    EXPECT_EQ(random.Index(0), 0);
}

TEST_F(Time, CoroutineMayStopNextPendingOne) {
    CoroutineHandle next;
    const auto runCoroutine = [&](std::string logText, std::function<void()> action) -> Coroutine {
        eventLog += logText;
        if (action) action();
        co_await NextFrame();
    };
    const std::function<void()> stopActions[] = {[&] { next.Stop(); },
                                                 [&] { node.SetActive(false); }};
    for (const auto& stopAction : stopActions) {
        node.SetActive(false);
        actor.Start(runCoroutine("first", stopAction));
        next = actor.Start(runCoroutine("next", nullptr));
        node.SetActive(true);
        EXPECT_EQ(TakeEvents(), "first");
    }
}

}  // namespace
}  // namespace ruvo::host
