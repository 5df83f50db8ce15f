#include <gmock/gmock.h>

#include <string>
#include <thread>
#include <vector>

#include "base/Log.h"
#include "base/Services.h"
#include "core/ThreadHelper.h"
#include "host/Application.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct ThreadsDispatch : testing::Test {
    host::Application app;
    std::vector<std::string> callLog;

    std::vector<std::string> TakeCallLog() { return std::exchange(callLog, {}); }
    static void OnAnotherThread(const std::function<void()>& work) { std::thread(work).join(); }
};

TEST_F(ThreadsDispatch, RunsImmediatelyOnlyOnMainThread) {
    const auto logCall = [&](const std::string& name, int number) {
        EXPECT_TRUE(ThreadHelper::IsInMainThread());
        callLog.push_back(name + " " + std::to_string(number));
    };
    const auto wrappedCallback = ThreadHelper::WrapCallback(logCall);
    ThreadHelper::RunInMainThread(logCall, "callback", 1);
    wrappedCallback("wrapped callback", 2);
    EXPECT_THAT(TakeCallLog(), ElementsAre("callback 1", "wrapped callback 2"));

    OnAnotherThread([&] {
        EXPECT_FALSE(ThreadHelper::IsInMainThread());
        std::string name = "callback";
        ThreadHelper::RunInMainThread(logCall, name, 3);
        wrappedCallback(name, 4);
        // The waiting callbacks have their own copies of the name.
        name = "changed later";
    });
    EXPECT_THAT(TakeCallLog(), IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(TakeCallLog(), ElementsAre("callback 3", "callback 4"));
}

TEST_F(ThreadsDispatch, FrameBudgetLimitsNumberOfCallbacks) {
    constexpr float defaultBudget = 0;
    const struct {
        float budget;
        std::vector<std::vector<int>> callbacksPerFrame;
    } cases[] = {
        {0.01f, {{1, 2}, {3, 4}, {5}}},
        {0.001f, {{1}, {2}, {3}, {4}, {5}}},
        {defaultBudget, {{1, 2, 3, 4, 5}}},
    };
    std::vector<int> finishedCallbacks;
    const auto workForSixMilliseconds = [&](int callback) {
        finishedCallbacks.push_back(callback);
        Service<host::Clock>().Advance(0.006);
    };
    // A failed callback uses up its time, but doesn't delay the others any further.
    const auto workAndFail = [&](int callback) {
        workForSixMilliseconds(callback);
        throw std::runtime_error("broken");
    };
    ThreadHelper::InitThreadHandler();
    const Log::Capture log;
    for (const auto& [budget, callbacksPerFrame] : cases) {
        ThreadHelper::SetTheshold(budget);
        OnAnotherThread([&] {
            ThreadHelper::RunInMainThread(workForSixMilliseconds, 1);
            ThreadHelper::RunInMainThread(workForSixMilliseconds, 2);
            ThreadHelper::RunInMainThread(workAndFail, 3);
            ThreadHelper::RunInMainThread(workForSixMilliseconds, 4);
            ThreadHelper::RunInMainThread(workForSixMilliseconds, 5);
        });
        for (const std::vector<int>& expectedCallbacks : callbacksPerFrame) {
            finishedCallbacks.clear();
            app.AdvanceFrame();
            EXPECT_EQ(finishedCallbacks, expectedCallbacks)
                << "with a budget of " << budget << " s";
        }
    }
    EXPECT_EQ(log.Count("broken"), 3) << "once for each budget";
    EXPECT_EQ(log.Entries().size(), 3u);
}

TEST_F(ThreadsDispatch, PreservesCallOrderOfEachThread) {
    ThreadHelper::InitThreadHandler();
    constexpr int callsPerThread = 1000;
    std::vector<int> next(4);
    std::vector<std::thread> threads;
    for (int& nextNumber : next) {
        threads.emplace_back([&nextNumber] {
            for (int i = 0; i < callsPerThread; ++i) {
                ThreadHelper::RunInMainThread([&nextNumber, i] { EXPECT_EQ(nextNumber++, i); });
            }
        });
    }
    for (int i = 0; i < 10; ++i) app.AdvanceFrame();
    for (std::thread& thread : threads) thread.join();
    app.AdvanceFrame();
    EXPECT_EQ(next, std::vector<int>(4, callsPerThread));
}

TEST_F(ThreadsDispatch, OtherThreadsNeedHandler) {
    const Log::Capture log;
    const auto failIfCalled = [] { ADD_FAILURE() << "this callback was rejected"; };
    OnAnotherThread(
        [&] { EXPECT_THROW(ThreadHelper::RunInMainThread(failIfCalled), std::logic_error); });
    EXPECT_GE(log.Count("Failed to create thread handler.\n"), 1);

    // The rejected callback isn't called later.
    ThreadHelper::InitThreadHandler();
    app.AdvanceFrame();
}

TEST_F(ThreadsDispatch, OtherThreadsDoNotReplaceHandler) {
    ThreadHelper::InitThreadHandler();
    const Log::Capture log;
    OnAnotherThread([] { ThreadHelper::InitThreadHandler(); });
    EXPECT_EQ(log.Entries().size(), 0u) << "an attempt would have been logged as an error";
}

TEST_F(ThreadsDispatch, CallbacksWaitUntilDestroyedHandlerIsReplaced) {
    ThreadHelper::InitThreadHandler();
    const auto& handler = *Service<host::Scenes>().FindComponent<host::Component>();
    handler.GetNode().DestroyImmediate();
    OnAnotherThread([&] { ThreadHelper::RunInMainThread([&] { callLog.push_back("callback"); }); });
    app.AdvanceFrame();
    EXPECT_THAT(TakeCallLog(), IsEmpty());

    ThreadHelper::InitThreadHandler();
    app.AdvanceFrame();
    EXPECT_THAT(TakeCallLog(), ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, RejectsEmptyFunctions) {
    const std::function<void()> none;
    EXPECT_THROW(ThreadHelper::RunInMainThread(none), std::invalid_argument);
    EXPECT_THROW(ThreadHelper::WrapCallback(none), std::invalid_argument);
}

}  // namespace
}  // namespace ruvo
