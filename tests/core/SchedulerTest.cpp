#include <gmock/gmock.h>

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
using testing::IsEmpty;
using TimeSpanAccurate::FromHour;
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
    void ChangeSystemTime(TimeSpan change) { clock.SetUtcNow(clock.UtcNow() + change); }

    /// Log entries about the routine that checks the timers in each frame.
    static constexpr const char *checksStarted = "routine was requested",
                                *checksEnded = "routine was dismissed";
    /// The timers whose calls have been reported.
    std::vector<int32_t> reportedTimers;
    const Subscription subscription =
        timers.OnScheduleFired.Subscribe([this](int32_t id) { reportedTimers.push_back(id); });
};

TEST_F(ThreadsScheduler, TimeoutIsCalledOnce) {
    timers.SetTimeout(FromSecond(2), LogCall("timeout"));
    EXPECT_THAT(Play(5), ElementsAre("timeout after 2 s"));
}

TEST_F(ThreadsScheduler, IntervalIsCalledRepeatedly) {
    timers.SetInterval(FromSecond(2), LogCall("interval"));
    EXPECT_THAT(Play(5), ElementsAre("interval after 2 s", "interval after 4 s"));
}

TEST_F(ThreadsScheduler, AlarmIsCalledAtLocalTime) {
    const DateTime localTime = clock.UtcNow().ToLocal();
    timers.SetAlarm(localTime + FromSecond(2), LogCall("alarm"));
    EXPECT_THAT(Play(5), ElementsAre("alarm after 2 s"));
}

TEST_F(ThreadsScheduler, ResumedTimeoutIncludesTimeSinceItsStart) {
    const DateTime threeSecondsAgo = clock.UtcNow() + FromSecond(-3);
    timers.ResumeTimeout(threeSecondsAgo, FromSecond(5), LogCall("timeout"));
    EXPECT_THAT(Play(5), ElementsAre("timeout after 2 s"));
}

TEST_F(ThreadsScheduler, ImmediateTimeoutDoesNotWaitForNextFrame) {
    timers.SetTimeout({}, LogCall("timeout"));
    EXPECT_THAT(callLog, ElementsAre("timeout after 0 s"));
}

TEST_F(ThreadsScheduler, TimersAreNumberedFromOne) {
    EXPECT_EQ(timers.SetTimeout(FromSecond(1), LogCall("timeout")), 1);
    EXPECT_EQ(timers.SetInterval(FromSecond(1), LogCall("interval")), 2);
}

TEST_F(ThreadsScheduler, CancelledTimerIsNotCalled) {
    const int32_t interval = timers.SetInterval(FromSecond(2), LogCall("interval"));
    EXPECT_THAT(Play(3), ElementsAre("interval after 2 s"));
    EXPECT_TRUE(timers.RemoveHandler(interval));
    EXPECT_THAT(Play(3), IsEmpty());
    EXPECT_FALSE(timers.RemoveHandler(interval));
}

TEST_F(ThreadsScheduler, OldIdDoesNotCancelNewTimer) {
    const int32_t endedTimeout = timers.SetTimeout({}, LogCall("old timeout"));
    timers.SetTimeout(FromSecond(1), LogCall("new timeout"));
    EXPECT_FALSE(timers.RemoveHandler(endedTimeout));
    EXPECT_THAT(Play(2), ElementsAre("new timeout after 1 s"));
}

TEST_F(ThreadsScheduler, ChecksEndWithLastTimer) {
    timers.SetTimeout(FromSecond(1), LogCall("first"));
    timers.SetTimeout(FromSecond(3), LogCall("last"));
    EXPECT_THAT(Play(2), ElementsAre("first after 1 s"));
    EXPECT_EQ(log.Count(checksEnded), 0);
    EXPECT_THAT(Play(2), ElementsAre("last after 3 s"));
    EXPECT_EQ(log.Count(checksEnded), 1);
}

TEST_F(ThreadsScheduler, ChecksStartAgainWithNextTimer) {
    timers.SetTimeout(FromSecond(1), LogCall("first"));
    timers.SetTimeout(FromSecond(1), LogCall("second"));
    EXPECT_EQ(log.Count(checksStarted), 1) << "both timers should be checked together";
    Play(2);
    timers.SetTimeout(FromSecond(1), LogCall("third"));
    EXPECT_EQ(log.Count(checksStarted), 2);
}

TEST_F(ThreadsScheduler, MissedCallsAreMadeUpForInNextFrames) {
    timers.SetInterval(FromSecond(3), LogCall("interval"));
    app.AdvanceFrame(7);
    EXPECT_THAT(callLog, ElementsAre("interval after 7 s")) << "there is one call in each frame";
    EXPECT_THAT(Play(3), ElementsAre("interval after 7 s", "interval after 9 s"));
}

TEST_F(ThreadsScheduler, MissedCallsCanBeSkipped) {
    timers.SetInterval(FromSecond(3), LogCall("interval"), Flags::DoNotQueue);
    app.AdvanceFrame(7);
    EXPECT_THAT(callLog, ElementsAre("interval after 7 s"));
    EXPECT_THAT(Play(3), ElementsAre("interval after 9 s"));
}

TEST_F(ThreadsScheduler, IntervalsMustBePositive) {
    EXPECT_THROW(timers.SetInterval({}, LogCall("interval")), std::invalid_argument);
}

TEST_F(ThreadsScheduler, RelativeTimersIgnoreChangesOfSystemTime) {
    timers.SetTimeout(FromSecond(2), LogCall("timeout"));
    timers.SetInterval(FromSecond(3), LogCall("interval"));
    ChangeSystemTime(FromHour(1));
    EXPECT_THAT(Play(1), IsEmpty());
    ChangeSystemTime(FromHour(-2));
    EXPECT_THAT(Play(3), ElementsAre("timeout after 2 s", "interval after 3 s"));
}

TEST_F(ThreadsScheduler, AlarmFollowsSystemTime) {
    timers.SetAlarm(clock.UtcNow() + FromHour(1), LogCall("alarm"));
    EXPECT_THAT(Play(1), IsEmpty());
    ChangeSystemTime(FromHour(1));
    EXPECT_THAT(Play(1), ElementsAre("alarm after 1 s"));
}

TEST_F(ThreadsScheduler, ResumedIntervalFollowsSystemTime) {
    const DateTime firstCall = clock.UtcNow() + FromSecond(1);
    timers.ResumeInterval(firstCall, FromHour(1), LogCall("interval"));
    ChangeSystemTime(FromHour(-1));
    EXPECT_THAT(Play(2), IsEmpty()) << "the first call is now due in an hour";
    ChangeSystemTime(FromHour(1));
    EXPECT_THAT(Play(1), ElementsAre("interval after 2 s")) << "the first call is overdue";
    ChangeSystemTime(FromHour(1));
    EXPECT_THAT(Play(1), ElementsAre("interval after 3 s")) << "the second call is overdue";
}

TEST_F(ThreadsScheduler, CallbackMayCancelItsOwnTimer) {
    int32_t interval = 0;
    interval = timers.SetInterval(FromSecond(1), [&] {
        LogCall("interval")();
        EXPECT_TRUE(timers.RemoveHandler(interval));
    });
    timers.SetTimeout(FromSecond(1), LogCall("timeout"));
    EXPECT_THAT(Play(3), ElementsAre("interval after 1 s", "timeout after 1 s"));
}

TEST_F(ThreadsScheduler, TimerAddedByCallbackIsCalledAfterOthers) {
    timers.SetTimeout(FromSecond(1), [this] { timers.SetTimeout({}, LogCall("added timeout")); });
    timers.SetTimeout(FromSecond(1), LogCall("other timeout"));
    EXPECT_THAT(Play(2), ElementsAre("other timeout after 1 s", "added timeout after 1 s"));
}

TEST_F(ThreadsScheduler, CallbackMayCancelAddedTimer) {
    timers.SetTimeout(FromSecond(1), [this] {
        const int32_t addedTimeout = timers.SetTimeout({}, LogCall("added timeout"));
        EXPECT_TRUE(timers.RemoveHandler(addedTimeout));
    });
    EXPECT_THAT(Play(2), IsEmpty());
}

TEST_F(ThreadsScheduler, FailedCallIsReported) {
    const int32_t timeout =
        timers.SetTimeout(FromSecond(1), [] { throw std::runtime_error("broken"); });
    Play(2);
    EXPECT_THAT(reportedTimers, ElementsAre(timeout));
    EXPECT_EQ(log.Count("broken"), 1);
}

TEST_F(ThreadsScheduler, CallThatCancelsItsTimerIsReported) {
    int32_t interval = 0;
    interval = timers.SetInterval(FromSecond(1), [&] { timers.RemoveHandler(interval); });
    Play(2);
    EXPECT_THAT(reportedTimers, ElementsAre(interval));
}

TEST_F(ThreadsScheduler, OtherThreadMayCancelTimersWhileTheyRun) {
    constexpr double lessThanFrame = 0.01;
    std::vector<int32_t> intervals;
    for (int i = 0; i < 100; ++i) {
        intervals.push_back(timers.SetInterval(FromSecond(lessThanFrame), LogCall("interval")));
    }
    std::thread otherThread([&] {
        for (const int32_t interval : intervals) EXPECT_TRUE(timers.RemoveHandler(interval));
    });
    for (int frame = 0; frame < 20; ++frame) app.AdvanceFrame();
    otherThread.join();
    EXPECT_THAT(Play(1), IsEmpty()) << "all intervals are cancelled";
}

TEST_F(ThreadsScheduler, DuplicateIsRemoved) {
    host::Node& node = host::CreateNode<QmScheduler>("second");
    EXPECT_EQ(log.Count("[QMScheduler] Duplicated QMScheduler found!"), 1);
    app.AdvanceFrame();
    EXPECT_EQ(node.Get<QmScheduler>(), nullptr);
    EXPECT_EQ(&QmScheduler::Instance(), &timers);
}

TEST_F(ThreadsScheduler, DestroyedInstanceIsReplaced) {
    timers.DestroyImmediate();
    QmScheduler::Instance().SetTimeout(FromSecond(1), LogCall("timeout"));
    EXPECT_THAT(Play(2), ElementsAre("timeout after 1 s"));
}

struct StepRunnerTest : testing::Test {
    static constexpr double pause = 5;
    struct Owner : host::Component {};

    /// Takes `count` steps of `seconds` each, pauses, and takes a last step.
    Steps TakeSteps(int count, double seconds = 0) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(seconds);
            ++stepCount;
            co_yield {};
        }
        co_yield host::Seconds(pause);
        ++stepCount;
    }

    host::Application app;
    host::Clock& clock = Service<host::Clock>();
    Owner& owner = host::CreateNode("owner").Add<Owner>();
    int stepCount = 0;
};

TEST_F(StepRunnerTest, RunsUntilStepHasToWait) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(10); });
    EXPECT_TRUE(runner.Resume());
    EXPECT_EQ(stepCount, 10);
    EXPECT_EQ(runner.Current().seconds, pause);
}

TEST_F(StepRunnerTest, WaitsForNextFrameOnceBudgetIsUsedUp) {
    constexpr double moreThanHalfOfBudget = 0.6 * host::Clock::maxFrameDelta;
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(5, moreThanHalfOfBudget); });
    runner.Resume();
    EXPECT_EQ(stepCount, 2);
    runner.Resume();
    EXPECT_EQ(stepCount, 4);
}

TEST_F(StepRunnerTest, CanRestartBeforeLastStep) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(10); });
    EXPECT_TRUE(runner.Resume());
    runner.Reset();
    EXPECT_TRUE(runner.Resume());
    EXPECT_EQ(stepCount, 10 + 10);
}

TEST_F(StepRunnerTest, CannotRestartAfterLastStep) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(10); });
    EXPECT_TRUE(runner.Resume());
    EXPECT_FALSE(runner.Resume()) << "the step after the pause should be the last one";
    EXPECT_THROW(runner.Reset(), ObjectDisposedError);
}

TEST_F(StepRunnerTest, TakesNoStepsAfterLastOne) {
    SmartStepHelper::RunSteps runner([&] { return TakeSteps(1); });
    EXPECT_TRUE(runner.Resume());
    EXPECT_FALSE(runner.Resume());
    EXPECT_EQ(stepCount, 2);
    EXPECT_FALSE(runner.Resume());
    EXPECT_EQ(stepCount, 2);
}

TEST_F(StepRunnerTest, RunsAsComponentCoroutine) {
    const auto routine = SmartStepHelper::StartSteps(&owner, [&] { return TakeSteps(3); });
    EXPECT_EQ(stepCount, 3) << "all steps before the pause should run immediately";
    app.AdvanceFrame(pause - 1);
    EXPECT_EQ(stepCount, 3);
    app.AdvanceFrame(1);
    EXPECT_EQ(stepCount, 3 + 1);
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(StepRunnerTest, DoesNotRunWithoutOwner) {
    EXPECT_FALSE(SmartStepHelper::StartSteps(nullptr, [&] { return TakeSteps(1); }).IsRunning());
    EXPECT_EQ(stepCount, 0);
}

TEST_F(StepRunnerTest, DoesNotRunWithoutSteps) {
    EXPECT_FALSE(SmartStepHelper::StartSteps(&owner, {}).IsRunning());
}

}  // namespace
}  // namespace ruvo
