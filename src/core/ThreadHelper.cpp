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

/// The work that other threads have handed over. It outlives its pump, and a new one goes on.
class ThreadRoutine {
public:
    void Enqueue(std::function<void()> method) {
        std::lock_guard guard(lock);
        methodQueue.push_back(std::move(method));
    }

    /// Runs queued work, one piece at least, until the frame's budget is spent.
    void Step() {
        const auto& clock = Service<host::Clock>();
        const double began = clock.RealTime();
        while (const auto method = TakeFirst()) {
            try {
                method();
            } catch (...) {
                Log::CurrentException("Work for the main thread failed");
            }
            const float budget = theshold > 0 ? theshold : host::Clock::maxFrameDelta;
            if (static_cast<float>(clock.RealTime() - began) >= budget) return;
        }
    }

    float theshold = 0;
    host::Ref<MainThreadHandler> pump;
    std::atomic<bool> hadPump = false;

private:
    std::function<void()> TakeFirst() {
        std::lock_guard guard(lock);
        if (methodQueue.empty()) return {};
        auto first = std::move(methodQueue.front());
        methodQueue.pop_front();
        return first;
    }

    std::mutex lock;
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
        node.SurviveSceneChanges();
        routine.pump = &node.Add<MainThreadHandler>();
        routine.hadPump = true;
    } catch (...) {
        Log::Error(
            "Failed to create thread handler.\n"
            "Call InitThreadHandler() on the main thread first: when a component is created, when "
            "it starts, or in a frame.");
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
    if (!routine.hadPump) throw std::logic_error("Nothing runs work for the main thread yet.");
    routine.Enqueue(std::move(method));
}

}  // namespace ruvo
