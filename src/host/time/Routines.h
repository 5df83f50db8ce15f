#pragma once

#include <coroutine>
#include <cstdint>
#include <memory>
#include <vector>

#include "host/time/Routine.h"

namespace ruvo::host {

class Component;

/// Runs all routines. One that waits for a time costs nothing until it is due.
class Routines {
public:
    /// Runs the routine up to its first wait.
    RoutineHandle Start(Component& owner, Routine routine);
    static void Stop(Component& owner);
    /// Leaves those that wait for the owner's object to become active.
    static void StopBegun(Component& owner);
    /// Begins what was started while the owner's object was inactive.
    void Begin(Component& owner);

    /// Goes on with those whose frame, time or condition has come, in the order of their waits.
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
    struct Timed {
        int64_t due;
        Entry entry;
        bool operator<(const Timed& other) const {
            return due != other.due ? due > other.due : entry.order > other.entry.order;
        }
    };

    void Enrol(Task task, Wait wait);
    static void TakeDue(std::vector<Timed>& waiting, int64_t now, std::vector<Entry>& due);
    void GoOn(const Task& task);

    uint64_t waits = 0;
    std::vector<Entry> eachFrame;
    std::vector<Entry> frameEnd;
    std::vector<Timed> scaled;
    std::vector<Timed> real;
};

namespace detail {

/// A started routine with all that it awaits.
struct RoutineTask : std::enable_shared_from_this<RoutineTask> {
    RoutineTask(Component& owner, Routine routine) : owner(&owner), routine(std::move(routine)) {}

    void Stop();

    Component* owner;
    Routine routine;
    /// The innermost routine, where the task goes on.
    std::coroutine_handle<> next;
    bool begun = false;
    bool inside = false;
    bool stopped = false;
};

}  // namespace detail

}  // namespace ruvo::host
