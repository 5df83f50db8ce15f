#include <gmock/gmock.h>

#include <atomic>
#include <string>
#include <thread>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/QmScheduler.h"
#include "core/SmartStepHelper.h"
#include "core/waiting/TimeSpanAccurate.h"
#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"

namespace ruvo {
namespace {

using Flags = QmScheduler::ScheduleFlags;
using testing::ElementsAre;
using TimeSpanAccurate::FromSecond;

struct ThreadsScheduler : testing::Test {
    host::Application app;
    host::Clock& clock = Service<host::Clock>();
    QmScheduler& timers = QmScheduler::Instance();
    Log::Capture log;
    std::vector<std::string> callLog;

    /// Returns a callback that logs its name and the time since the test started, such as "alarm
    /// after 4 s".
    QmScheduler::Callback LogCall(const char* name) {
        return [this, name] {
            callLog.push_back(Format("{0} after {1} s", name, Floor(clock.RealTime())));
        };
    }
    /// Runs the game for the given number of seconds, and returns the calls during this time.
    std::vector<std::string> Play(double seconds) {
        callLog.clear();
        app.RunFor(seconds);
        return callLog;
    }
    void ChangeSystemTime(double seconds) { clock.SetUtcNow(clock.UtcNow() + FromSecond(seconds)); }
};

TEST_F(ThreadsScheduler, SupportsTimeoutsIntervalsAndAlarms) {
    const DateTime now = clock.UtcNow();
    // Timers have consecutive IDs.
    EXPECT_EQ(timers.SetTimeout(FromSecond(2), LogCall("timeout")), 1);
    EXPECT_EQ(timers.SetInterval(FromSecond(3), LogCall("interval")), 2);
    EXPECT_EQ(timers.SetAlarm((now + FromSecond(4)).ToLocal(), LogCall("alarm")), 3);
    EXPECT_EQ(timers.ResumeTimeout(now + FromSecond(-1), FromSecond(6), LogCall("old timeout")), 4);
    EXPECT_THAT(Play(7.5), ElementsAre("timeout after 2 s", "interval after 3 s", "alarm after 4 s",
                                       "old timeout after 5 s", "interval after 6 s"));
}

TEST_F(ThreadsScheduler, TimersCanBeCancelled) {
    const int32_t timeout = timers.SetTimeout(FromSecond(1), LogCall("timeout"));
    const int32_t interval = timers.SetInterval(FromSecond(2), LogCall("interval"));
    EXPECT_THAT(Play(2.5), ElementsAre("timeout after 1 s", "interval after 2 s"));

    EXPECT_FALSE(timers.RemoveHandler(timeout)) << "it has already ended";
    EXPECT_TRUE(timers.RemoveHandler(interval));
    EXPECT_THAT(Play(2), ElementsAre());
    EXPECT_FALSE(timers.RemoveHandler(interval));
    EXPECT_GT(timers.SetTimeout(FromSecond(1), LogCall("later timeout")), interval)
        << "an old ID must not cancel a new timer";
}

TEST_F(ThreadsScheduler, ChecksTimersOnlyWhileThereAreAny) {
    constexpr const char* started = "routine was requested";
    constexpr const char* ended = "routine was dismissed";
    timers.SetTimeout(FromSecond(1), LogCall("first"));
    timers.SetTimeout(FromSecond(2), LogCall("second"));
    app.RunFor(1.5);
    EXPECT_EQ(log.Count(started), 1);
    EXPECT_EQ(log.Count(ended), 0) << "the second timer is still running";
    app.RunFor(1);
    EXPECT_EQ(log.Count(ended), 1);

    // The next timer starts the checks again. It is due immediately, so they end immediately.
    callLog.clear();
    timers.SetTimeout({}, LogCall("immediate call"));
    EXPECT_THAT(callLog, ElementsAre("immediate call after 2 s"));
    EXPECT_EQ(log.Count(started), 2);
    EXPECT_EQ(log.Count(ended), 2);
}

TEST_F(ThreadsScheduler, CatchesUpOnMissedCallsUnlessDisabled) {
    int callCount = 0;
    int callCountWithoutQueue = 0;
    timers.SetInterval(FromSecond(3), [&] { ++callCount; });
    timers.SetInterval(FromSecond(3), [&] { ++callCountWithoutQueue; }, Flags::DoNotQueue);

    app.AdvanceFrame(13);
    EXPECT_EQ(callCount, 1) << "there is only one call in each frame";
    app.RunFor(1.9);
    EXPECT_EQ(callCount, 4) << "calls were due after 3, 6, 9 and 12 seconds";
    EXPECT_EQ(callCountWithoutQueue, 1) << "only one of the four missed calls is made up for";

    // Both have another call after 15 seconds.
    app.RunFor(0.2);
    EXPECT_EQ(callCount, 5);
    EXPECT_EQ(callCountWithoutQueue, 2);
}

TEST_F(ThreadsScheduler, IntervalsMustBePositive) {
    EXPECT_THROW(timers.SetInterval({}, LogCall("interval")), std::invalid_argument);
}

TEST_F(ThreadsScheduler, OnlyDateBasedTimersFollowSystemClock) {
    constexpr double hour = 3600;
    timers.SetTimeout(FromSecond(2), LogCall("timeout"));
    timers.SetInterval(FromSecond(3), LogCall("interval"));
    timers.SetAlarm(clock.UtcNow() + FromSecond(hour + 1), LogCall("alarm"));
    timers.ResumeInterval(clock.UtcNow() + FromSecond(1), FromSecond(hour), LogCall("hourly call"));

    // The clock is set back, so the alarm and the hourly call have to wait.
    ChangeSystemTime(-hour);
    EXPECT_THAT(Play(4.5), ElementsAre("timeout after 2 s", "interval after 3 s"));

    // The clock is right again.
    ChangeSystemTime(hour);
    EXPECT_THAT(Play(1), ElementsAre("hourly call after 4 s"));

    // The clock is set forward.
    ChangeSystemTime(hour);
    EXPECT_THAT(Play(1),
                ElementsAre("alarm after 5 s", "hourly call after 5 s", "interval after 6 s"));
}

TEST_F(ThreadsScheduler, CallbacksMayAddAndCancelTimers) {
    int32_t interval = 0;
    interval = timers.SetInterval(FromSecond(1), [&] {
        LogCall("interval")();
        EXPECT_TRUE(timers.RemoveHandler(interval));
        timers.SetTimeout({}, LogCall("added timeout"));
        timers.RemoveHandler(timers.SetTimeout({}, LogCall("cancelled timeout")));
    });
    timers.SetTimeout(FromSecond(1), LogCall("other timeout"));
    EXPECT_THAT(Play(3.5), ElementsAre("interval after 1 s", "other timeout after 1 s",
                                       "added timeout after 1 s"));
}

TEST_F(ThreadsScheduler, ReportsEachCallEvenIfItFailsOrCancelsItsTimer) {
    const Subscription subscription = timers.OnScheduleFired.Subscribe(
        [&](int32_t id) { callLog.push_back(Format("event for timer {0}", id)); });
    timers.SetTimeout(FromSecond(1), [] { throw std::runtime_error("broken"); });
    int32_t interval = 0;
    interval = timers.SetInterval(FromSecond(1), [&] {
        LogCall("interval")();
        timers.RemoveHandler(interval);
    });
    EXPECT_THAT(Play(1.5),
                ElementsAre("event for timer 1", "interval after 1 s", "event for timer 2"));
    EXPECT_EQ(log.Count("broken"), 1);
}

TEST_F(ThreadsScheduler, OtherThreadsMayCancelTimers) {
    const int32_t timer = timers.SetInterval(FromSecond(0.01), [] {});
    std::atomic<bool> isRemoved = false;
    std::thread other([&] {
        EXPECT_TRUE(QmScheduler::Instance().RemoveHandler(timer));
        // The main thread removes the cancelled timer in one of the next frames.
        while (QmScheduler::Instance().RemoveHandler(timer)) std::this_thread::yield();
        isRemoved = true;
    });
    while (!isRemoved) app.AdvanceFrame();
    other.join();
}

TEST_F(ThreadsScheduler, HasOnlyOneInstance) {
    host::Node& node = host::CreateNode<QmScheduler>("second");
    EXPECT_EQ(log.Count("[QMScheduler] Duplicated QMScheduler found!"), 1);
    app.AdvanceFrame();
    EXPECT_EQ(node.Get<QmScheduler>(), nullptr);
    EXPECT_EQ(&QmScheduler::Instance(), &timers);

    // Once the first one is destroyed, there can be another one.
    timers.DestroyImmediate();
    EXPECT_NE(&QmScheduler::Instance(), &timers);
}

struct StepRunnerTest : testing::Test {
    host::Application app;
    host::Clock& clock = Service<host::Clock>();
    struct Owner : host::Component {};
    Owner& owner = host::CreateNode("owner").Add<Owner>();
    int stepCount = 0;

    /// Takes `count` steps of `seconds` each, pauses for five seconds, and takes a last step.
    Steps TakeSteps(int count, double seconds = 0) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(seconds);
            ++stepCount;
            co_yield {};
        }
        co_yield host::Seconds(5);
        ++stepCount;
    }
};

TEST_F(StepRunnerTest, RunsUntilStepHasToWait) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(10); });
    EXPECT_TRUE(runner.Resume());
    EXPECT_EQ(stepCount, 10);
    EXPECT_EQ(runner.Current().seconds, 5);
}

TEST_F(StepRunnerTest, CanRestartUntilAllStepsHaveEnded) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(10); });
    EXPECT_TRUE(runner.Resume());
    runner.Reset();
    EXPECT_TRUE(runner.Resume());
    EXPECT_EQ(stepCount, 20);

    EXPECT_FALSE(runner.Resume());
    EXPECT_FALSE(runner.Resume());
    EXPECT_THROW(runner.Reset(), ObjectDisposedError);
}

TEST_F(StepRunnerTest, WaitsForNextFrameOnceBudgetIsUsedUp) {
    constexpr double stepTime = 0.6 * host::Clock::maxFrameDelta;
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(5, stepTime); });
    std::vector<int> stepCounts;
    for (int frame = 0; frame < 4; ++frame) {
        runner.Resume();
        stepCounts.push_back(stepCount);
    }
    EXPECT_THAT(stepCounts, ElementsAre(2, 4, 5, 6)) << "there is a pause after the fifth step";
}

TEST_F(StepRunnerTest, RunsAsComponentCoroutine) {
    const auto routine = SmartStepHelper::StartSteps(&owner, [&] { return TakeSteps(3); });
    EXPECT_EQ(stepCount, 3) << "all steps before the pause run immediately";
    app.AdvanceFrame(4);
    EXPECT_EQ(stepCount, 3) << "the pause isn't over yet";
    app.AdvanceFrame(1);
    EXPECT_EQ(stepCount, 4);
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(StepRunnerTest, NeedsOwnerAndSteps) {
    EXPECT_FALSE(SmartStepHelper::StartSteps(nullptr, [&] { return TakeSteps(1); }).IsRunning());
    EXPECT_FALSE(SmartStepHelper::StartSteps(&owner, {}).IsRunning());
    EXPECT_EQ(stepCount, 0);
}

}  // namespace
}  // namespace ruvo
