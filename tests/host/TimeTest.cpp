#include <gmock/gmock.h>

#include "base/Log.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Ge;
using testing::IsEmpty;
using testing::Le;
using testing::Lt;

/// A local variable of a coroutine, which records when it is destroyed.
struct CoroutineLocal {
    ~CoroutineLocal() { events.push_back("locals destroyed"); }
    std::vector<std::string>& events;
};

/// A fixture with a component whose coroutines record events.
struct Time : testing::Test {
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    /// Records an event once the wait is over.
    Coroutine Record(const char* event, Wait wait) {
        co_await std::move(wait);
        events.push_back(event);
    }
    Coroutine WaitOneFrame() {
        events.push_back("started");
        co_await NextFrame();
    }
    /// Awaits another coroutine, and then runs until it is stopped.
    Coroutine Play() {
        const CoroutineLocal local{events};
        co_await WaitOneFrame();
        events.push_back("resumed");
        co_await Seconds(100);
    }

    // Declared before the application, because coroutines use it until they are destroyed.
    std::vector<std::string> events;
    Application app;
    struct Actor : Component {};
    Node& node = CreateNode("n");
    Actor& actor = node.Add<Actor>();
};

TEST_F(Time, CoroutinesResumeInStartOrderExceptAtEndOfFrame) {
    actor.Start(Record("end of frame", EndOfFrame()));
    actor.Start(Record("next frame", NextFrame()));
    actor.Start(Record("0.5 s of real time", RealSeconds(0.5)));
    actor.Start(Record("condition", Until([] { return true; })));
    // This longer wait doesn't delay the next one.
    actor.Start(Record("1 s", Seconds(1)));
    actor.Start(Record("0 s", Seconds(0)));
    EXPECT_THAT(TakeEvents(), IsEmpty());

    app.AdvanceFrame(0.5);
    EXPECT_THAT(TakeEvents(), ElementsAre("next frame", "0.5 s of real time", "condition", "0 s",
                                          "end of frame"));
}

TEST_F(Time, WaitsInGameTimeFollowTimeScale) {
    constexpr float halfSpeed = 0.5f;
    Service<Clock>().SetTimeScale(halfSpeed);
    actor.Start(Record("1 s", Seconds(1)));
    actor.Start(Record("1 s of real time", RealSeconds(1)));
    app.AdvanceFrame(1);
    EXPECT_THAT(TakeEvents(), ElementsAre("1 s of real time"));
    app.AdvanceFrame(0.9);
    EXPECT_THAT(TakeEvents(), IsEmpty());
    app.AdvanceFrame(0.1);
    EXPECT_THAT(TakeEvents(), ElementsAre("1 s"));
}

TEST_F(Time, ZeroWaitLastsUntilNextFrame) {
    struct Waiter : Component {
        void OnStarted() override { Start(Resume()); }
        Coroutine Resume() {
            co_await Seconds(0);
            hasResumed = true;
        }
        bool hasResumed = false;
    };
    const auto& waiter = node.Add<Waiter>();
    app.AdvanceFrame();
    EXPECT_FALSE(waiter.hasResumed) << "the wait began in this frame";
    app.AdvanceFrame();
    EXPECT_TRUE(waiter.hasResumed);
}

TEST_F(Time, ExceptionReachesAwaitingCoroutineOnly) {
    const auto fail = []() -> Coroutine {
        co_await NextFrame();
        throw std::runtime_error("broken");
    };
    const auto awaitFailure = [&]() -> Coroutine {
        const CoroutineLocal local{events};
        try {
            co_await fail();
        } catch (const std::runtime_error&) {
            events.push_back("caught");
            throw;
        }
    };
    const Log::Capture log;
    actor.Start(awaitFailure());
    actor.Start(Record("other coroutine resumed", NextFrame()));

    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("caught", "locals destroyed", "other coroutine resumed"));
    EXPECT_EQ(log.Count("A routine failed: broken"), 1);
}

TEST_F(Time, CoroutineRunsUntilObjectIsInactive) {
    const CoroutineHandle coroutine = actor.Start(Play());
    EXPECT_THAT(TakeEvents(), ElementsAre("started"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("resumed"));

    actor.SetEnabled(false);
    EXPECT_TRUE(coroutine.IsRunning()) << "the object is still active";
    node.SetActive(false);
    EXPECT_FALSE(coroutine.IsRunning());
    EXPECT_THAT(TakeEvents(), ElementsAre("locals destroyed"));
}

TEST_F(Time, CoroutineStartsOnceObjectIsActive) {
    // The component itself may stay disabled.
    actor.SetEnabled(false);
    node.SetActive(false);
    const CoroutineHandle coroutine = actor.Start(Play());
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), IsEmpty());

    node.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("started"));
    EXPECT_TRUE(coroutine.IsRunning());
}

TEST_F(Time, CoroutineStopsWhenObjectIsDestroyed) {
    const CoroutineHandle coroutine = actor.Start(Play());
    node.Destroy();
    app.AdvanceFrame();
    EXPECT_FALSE(coroutine.IsRunning());
    EXPECT_THAT(TakeEvents(), ElementsAre("started", "resumed", "locals destroyed"));
}

TEST_F(Time, DestroyedComponentStartsNoCoroutine) {
    struct DestructionStarter : Component {
        void OnDestroyed() override { Start(Fail()); }
        static Coroutine Fail() {
            ADD_FAILURE() << "the coroutine was started";
            co_return;
        }
    };
    node.Add<DestructionStarter>().Destroy();
    app.RunFor(0.1);
}

TEST_F(Time, CoroutineMayStopItself) {
    CoroutineHandle self;
    const auto play = [&]() -> Coroutine {
        co_await NextFrame();
        self.Stop();
        events.push_back("runs until its next wait");
        co_await NextFrame();
        events.push_back("runs after its next wait");
    };
    self = actor.Start(play());
    app.RunFor(0.1);
    EXPECT_THAT(TakeEvents(), ElementsAre("runs until its next wait"));
}

TEST_F(Time, CoroutineMayStopNextPendingOne) {
    CoroutineHandle second;
    const auto playFirst = [&](std::function<void()> stopSecond) -> Coroutine {
        events.push_back("first started");
        stopSecond();
        co_await NextFrame();
    };
    const auto playSecond = [&]() -> Coroutine {
        events.push_back("second started");
        co_await NextFrame();
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"stopped by its handle", [&] { second.Stop(); }},
        {"stopped with its object", [&] { node.SetActive(false); }},
    };
    for (const auto& [name, stopSecond] : cases) {
        // Both coroutines start when the object becomes active.
        node.SetActive(false);
        actor.Start(playFirst(stopSecond));
        second = actor.Start(playSecond());
        node.SetActive(true);
        EXPECT_THAT(TakeEvents(), ElementsAre("first started")) << name;
    }
}

TEST_F(Time, GameTimeHasNoRoundingErrors) {
    for (int i = 0; i < 10; ++i) app.AdvanceFrame(0.1);
    EXPECT_EQ(Service<Clock>().Time(), 1.0);
}

TEST_F(Time, LongFramesAreClampedOnlyWithSystemClock) {
    auto& clock = Service<Clock>();
    app.AdvanceFrame(60);
    EXPECT_EQ(clock.DeltaTime(), 60.0f);

    clock.FollowSystemClock();
    const DateTime date = clock.UtcNow();
    app.AdvanceFrame(5);
    EXPECT_EQ(clock.DeltaTime(), Clock::maxFrameDelta);
    EXPECT_GE(clock.UnscaledDeltaTime(), 5.0f) << "only game time is clamped";
    EXPECT_GE((clock.UtcNow() - date).ticks, 5 * TimeSpan::ticksPerSecond);
}

TEST_F(Time, RandomNumbersStayInRange) {
    auto& random = Service<Random>();
    for (int i = 0; i < 1000; ++i) {
        EXPECT_THAT(random.Range(-1, 2), AllOf(Ge(-1), Le(2)));
        EXPECT_THAT(random.Index(3), AllOf(Ge(0), Lt(3)));
    }
    EXPECT_EQ(random.Index(0), 0);
}

}  // namespace
}  // namespace ruvo::host
