#include "core/ThreadHelper.h"

#include <atomic>
#include <deque>
#include <mutex>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

class MainThreadHandler;

/// The main thread's callback queue, processed by `pump`. If `pump` is destroyed,
/// `InitThreadHandler` creates a new one for the same queue.
class ThreadRoutine {
public:
    void Enqueue(std::function<void()> method) {
        std::lock_guard guard(mutex);
        methodQueue.push_back(std::move(method));
    }

    /// Runs queued callbacks until the frame's time budget is used up. Always runs at least one.
    void Step() {
        const auto& clock = Service<host::Clock>();
        const double startTime = clock.RealTime();
        while (const auto method = TakeFirst()) {
            try {
                method();
            } catch (...) {
                Log::CurrentException("A callback on the main thread failed");
            }
            const float budget = theshold > 0 ? theshold : host::Clock::maxFrameDelta;
            if (static_cast<float>(clock.RealTime() - startTime) >= budget) return;
        }
    }

    float theshold = 0;
    host::Ref<MainThreadHandler> pump;
    std::atomic<bool> hadPump = false;

private:
    std::function<void()> TakeFirst() {
        std::lock_guard guard(mutex);
        if (methodQueue.empty()) return {};
        auto first = std::move(methodQueue.front());
        methodQueue.pop_front();
        return first;
    }

    std::mutex mutex;
    std::deque<std::function<void()>> methodQueue;
};

class MainThreadHandler : public host::Component {
public:
    void OnFrame() override { Service<ThreadRoutine>().Step(); }
};

}  // namespace

void ThreadHelper::InitThreadHandler() {
    auto& routine = Service<ThreadRoutine>();
    if (host::Application::IsMainThread() ? bool(routine.pump) : bool(routine.hadPump)) return;
    try {
        host::Node& node = host::CreateNode();
        node.PersistAcrossScenes();
        routine.pump = &node.Add<MainThreadHandler>();
        routine.hadPump = true;
    } catch (...) {
        Log::Error(
            "Failed to create thread handler.\nCall InitThreadHandler() on the main thread first, "
            "for example in OnCreated, OnStarted or OnFrame.");
    }
}

bool ThreadHelper::IsInMainThread() {
    if (!Service<ThreadRoutine>().hadPump) InitThreadHandler();
    return host::Application::IsMainThread();
}

float ThreadHelper::Theshold() {
    return Service<ThreadRoutine>().theshold;
}

void ThreadHelper::SetTheshold(float seconds) {
    Service<ThreadRoutine>().theshold = seconds;
}

void ThreadHelper::detail::Enqueue(std::function<void()> method) {
    auto& routine = Service<ThreadRoutine>();
    if (!routine.hadPump)
        throw std::logic_error(
            "Call InitThreadHandler() before queueing callbacks for the main thread");
    routine.Enqueue(std::move(method));
}

}  // namespace ruvo
