#include "host/time/CoroutineScheduler.h"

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
    return {Wait::Kind::NextFrame, 0, {}};
}

Wait EndOfFrame() {
    return {Wait::Kind::EndOfFrame, 0, {}};
}

Wait Seconds(double seconds) {
    return {Wait::Kind::GameTime, seconds, {}};
}

Wait RealSeconds(double seconds) {
    return {Wait::Kind::RealTime, seconds, {}};
}

Wait Until(std::function<bool()> isMet) {
    return {Wait::Kind::Condition, 0, std::move(isMet)};
}

void Coroutine::promise_type::Enrol(Handle waiting, Wait wait) {
    task->next = waiting;
    Service<CoroutineScheduler>().Enrol(task->shared_from_this(), std::move(wait));
}

void detail::CoroutineTask::Stop() {
    if (std::exchange(isStopped, true)) return;
    std::erase_if(owner->coroutines, [&](const auto& other) { return other.get() == this; });
    // A coroutine that stops itself is still running, so it is only destroyed at its next wait.
    if (!isExecuting) coroutine = {};
}

bool CoroutineHandle::IsRunning() const {
    const auto lockedTask = task.lock();
    return lockedTask && !lockedTask->isStopped;
}

void CoroutineHandle::Stop() {
    if (const auto lockedTask = task.lock()) lockedTask->Stop();
}

CoroutineHandle CoroutineScheduler::Start(Component& owner, Coroutine coroutine) {
    if (!coroutine || owner.isDestroyed) return {};
    auto task = std::make_shared<detail::CoroutineTask>(owner, std::move(coroutine));
    task->next = task->coroutine.handle;
    task->coroutine.handle.promise().task = task.get();
    owner.coroutines.push_back(task);
    CoroutineHandle handle(task);
    if (owner.GetNode().IsActiveInHierarchy()) {
        task->isStarted = true;
        Resume(task);
    }
    return handle;
}

void CoroutineScheduler::StartDeferred(Component& owner) {
    if (owner.coroutines.empty()) return;
    const auto tasks = owner.coroutines;
    for (const Task& task : tasks) {
        // A coroutine may stop the others, or deactivate the object.
        if (task->isStopped || !owner.GetNode().IsActiveInHierarchy()) continue;
        if (!std::exchange(task->isStarted, true)) Resume(task);
    }
}

void CoroutineScheduler::Stop(Component& owner) {
    const auto tasks = owner.coroutines;
    for (const Task& task : tasks) task->Stop();
}

void CoroutineScheduler::StopStarted(Component& owner) {
    if (owner.coroutines.empty()) return;
    const auto tasks = owner.coroutines;
    for (const Task& task : tasks) {
        if (task->isStarted) task->Stop();
    }
}

void CoroutineScheduler::Enrol(Task task, Wait wait) {
    const Clock& clock = Service<Clock>();
    Entry entry{++lastOrder, clock.FrameCount(), std::move(task), std::move(wait.isMet)};
    const auto addTimed = [&](std::vector<TimedEntry>& timedQueue, int64_t now) {
        const auto ticks = RoundHalfEven<int64_t>(wait.seconds * TimeSpan::ticksPerSecond);
        timedQueue.push_back({now + std::min(ticks, maxWait), std::move(entry)});
        std::push_heap(timedQueue.begin(), timedQueue.end());
    };
    switch (wait.kind) {
        case Wait::Kind::NextFrame:
        case Wait::Kind::Condition:
            frameQueue.push_back(std::move(entry));
            break;
        case Wait::Kind::EndOfFrame:
            endOfFrameQueue.push_back(std::move(entry));
            break;
        case Wait::Kind::GameTime:
            addTimed(gameTimeQueue, clock.TimeTicks());
            break;
        case Wait::Kind::RealTime:
            addTimed(realTimeQueue, clock.RealTicks());
            break;
    }
}

void CoroutineScheduler::MoveDueEntries(std::vector<TimedEntry>& timedQueue, int64_t now,
                                        std::vector<Entry>& dueEntries) {
    const int64_t frame = Service<Clock>().FrameCount();
    std::vector<TimedEntry> deferredEntries;
    while (!timedQueue.empty() && timedQueue.front().dueTime <= now) {
        std::pop_heap(timedQueue.begin(), timedQueue.end());
        // Even a wait of 0 seconds lasts until the next frame.
        if (timedQueue.back().entry.frame == frame) {
            deferredEntries.push_back(std::move(timedQueue.back()));
        } else if (!timedQueue.back().entry.task->isStopped) {
            dueEntries.push_back(std::move(timedQueue.back().entry));
        }
        timedQueue.pop_back();
    }
    for (TimedEntry& entry : deferredEntries) {
        timedQueue.push_back(std::move(entry));
        std::push_heap(timedQueue.begin(), timedQueue.end());
    }
}

void CoroutineScheduler::ResumeDue() {
    const Clock& clock = Service<Clock>();
    const int64_t frame = clock.FrameCount();
    const auto byOrder = [](const Entry& a, const Entry& b) { return a.order < b.order; };

    std::vector<Entry> timedEntries;
    MoveDueEntries(gameTimeQueue, clock.TimeTicks(), timedEntries);
    MoveDueEntries(realTimeQueue, clock.RealTicks(), timedEntries);
    std::sort(timedEntries.begin(), timedEntries.end(), byOrder);

    const auto firstNewEntry =
        std::find_if(frameQueue.begin(), frameQueue.end(),
                     [&](const Entry& entry) { return entry.frame == frame; });
    std::vector<Entry> dueEntries;
    dueEntries.reserve(timedEntries.size() +
                       static_cast<std::size_t>(firstNewEntry - frameQueue.begin()));
    std::merge(std::move_iterator(frameQueue.begin()), std::move_iterator(firstNewEntry),
               std::move_iterator(timedEntries.begin()), std::move_iterator(timedEntries.end()),
               std::back_inserter(dueEntries), byOrder);
    frameQueue.erase(frameQueue.begin(), firstNewEntry);

    for (Entry& entry : dueEntries) {
        if (entry.task->isStopped) continue;
        bool isConditionMet = true;
        if (entry.isMet) {
            try {
                isConditionMet = entry.isMet();
            } catch (...) {
                Log::CurrentException("A routine's condition failed");
                entry.task->Stop();
                continue;
            }
        }
        if (entry.task->isStopped) continue;
        if (isConditionMet) {
            Resume(entry.task);
        } else {
            entry.order = ++lastOrder;
            entry.frame = frame;
            frameQueue.push_back(std::move(entry));
        }
    }
}

void CoroutineScheduler::ResumeAtEndOfFrame() {
    for (const Entry& entry : std::exchange(endOfFrameQueue, {})) {
        if (!entry.task->isStopped) Resume(entry.task);
    }
}

void CoroutineScheduler::Resume(const Task& task) {
    const Task resumedTask = task;
    resumedTask->isExecuting = true;
    resumedTask->next.resume();
    resumedTask->isExecuting = false;
    if (!resumedTask->isStopped && !resumedTask->coroutine.handle.done()) return;
    const std::exception_ptr error = resumedTask->coroutine.handle.done()
                                         ? resumedTask->coroutine.handle.promise().error
                                         : nullptr;
    resumedTask->Stop();
    resumedTask->coroutine = {};
    if (!error) return;
    try {
        std::rethrow_exception(error);
    } catch (...) {
        Log::CurrentException("A routine failed");
    }
}

}  // namespace ruvo::host
