#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Services.h"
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
using TimeSpanAccurate::FromSecond;

struct ThreadsScheduler : testing::Test {
    host::Application app;
    host::Clock& clock = Service<host::Clock>();
    QmScheduler& timers = QmScheduler::Instance();
    Log::Capture log;
    std::string callLog;

    QmScheduler::Callback LogCall(const char* text) {
        return [this, text] { callLog += text; };
    }
    /// Runs the game for the given number of seconds, and returns the text logged by callbacks,
    /// with a dot after each second.
    std::string Play(int seconds) {
        callLog.clear();
        for (int i = 0; i < seconds; ++i) {
            app.RunFor(1);
            callLog += '.';
        }
        return callLog;
    }
};

TEST_F(ThreadsScheduler, SupportsTimeoutsIntervalsAndAlarms) {
    EXPECT_EQ(timers.SetTimeout(FromSecond(2), LogCall("t")), 1);
    EXPECT_EQ(timers.SetInterval(FromSecond(3), LogCall("i")), 2);
    EXPECT_EQ(timers.SetAlarm((clock.UtcNow() + FromSecond(4)).ToLocal(), LogCall("a")), 3);
    EXPECT_EQ(timers.ResumeTimeout(clock.UtcNow() + FromSecond(-1), FromSecond(6), LogCall("r")),
              4);
    app.RunFor(0.5);
    EXPECT_EQ(Play(7), ".t.i.a.r.i..");
    EXPECT_FALSE(timers.RemoveHandler(1));
    EXPECT_TRUE(timers.RemoveHandler(2));
    EXPECT_EQ(Play(4), "....");
    EXPECT_FALSE(timers.RemoveHandler(2));
    EXPECT_EQ(log.Count("[QMScheduler]"), 2);

    callLog.clear();
    EXPECT_EQ(timers.SetTimeout({}, LogCall("now")), 5);
    EXPECT_EQ(callLog, "now");
    EXPECT_EQ(log.Count("[QMScheduler]"), 4);
}

TEST_F(ThreadsScheduler, CatchesUpOnMissedCallsUnlessDisabled) {
    for (const auto& [flags, callsWhenLate] : {std::pair(Flags::None, 4), {Flags::DoNotQueue, 1}}) {
        int calls = 0;
        const int32_t id = timers.SetInterval(FromSecond(3), [&] { ++calls; }, flags);
        app.AdvanceFrame(13);
        EXPECT_EQ(calls, 1);
        app.RunFor(1.9);
        EXPECT_EQ(calls, callsWhenLate);
        app.RunFor(0.2);
        EXPECT_EQ(calls, callsWhenLate + 1);
        timers.RemoveHandler(id);
        app.RunFor(3);
    }
    EXPECT_THROW(timers.SetInterval({}, LogCall("")), std::invalid_argument);
}

TEST_F(ThreadsScheduler, OnlyDateBasedTimersFollowSystemClock) {
    timers.SetTimeout(FromSecond(2.5), LogCall("t"));
    timers.SetInterval(FromSecond(1.4), LogCall("i"));
    timers.SetAlarm(clock.UtcNow() + FromSecond(3601), LogCall("a"));
    timers.ResumeInterval(clock.UtcNow() + FromSecond(1), FromSecond(3600), LogCall("d"));
    clock.SetUtcNow(clock.UtcNow() + FromSecond(-3600));
    EXPECT_EQ(Play(4), ".i.ti..");
    clock.SetUtcNow(clock.UtcNow() + FromSecond(3600));
    EXPECT_EQ(Play(1), "di.");
    clock.SetUtcNow(clock.UtcNow() + FromSecond(3600));
    EXPECT_EQ(Play(1), "adi.");
}

TEST_F(ThreadsScheduler, CallbacksMayThrowAddAndCancelTimers) {
    int32_t self = 0;
    const Subscription subscription =
        timers.OnScheduleFired.Subscribe([&](int32_t id) { callLog += std::to_string(id); });
    self = timers.SetInterval(FromSecond(1), [&] {
        callLog += "self";
        EXPECT_TRUE(timers.RemoveHandler(self));
        timers.SetTimeout({}, LogCall("next"));
        timers.RemoveHandler(timers.SetTimeout({}, LogCall("never")));
        throw std::runtime_error("broken");
    });
    timers.SetTimeout(FromSecond(1), LogCall("other"));
    app.RunFor(0.5);
    EXPECT_EQ(Play(3), "self1other2next3...");
    EXPECT_EQ(log.Count("broken"), 1);
}

TEST_F(ThreadsScheduler, OtherThreadsMayCancelTimers) {
    const int32_t id = timers.SetInterval(FromSecond(0.01), [] {});
    std::atomic<bool> isCancelled = false;
    std::thread other([&] {
        while (QmScheduler::Instance().RemoveHandler(id)) std::this_thread::yield();
        isCancelled = true;
    });
    while (!isCancelled) app.AdvanceFrame();
    other.join();
}

TEST_F(ThreadsScheduler, HasOnlyOneInstance) {
    host::Node& node = host::CreateNode<QmScheduler>("second");
    EXPECT_EQ(log.Count("[QMScheduler] Duplicated QMScheduler found!"), 1);
    app.AdvanceFrame();
    EXPECT_EQ(node.Get<QmScheduler>(), nullptr);
    EXPECT_EQ(&QmScheduler::Instance(), &timers);
    timers.DestroyImmediate();
    EXPECT_NE(&QmScheduler::Instance(), &timers);
}

struct StepRunnerTest : testing::Test {
    host::Application app;
    host::Clock& clock = Service<host::Clock>();
    int steps = 0;

    Steps Count(int maxCount, double seconds = 0) {
        for (int i = 0; i < maxCount; ++i) {
            clock.Advance(seconds);
            ++steps;
            co_yield {};
        }
        co_yield host::Seconds(5);
        ++steps;
    }
};

TEST_F(StepRunnerTest, PausesOnWaitOrExhaustedFrameBudget) {
    SmartStepHelper::RunSteps quickRunner([&] { return Count(10); });
    EXPECT_TRUE(quickRunner.Resume());
    EXPECT_EQ(steps, 10);
    EXPECT_EQ(quickRunner.Current().seconds, 5);
    quickRunner.Reset();
    EXPECT_TRUE(quickRunner.Resume());
    EXPECT_EQ(steps, 20);
    EXPECT_FALSE(quickRunner.Resume());
    EXPECT_FALSE(quickRunner.Resume());
    EXPECT_THROW(quickRunner.Reset(), ObjectDisposedError);

    steps = 0;
    SmartStepHelper::RunSteps slowRunner([&] { return Count(5, 0.06); });
    for (const int expected : {2, 4, 5, 6}) {
        slowRunner.Resume();
        EXPECT_EQ(steps, expected);
    }
}

TEST_F(StepRunnerTest, RunsAsComponentCoroutine) {
    struct Owner : host::Component {};
    Owner& owner = host::CreateNode("n").Add<Owner>();
    EXPECT_FALSE(SmartStepHelper::StartSteps(nullptr, [&] { return Count(1); }).IsRunning());
    EXPECT_FALSE(SmartStepHelper::StartSteps(&owner, {}).IsRunning());
    EXPECT_EQ(steps, 0);
    const auto routine = SmartStepHelper::StartSteps(&owner, [&] { return Count(3); });
    EXPECT_EQ(steps, 3);
    app.AdvanceFrame(4);
    EXPECT_EQ(steps, 3);
    app.AdvanceFrame(1);
    EXPECT_EQ(steps, 4);
    EXPECT_FALSE(routine.IsRunning());
}

}  // namespace
}  // namespace ruvo
