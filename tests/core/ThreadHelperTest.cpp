#include <gmock/gmock.h>

#include <numeric>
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

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

struct ThreadsDispatch : testing::Test {
    static void OnAnotherThread(const std::function<void()>& work) { std::thread(work).join(); }
    static void DestroyAllNodes() {
        const auto& scenes = Service<host::Scenes>();
        while (auto* const component = scenes.FindComponent<host::Component>()) {
            component->GetNode().DestroyImmediate();
        }
    }

    host::Application app;
    std::vector<std::string> callLog;
    /// Logs its argument. Must be called on the main thread.
    const std::function<void(const std::string&)> logCall = [this](const std::string& name) {
        EXPECT_TRUE(ThreadHelper::IsInMainThread());
        callLog.push_back(name);
    };
};

TEST_F(ThreadsDispatch, MainThreadIsRecognised) {
    EXPECT_TRUE(ThreadHelper::IsInMainThread());
    OnAnotherThread([] { EXPECT_FALSE(ThreadHelper::IsInMainThread()); });
}

TEST_F(ThreadsDispatch, MainThreadRunsCallbackImmediately) {
    ThreadHelper::RunInMainThread(logCall, "callback");
    EXPECT_THAT(callLog, ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, CallbackOfOtherThreadRunsInNextFrame) {
    ThreadHelper::InitThreadHandler();
    OnAnotherThread([this] { ThreadHelper::RunInMainThread(logCall, "callback"); });
    EXPECT_THAT(callLog, IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(callLog, ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, MainThreadRunsWrappedCallbackImmediately) {
    ThreadHelper::WrapCallback(logCall)("callback");
    EXPECT_THAT(callLog, ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, WrappedCallbackCalledByOtherThreadRunsInNextFrame) {
    ThreadHelper::InitThreadHandler();
    const auto wrappedCallback = ThreadHelper::WrapCallback(logCall);
    OnAnotherThread([&] { wrappedCallback("callback"); });
    EXPECT_THAT(callLog, IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(callLog, ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, QueuedCallbacksCopyTheirArguments) {
    ThreadHelper::InitThreadHandler();
    OnAnotherThread([this] {
        std::string name = "original name";
        ThreadHelper::RunInMainThread(logCall, name);
        ThreadHelper::WrapCallback(logCall)(name);
        name = "changed name";
    });
    app.AdvanceFrame();
    EXPECT_THAT(callLog, ElementsAre("original name", "original name"));
}

TEST_F(ThreadsDispatch, FailedCallbackDoesNotAffectOthers) {
    ThreadHelper::InitThreadHandler();
    const Log::Capture log;
    OnAnotherThread([this] {
        ThreadHelper::RunInMainThread([] { throw std::runtime_error("broken"); });
        ThreadHelper::RunInMainThread(logCall, "next callback");
    });
    app.AdvanceFrame();
    EXPECT_EQ(log.Count("broken"), 1);
    EXPECT_THAT(callLog, ElementsAre("next callback"));
}

TEST_F(ThreadsDispatch, CallOrderOfEachThreadIsPreserved) {
    ThreadHelper::InitThreadHandler();
    std::vector<int> numbers(1000);
    std::iota(numbers.begin(), numbers.end(), 1);
    std::vector<std::vector<int>> callsByThread(4);
    std::vector<std::thread> threads;
    for (std::vector<int>& calls : callsByThread) {
        threads.emplace_back([&] {
            for (const int number : numbers) {
                ThreadHelper::RunInMainThread([&calls, number] { calls.push_back(number); });
            }
        });
    }
    // Runs the first callbacks while the threads are adding more.
    for (int i = 0; i < 10; ++i) app.AdvanceFrame();
    for (std::thread& thread : threads) thread.join();
    app.AdvanceFrame();
    EXPECT_THAT(callsByThread, Each(numbers));
}

TEST_F(ThreadsDispatch, CallbackIsRejectedWithoutHandler) {
    const Log::Capture log;
    OnAnotherThread([this] {
        EXPECT_THROW(ThreadHelper::RunInMainThread(logCall, "callback"), std::logic_error);
    });
    EXPECT_EQ(log.Count("Failed to create thread handler.\n"), 1);

    ThreadHelper::InitThreadHandler();
    app.AdvanceFrame();
    EXPECT_THAT(callLog, IsEmpty());
}

TEST_F(ThreadsDispatch, FirstCallbackOfMainThreadCreatesHandler) {
    ThreadHelper::RunInMainThread(logCall, "first");
    OnAnotherThread([this] { ThreadHelper::RunInMainThread(logCall, "second"); });
    app.AdvanceFrame();
    EXPECT_THAT(callLog, ElementsAre("first", "second"));
}

TEST_F(ThreadsDispatch, OtherThreadsDoNotReplaceHandler) {
    ThreadHelper::InitThreadHandler();
    const Log::Capture log;
    OnAnotherThread([] { ThreadHelper::InitThreadHandler(); });
    EXPECT_EQ(log.Entries().size(), 0u) << "an attempt would have been logged as an error";
}

TEST_F(ThreadsDispatch, CallbacksWaitUntilDestroyedHandlerIsReplaced) {
    ThreadHelper::InitThreadHandler();
    DestroyAllNodes();  // including the handler
    OnAnotherThread([this] { ThreadHelper::RunInMainThread(logCall, "callback"); });
    app.AdvanceFrame();
    EXPECT_THAT(callLog, IsEmpty());

    ThreadHelper::InitThreadHandler();
    app.AdvanceFrame();
    EXPECT_THAT(callLog, ElementsAre("callback"));
}

TEST_F(ThreadsDispatch, RejectsEmptyFunctions) {
    const std::function<void()> none;
    EXPECT_THROW(ThreadHelper::RunInMainThread(none), std::invalid_argument);
    EXPECT_THROW(ThreadHelper::WrapCallback(none), std::invalid_argument);
}

struct ThreadsFrameBudget : ThreadsDispatch {
    static constexpr float millisecond = 0.001f;

    ThreadsFrameBudget() { ThreadHelper::InitThreadHandler(); }

    void Work(float duration) {
        ++callCount;
        Service<host::Clock>().Advance(duration);
    }
    void QueueCallbacks(int count, float duration) {
        OnAnotherThread([=, this] {
            for (int i = 0; i < count; ++i) {
                ThreadHelper::RunInMainThread([=, this] { Work(duration); });
            }
        });
    }
    /// Runs a frame, and returns the number of callbacks that have run in it.
    int RunFrame() {
        callCount = 0;
        app.AdvanceFrame();
        return callCount;
    }

    int callCount = 0;
};

TEST_F(ThreadsFrameBudget, LimitsNumberOfCallbacks) {
    ThreadHelper::SetTheshold(10 * millisecond);
    QueueCallbacks(5, 6 * millisecond);
    EXPECT_EQ(RunFrame(), 2);
    EXPECT_EQ(RunFrame(), 2);
    EXPECT_EQ(RunFrame(), 1);
}

TEST_F(ThreadsFrameBudget, AllowsOneCallbackEvenIfTooLong) {
    ThreadHelper::SetTheshold(1 * millisecond);
    QueueCallbacks(2, 6 * millisecond);
    EXPECT_EQ(RunFrame(), 1);
    EXPECT_EQ(RunFrame(), 1);
}

TEST_F(ThreadsFrameBudget, IsTenthOfSecondByDefault) {
    QueueCallbacks(5, 30 * millisecond);
    EXPECT_EQ(RunFrame(), 4);
    EXPECT_EQ(RunFrame(), 1);
}

TEST_F(ThreadsFrameBudget, IncludesFailedCallbacks) {
    ThreadHelper::SetTheshold(10 * millisecond);
    const Log::Capture expectedError;
    OnAnotherThread([this] {
        ThreadHelper::RunInMainThread([this] {
            Work(20 * millisecond);
            throw std::runtime_error("broken");
        });
    });
    QueueCallbacks(1, 1 * millisecond);
    EXPECT_EQ(RunFrame(), 1) << "only the failed callback should run, as it uses up the budget";
    EXPECT_EQ(RunFrame(), 1) << "the other callback should run in the next frame";
}

}  // namespace
}  // namespace ruvo
