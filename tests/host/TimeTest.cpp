#include <gmock/gmock.h>

#include <functional>
#include <set>

#include "base/Log.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"
#include "tests/host/DestructionCallback.h"

namespace ruvo::host {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Ge;
using testing::IsEmpty;
using testing::Le;

/// A fixture with a component whose coroutines record events.
struct Time : testing::Test {
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    /// A coroutine that records an event once the wait is over.
    Coroutine Record(const char* event, Wait wait) {
        co_await std::move(wait);
        events.push_back(event);
    }
    /// A coroutine that performs an action and then runs until it is stopped. Records its start
    /// and its end, e.g. "walk started" and "walk stopped".
    Coroutine Play(std::string name, std::function<void()> action = [] {}) {
        events.push_back(name + " started");
        const Local local{name + " stopped", events};
        action();
        co_await Seconds(100);
    }
    static Coroutine Fail() {
        co_await NextFrame();
        throw std::runtime_error("broken");
    }

    /// A local variable of a coroutine, which records an event when it is destroyed.
    struct Local {
        ~Local() { events.push_back(event); }
        std::string event;
        std::vector<std::string>& events;
    };
    // Declared before the application, because coroutines use it until they are destroyed.
    std::vector<std::string> events;
    Application app;
    struct Actor : Component {};
    Node& node = CreateNode("n");
    Actor& actor = node.Add<Actor>();
};

TEST_F(Time, CoroutinesResumeInStartOrder) {
    actor.Start(Record("next frame", NextFrame()));
    actor.Start(Record("0.5 s of real time", RealSeconds(0.5)));
    actor.Start(Record("condition", Until([] { return true; })));
    actor.Start(Record("0 s", Seconds(0)));
    EXPECT_THAT(TakeEvents(), IsEmpty());

    app.AdvanceFrame(0.5);
    EXPECT_THAT(TakeEvents(), ElementsAre("next frame", "0.5 s of real time", "condition", "0 s"));
}

TEST_F(Time, CoroutinesCanWaitForEndOfFrame) {
    actor.Start(Record("end of frame", EndOfFrame()));
    actor.Start(Record("next frame", NextFrame()));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("next frame", "end of frame"));
}

TEST_F(Time, LongWaitDoesNotDelayShorterOne) {
    actor.Start(Record("1 s", Seconds(1)));
    actor.Start(Record("0.5 s", Seconds(0.5)));
    app.AdvanceFrame(0.5);
    EXPECT_THAT(TakeEvents(), ElementsAre("0.5 s"));
}

TEST_F(Time, WaitsInGameTimeFollowTimeScale) {
    constexpr float halfSpeed = 0.5f;
    Service<Clock>().SetTimeScale(halfSpeed);
    actor.Start(Record("1 s", Seconds(1)));
    actor.Start(Record("1 s of real time", RealSeconds(1)));
    app.AdvanceFrame(1);
    EXPECT_THAT(TakeEvents(), ElementsAre("1 s of real time"));
    app.AdvanceFrame(0.75);
    EXPECT_THAT(TakeEvents(), IsEmpty());
    app.AdvanceFrame(0.25);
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

TEST_F(Time, CoroutineCanAwaitAnother) {
    const auto awaitOther = [this]() -> Coroutine {
        co_await Record("other finished", NextFrame());
        events.push_back("resumed");
    };
    actor.Start(awaitOther());
    EXPECT_THAT(TakeEvents(), IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("other finished", "resumed"));
}

TEST_F(Time, AwaitingCoroutineCanCatchException) {
    const auto awaitFailure = [this]() -> Coroutine {
        try {
            co_await Fail();
        } catch (const std::runtime_error& error) {
            events.push_back(error.what());
        }
    };
    actor.Start(awaitFailure());
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("broken"));
}

TEST_F(Time, UncaughtExceptionStopsOnlyItsCoroutine) {
    const auto awaitFailure = [this]() -> Coroutine {
        co_await Fail();
        events.push_back("resumed after failure");
    };
    const Log::Capture log;
    actor.Start(awaitFailure());
    actor.Start(Record("other resumed", NextFrame()));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("other resumed"));
    EXPECT_EQ(log.Count("A routine failed: broken"), 1);
}

TEST_F(Time, CoroutineStopsWhenObjectIsDeactivated) {
    const CoroutineHandle coroutine = actor.Start(Play("walk"));
    EXPECT_TRUE(coroutine.IsRunning());
    node.SetActive(false);
    EXPECT_FALSE(coroutine.IsRunning());
    EXPECT_THAT(TakeEvents(), ElementsAre("walk started", "walk stopped"));
}

TEST_F(Time, CoroutineStopsWhenObjectIsDestroyed) {
    const CoroutineHandle coroutine = actor.Start(Play("walk"));
    node.DestroyImmediate();
    EXPECT_FALSE(coroutine.IsRunning());
    EXPECT_THAT(TakeEvents(), ElementsAre("walk started", "walk stopped"));
}

TEST_F(Time, CoroutineContinuesWhenOnlyItsComponentIsDisabled) {
    const CoroutineHandle coroutine = actor.Start(Play("walk"));
    actor.SetEnabled(false);
    EXPECT_TRUE(coroutine.IsRunning());
}

TEST_F(Time, DestroyedComponentStartsNoCoroutine) {
    auto& component = node.Add<DestructionCallback>();
    component.onDestroyed = [&] {
        events.push_back("destroyed");
        component.Start(Play("walk"));
    };
    component.DestroyImmediate();
    EXPECT_THAT(TakeEvents(), ElementsAre("destroyed"));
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

/// A fixture with an inactive object, whose coroutines start one after the other when it becomes
/// active.
struct PendingCoroutines : Time {
    PendingCoroutines() { node.SetActive(false); }
};

TEST_F(PendingCoroutines, StartWhenObjectBecomesActive) {
    const CoroutineHandle coroutine = actor.Start(Play("walk"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), IsEmpty());

    node.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("walk started"));
    EXPECT_TRUE(coroutine.IsRunning());
}

TEST_F(PendingCoroutines, StartEvenIfComponentIsDisabled) {
    actor.SetEnabled(false);
    actor.Start(Play("walk"));
    node.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("walk started"));
}

TEST_F(PendingCoroutines, FirstMayStopNext) {
    CoroutineHandle next;
    actor.Start(Play("first", [&] { next.Stop(); }));
    next = actor.Start(Play("next"));
    node.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("first started"));
}

TEST_F(PendingCoroutines, FirstMayDeactivateObject) {
    actor.Start(Play("first", [&] { node.SetActive(false); }));
    actor.Start(Play("next"));
    node.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("first started", "first stopped"));
}

TEST_F(Time, GameTimeHasNoRoundingErrors) {
    for (int i = 0; i < 10; ++i) app.AdvanceFrame(0.1);
    EXPECT_EQ(Service<Clock>().Time(), 1.0);
}

TEST_F(Time, SimulatedFramesAreNotClamped) {
    app.AdvanceFrame(60);
    EXPECT_EQ(Service<Clock>().DeltaTime(), 60.0f);
}

/// A fixture with a frame that takes a minute, while the clock follows the system clock.
struct LongFrame : Time {
    LongFrame() {
        clock.FollowSystemClock();
        startTime = clock.UtcNow();
        // This minute is added to the system clock's time.
        app.AdvanceFrame(60);
    }

    Clock& clock = Service<Clock>();
    DateTime startTime;
};

TEST_F(LongFrame, IsClampedInGameTime) {
    EXPECT_EQ(clock.DeltaTime(), Clock::maxFrameDelta);
}

TEST_F(LongFrame, IsNotClampedInRealTime) {
    EXPECT_GE(clock.UnscaledDeltaTime(), 60.0f);
    EXPECT_GE((clock.UtcNow() - startTime).ticks, 60 * TimeSpan::ticksPerSecond);
}

TEST(RandomTest, NumbersStayInRange) {
    Random random;
    for (int i = 0; i < 1000; ++i) EXPECT_THAT(random.Range(-1, 2), AllOf(Ge(-1), Le(2)));
}

TEST(RandomTest, EachIndexIsReturned) {
    Random random;
    std::set<int32_t> indices;
    for (int i = 0; i < 1000; ++i) indices.insert(random.Index(3));
    EXPECT_THAT(indices, ElementsAre(0, 1, 2));
}

TEST(RandomTest, IndexOfEmptyListIsZero) {
    EXPECT_EQ(Random().Index(0), 0);
}

}  // namespace
}  // namespace ruvo::host
