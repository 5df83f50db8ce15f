#pragma once

#include <coroutine>
#include <cstdint>
#include <memory>
#include <vector>

#include "host/time/Coroutine.h"

namespace ruvo::host {

class Component;

/// Schedules the coroutines of all components.
class CoroutineScheduler {
public:
    /// Starts a coroutine and runs it until its first wait. If the owner's object is inactive, the
    /// start is deferred until the object becomes active.
    CoroutineHandle Start(Component& owner, Coroutine coroutine);
    static void Stop(Component& owner);
    /// Stops the owner's coroutines, except those whose start is still deferred.
    static void StopStarted(Component& owner);
    /// Starts the owner's deferred coroutines. Called when the owner's object becomes active.
    void StartDeferred(Component& owner);

    /// Resumes all coroutines whose wait condition is met, in the order in which they started
    /// waiting. Each check of an `Until` condition starts a new wait.
    void ResumeDue();
    void ResumeAtEndOfFrame();

private:
    friend struct Coroutine::promise_type;
    friend struct detail::CoroutineTask;

    using Task = std::shared_ptr<detail::CoroutineTask>;

    struct Entry {
        uint64_t order;
        int64_t frame;
        Task task;
        std::function<bool()> isMet;
    };
    struct TimedEntry {
        int64_t dueTime;
        Entry entry;
        /// Reversed, so that the heap functions put the earliest entry first.
        bool operator<(const TimedEntry& other) const {
            return dueTime != other.dueTime ? dueTime > other.dueTime
                                            : entry.order > other.entry.order;
        }
    };

    void Enrol(Task task, Wait wait);
    static void MoveDueEntries(std::vector<TimedEntry>& timedQueue, int64_t now,
                               std::vector<Entry>& dueEntries);
    void Resume(const Task& task);

    uint64_t lastOrder = 0;
    std::vector<Entry> frameQueue;
    std::vector<Entry> endOfFrameQueue;
    std::vector<TimedEntry> gameTimeQueue;
    std::vector<TimedEntry> realTimeQueue;
};

namespace detail {

/// A top-level coroutine, together with the chain of coroutines that it awaits.
struct CoroutineTask : std::enable_shared_from_this<CoroutineTask> {
    CoroutineTask(Component& owner, Coroutine coroutine)
        : owner(&owner), coroutine(std::move(coroutine)) {}

    void Stop();

    Component* owner;
    Coroutine coroutine;
    /// The coroutine to resume next, i.e. the innermost one in the chain.
    std::coroutine_handle<> next;
    bool isStarted = false;
    bool isExecuting = false;
    bool isStopped = false;
};

}  // namespace detail

}  // namespace ruvo::host
