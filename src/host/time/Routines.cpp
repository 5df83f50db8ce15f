#include "host/time/Routines.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "host/objects/Component.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {

namespace {
/// The maximum duration of a wait. Prevents an overflow when it is added to the current time.
constexpr int64_t maxWait = std::numeric_limits<int64_t>::max() / 4;
}  // namespace

Wait NextFrame() {
    return {Wait::Kind::Frame, 0, {}};
}

Wait EndOfFrame() {
    return {Wait::Kind::FrameEnd, 0, {}};
}

Wait Seconds(double seconds) {
    return {Wait::Kind::Scaled, seconds, {}};
}

Wait RealSeconds(double seconds) {
    return {Wait::Kind::Real, seconds, {}};
}

Wait Until(std::function<bool()> isMet) {
    return {Wait::Kind::Condition, 0, std::move(isMet)};
}

void Routine::promise_type::Enrol(Handle waiting, Wait wait) {
    task->next = waiting;
    Service<Routines>().Enrol(task->shared_from_this(), std::move(wait));
}

void detail::RoutineTask::Stop() {
    if (std::exchange(isStopped, true)) return;
    std::erase_if(owner->routines, [&](const auto& other) { return other.get() == this; });
    // A routine that stops itself is still running, so it is only destroyed at its next wait.
    if (!isExecuting) routine = {};
}

bool RoutineHandle::IsRunning() const {
    const auto running = task.lock();
    return running && !running->isStopped;
}

void RoutineHandle::Stop() {
    if (const auto running = task.lock()) running->Stop();
}

RoutineHandle Routines::Start(Component& owner, Routine routine) {
    if (!routine || owner.isDestroyed) return {};
    auto task = std::make_shared<detail::RoutineTask>(owner, std::move(routine));
    task->next = task->routine.handle;
    task->routine.handle.promise().task = task.get();
    owner.routines.push_back(task);
    RoutineHandle handle(task);
    if (owner.GetNode().IsActiveInHierarchy()) {
        task->isStarted = true;
        Resume(task);
    }
    return handle;
}

void Routines::StartPostponed(Component& owner) {
    if (owner.routines.empty()) return;
    const auto present = owner.routines;
    for (const Task& task : present) {
        // A routine may stop the others, or deactivate the object.
        if (task->isStopped || !owner.GetNode().IsActiveInHierarchy()) continue;
        if (!std::exchange(task->isStarted, true)) Resume(task);
    }
}

void Routines::Stop(Component& owner) {
    const auto present = owner.routines;
    for (const Task& task : present) task->Stop();
}

void Routines::StopStarted(Component& owner) {
    if (owner.routines.empty()) return;
    const auto present = owner.routines;
    for (const Task& task : present) {
        if (task->isStarted) task->Stop();
    }
}

void Routines::Enrol(Task task, Wait wait) {
    const Clock& clock = Service<Clock>();
    Entry entry{++lastOrder, clock.FrameCount(), std::move(task), std::move(wait.isMet)};
    const auto addTimed = [&](std::vector<TimedEntry>& waiting, int64_t now) {
        const auto ticks = RoundHalfEven<int64_t>(wait.seconds * TimeSpan::ticksPerSecond);
        waiting.push_back({now + std::min(ticks, maxWait), std::move(entry)});
        std::push_heap(waiting.begin(), waiting.end());
    };
    switch (wait.kind) {
        case Wait::Kind::Frame:
        case Wait::Kind::Condition:
            eachFrame.push_back(std::move(entry));
            break;
        case Wait::Kind::FrameEnd:
            frameEnd.push_back(std::move(entry));
            break;
        case Wait::Kind::Scaled:
            addTimed(scaled, clock.TimeTicks());
            break;
        case Wait::Kind::Real:
            addTimed(unscaled, clock.RealTicks());
            break;
    }
}

void Routines::TakeDue(std::vector<TimedEntry>& waiting, int64_t now, std::vector<Entry>& due) {
    const int64_t frame = Service<Clock>().FrameCount();
    std::vector<TimedEntry> early;
    while (!waiting.empty() && waiting.front().due <= now) {
        std::pop_heap(waiting.begin(), waiting.end());
        // Even a wait of 0 seconds lasts until the next frame.
        if (waiting.back().entry.frame == frame) {
            early.push_back(std::move(waiting.back()));
        } else if (!waiting.back().entry.task->isStopped) {
            due.push_back(std::move(waiting.back().entry));
        }
        waiting.pop_back();
    }
    for (TimedEntry& entry : early) {
        waiting.push_back(std::move(entry));
        std::push_heap(waiting.begin(), waiting.end());
    }
}

void Routines::RunDue() {
    const Clock& clock = Service<Clock>();
    const int64_t frame = clock.FrameCount();
    const auto byOrder = [](const Entry& a, const Entry& b) { return a.order < b.order; };

    std::vector<Entry> timed;
    TakeDue(scaled, clock.TimeTicks(), timed);
    TakeDue(unscaled, clock.RealTicks(), timed);
    std::sort(timed.begin(), timed.end(), byOrder);

    const auto thisFrame = std::find_if(eachFrame.begin(), eachFrame.end(),
                                        [&](const Entry& entry) { return entry.frame == frame; });
    std::vector<Entry> due;
    due.reserve(timed.size() + static_cast<std::size_t>(thisFrame - eachFrame.begin()));
    std::merge(std::move_iterator(eachFrame.begin()), std::move_iterator(thisFrame),
               std::move_iterator(timed.begin()), std::move_iterator(timed.end()),
               std::back_inserter(due), byOrder);
    eachFrame.erase(eachFrame.begin(), thisFrame);

    for (Entry& entry : due) {
        if (entry.task->isStopped) continue;
        bool goesOn = true;
        if (entry.isMet) {
            try {
                goesOn = entry.isMet();
            } catch (...) {
                Log::CurrentException("A routine's condition failed");
                entry.task->Stop();
                continue;
            }
        }
        if (entry.task->isStopped) continue;
        if (goesOn) {
            Resume(entry.task);
        } else {
            entry.order = ++lastOrder;
            entry.frame = frame;
            eachFrame.push_back(std::move(entry));
        }
    }
}

void Routines::RunEndOfFrame() {
    for (const Entry& entry : std::exchange(frameEnd, {})) {
        if (!entry.task->isStopped) Resume(entry.task);
    }
}

void Routines::Resume(const Task& task) {
    const Task held = task;
    held->isExecuting = true;
    held->next.resume();
    held->isExecuting = false;
    if (!held->isStopped && !held->routine.handle.done()) return;
    const std::exception_ptr error =
        held->routine.handle.done() ? held->routine.handle.promise().error : nullptr;
    held->Stop();
    held->routine = {};
    if (!error) return;
    try {
        std::rethrow_exception(error);
    } catch (...) {
        Log::CurrentException("A routine failed");
    }
}

}  // namespace ruvo::host
