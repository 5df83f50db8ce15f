#pragma once

#include <coroutine>
#include <cstdint>
#include <memory>
#include <vector>

#include "host/time/Routine.h"

namespace ruvo::host {

class Component;

/// The scheduler for routines. Timed waits have no cost until they are due.
class Routines {
public:
    /// Starts a routine and runs it up to its first wait. If the owner's object is inactive, the
    /// start is postponed until `StartPostponed`.
    RoutineHandle Start(Component& owner, Routine routine);
    static void Stop(Component& owner);
    /// Stops the owner's routines, except postponed ones.
    static void StopStarted(Component& owner);
    /// Starts the owner's postponed routines. Called when its object becomes active.
    void StartPostponed(Component& owner);

    /// Resumes all routines whose wait is over, in the order in which they started to wait.
    void RunDue();
    void RunEndOfFrame();

private:
    friend struct Routine::promise_type;
    friend struct detail::RoutineTask;

    using Task = std::shared_ptr<detail::RoutineTask>;

    struct Entry {
        uint64_t order;
        int64_t frame;
        Task task;
        std::function<bool()> isMet;
    };
    struct TimedEntry {
        int64_t due;
        Entry entry;
        bool operator<(const TimedEntry& other) const {
            return due != other.due ? due > other.due : entry.order > other.entry.order;
        }
    };

    void Enrol(Task task, Wait wait);
    static void TakeDue(std::vector<TimedEntry>& waiting, int64_t now, std::vector<Entry>& due);
    void Resume(const Task& task);

    uint64_t lastOrder = 0;
    std::vector<Entry> eachFrame;
    std::vector<Entry> frameEnd;
    std::vector<TimedEntry> scaled;
    std::vector<TimedEntry> unscaled;
};

namespace detail {

/// A started routine and all routines that it awaits.
struct RoutineTask : std::enable_shared_from_this<RoutineTask> {
    RoutineTask(Component& owner, Routine routine) : owner(&owner), routine(std::move(routine)) {}

    void Stop();

    Component* owner;
    Routine routine;
    /// The coroutine to resume next, which is the innermost awaited routine.
    std::coroutine_handle<> next;
    bool isStarted = false;
    bool isExecuting = false;
    bool isStopped = false;
};

}  // namespace detail

}  // namespace ruvo::host
