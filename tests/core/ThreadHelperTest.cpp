#include <gtest/gtest.h>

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

struct ThreadsDispatch : testing::Test {
    host::Application app;
    std::string callLog;

    std::string TakeCallLog() { return std::exchange(callLog, ""); }
    static void OnAnotherThread(const std::function<void()>& work) { std::thread(work).join(); }
};

TEST_F(ThreadsDispatch, RunsImmediatelyOnlyOnMainThread) {
    const auto logCall = [&](const std::string& text, int number) {
        EXPECT_TRUE(ThreadHelper::IsInMainThread());
        callLog += text + std::to_string(number);
    };
    const auto wrappedCallback = ThreadHelper::WrapCallback(logCall);
    ThreadHelper::RunInMainThread(logCall, "a", 1);
    wrappedCallback("b", 2);
    EXPECT_EQ(TakeCallLog(), "a1b2");

    OnAnotherThread([&] {
        EXPECT_FALSE(ThreadHelper::IsInMainThread());
        std::string text = "first";
        ThreadHelper::RunInMainThread(logCall, text, 3);
        wrappedCallback(text, 4);
        text = "changed";
    });
    EXPECT_EQ(TakeCallLog(), "");
    app.AdvanceFrame();
    EXPECT_EQ(TakeCallLog(), "first3first4");
}

TEST_F(ThreadsDispatch, RespectsFrameBudget) {
    struct Case {
        float budget;
        std::vector<std::string> frames;
    };
    ThreadHelper::InitThreadHandler();
    Log::Capture log;
    for (const Case& each : {Case{0.01f, {"01", "23", "4"}},
                             Case{0.001f, {"0", "1", "2", "3", "4"}}, Case{0, {"01234"}}}) {
        ThreadHelper::SetTheshold(each.budget);
        OnAnotherThread([&] {
            for (int i = 0; i < 5; ++i) {
                ThreadHelper::RunInMainThread([&, i] {
                    callLog += std::to_string(i);
                    Service<host::Clock>().Advance(0.006);
                    if (i == 2) throw std::runtime_error("broken");
                });
            }
        });
        for (const std::string& expected : each.frames) {
            app.AdvanceFrame();
            EXPECT_EQ(TakeCallLog(), expected);
        }
    }
    EXPECT_EQ(log.Entries().size(), 3u);
    EXPECT_EQ(log.Count("broken"), 3);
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

TEST_F(ThreadsDispatch, RequiresHandlerAndResumesAfterReplacement) {
    const auto logCall = [&] { callLog += "done"; };
    Log::Capture log;
    OnAnotherThread(
        [&] { EXPECT_THROW(ThreadHelper::RunInMainThread(logCall), std::logic_error); });
    EXPECT_GE(log.Count("Failed to create thread handler.\n"), 1);

    ThreadHelper::InitThreadHandler();
    const auto failures = log.Entries().size();
    OnAnotherThread([] { ThreadHelper::InitThreadHandler(); });
    EXPECT_EQ(log.Entries().size(), failures);
    Service<host::Scenes>().FindComponent<host::Component>()->GetNode().DestroyImmediate();
    OnAnotherThread([&] { ThreadHelper::RunInMainThread(logCall); });
    app.AdvanceFrame();
    EXPECT_EQ(TakeCallLog(), "");
    ThreadHelper::InitThreadHandler();
    app.AdvanceFrame();
    EXPECT_EQ(TakeCallLog(), "done");
}

TEST_F(ThreadsDispatch, RejectsEmptyFunctions) {
    const std::function<void()> none;
    EXPECT_THROW(ThreadHelper::RunInMainThread(none), std::invalid_argument);
    EXPECT_THROW(ThreadHelper::WrapCallback(none), std::invalid_argument);
}

}  // namespace
}  // namespace ruvo
