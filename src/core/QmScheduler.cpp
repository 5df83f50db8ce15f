#include "core/QmScheduler.h"

#include <algorithm>
#include <atomic>
#include <limits>
#include <stdexcept>
#include <vector>

#include "base/Log.h"
#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "core/SmartStepHelper.h"
#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

struct Registration {
    std::atomic<QmScheduler*> scheduler = nullptr;
};

}  // namespace

QmScheduler& QmScheduler::Instance() {
    const auto& registered = Service<Registration>();
    if (QmScheduler* scheduler = registered.scheduler) return *scheduler;
    if (!host::Application::IsRunning()) {
        throw std::logic_error("Can't create timers while the program is closing");
    }
    return *host::CreateNode<QmScheduler>("QmScheduler").Get<QmScheduler>();
}

int64_t QmScheduler::CurrentTicks() {
    return DateTimeScaler::dateTime().ticks;
}

void QmScheduler::OnCreated() {
    auto& registered = Service<Registration>();
    if (registered.scheduler) {
        Log::Warning("[QMScheduler] Duplicated QMScheduler found!");
        Destroy();
        return;
    }
    GetNode().PersistAcrossScenes();
    registered.scheduler = this;
}

void QmScheduler::OnDestroyed() {
    QmScheduler* self = this;
    Service<Registration>().scheduler.compare_exchange_strong(self, nullptr);
}

int32_t QmScheduler::SetTimeout(TimeSpan timeout, Callback callback, ScheduleFlags flags) {
    return AddScheduledEvent({std::move(callback),
                              {},
                              flags,
                              TimeBase::Monotonic,
                              Now(TimeBase::Monotonic) + timeout.ticks});
}

int32_t QmScheduler::SetAlarm(DateTime alarmTime, Callback callback, ScheduleFlags flags) {
    return AddScheduledEvent(
        {std::move(callback), {}, flags, TimeBase::WallClock, alarmTime.ToUtc().ticks});
}

int32_t QmScheduler::ResumeTimeout(DateTime startTime, TimeSpan timeout, Callback callback,
                                   ScheduleFlags flags) {
    return SetAlarm(startTime + timeout, std::move(callback), flags);
}

int32_t QmScheduler::SetInterval(TimeSpan interval, Callback callback, ScheduleFlags flags) {
    if (interval.ticks <= 0) throw std::invalid_argument("interval must be positive");
    return AddScheduledEvent({std::move(callback), interval, flags, TimeBase::Monotonic,
                              Now(TimeBase::Monotonic) + interval.ticks});
}

int32_t QmScheduler::ResumeInterval(DateTime firstFireTime, TimeSpan interval, Callback callback,
                                    ScheduleFlags flags) {
    if (interval.ticks <= 0) throw std::invalid_argument("interval must be positive");
    return AddScheduledEvent(
        {std::move(callback), interval, flags, TimeBase::WallClock, firstFireTime.ToUtc().ticks});
}

int64_t QmScheduler::Now(TimeBase timeBase) {
    return timeBase == TimeBase::WallClock ? CurrentTicks() : Service<host::Clock>().RealTicks();
}

int32_t QmScheduler::AddScheduledEvent(ScheduledEvent event) {
    RegisterNextEventTime(event);
    const int32_t id = ++registeredIds;
    {
        std::lock_guard guard(mutex);
        scheduledEvents.emplace(id, std::move(event));
    }
    StartSchedule();
    return id;
}

bool QmScheduler::RemoveHandler(int32_t id) {
    std::lock_guard guard(mutex);
    const auto found = scheduledEvents.find(id);
    if (found == scheduledEvents.end()) return false;
    found->second.isRemoved = true;
    return true;
}

void QmScheduler::RegisterNextEventTime(const ScheduledEvent& event) {
    int64_t& waitingTime = nextDueTimes[static_cast<std::size_t>(event.timeBase)];
    waitingTime = std::min(waitingTime, event.nextScheduledTime);
}

bool QmScheduler::HasDueEvents() const {
    return Now(TimeBase::Monotonic) >= nextDueTimes[0] ||
           Now(TimeBase::WallClock) >= nextDueTimes[1];
}

void QmScheduler::StartSchedule() {
    if (std::exchange(isLoopRunning, true)) return;
    Log::Info("[QMScheduler] A new processing routine was requested.");
    SmartStepHelper::StartSteps(this, [this] { return UpdateCheckLoop(); });
}

Steps QmScheduler::UpdateCheckLoop() {
    co_yield {};
    while (true) {
        nextDueTimes.fill(std::numeric_limits<int64_t>::max());
        // Timers added by callbacks aren't checked until the next pass.
        const int32_t last = registeredIds;
        for (auto& [id, event] : scheduledEvents) {
            if (id > last) break;
            if (!IsRemoved(event)) {
                const int64_t now = Now(event.timeBase);
                if (now >= event.nextScheduledTime) Fire(id, event, now);
                if (!IsRemoved(event)) RegisterNextEventTime(event);
            }
            co_yield {};
        }
        EraseRemovedEvents();
        if (scheduledEvents.empty()) break;
        co_yield host::Until([this] { return HasDueEvents(); });
    }
    isLoopRunning = false;
    Log::Info("[QMScheduler] The schedule processing routine was dismissed.");
}

void QmScheduler::Fire(int32_t id, ScheduledEvent& event, int64_t now) {
    try {
        event.callback();
    } catch (...) {
        Log::CurrentException("[QMScheduler] A timer's callback failed");
    }
    try {
        OnScheduleFired(id);
    } catch (...) {
        Log::CurrentException("[QMScheduler] A listener failed");
    }
    if (event.interval.ticks == 0) {
        RemoveHandler(id);
    } else if (event.flags == ScheduleFlags::DoNotQueue) {
        const int64_t delay = (now - event.nextScheduledTime) % event.interval.ticks;
        event.nextScheduledTime = now + event.interval.ticks - delay;
    } else {
        event.nextScheduledTime += event.interval.ticks;
    }
}

bool QmScheduler::IsRemoved(const ScheduledEvent& event) {
    std::lock_guard guard(mutex);
    return event.isRemoved;
}

void QmScheduler::EraseRemovedEvents() {
    // Destroys the callbacks after the lock is released, because their destructors may run
    // arbitrary code.
    std::vector<decltype(scheduledEvents)::node_type> removedEvents;
    std::lock_guard guard(mutex);
    for (auto entry = scheduledEvents.begin(); entry != scheduledEvents.end();) {
        const auto next = std::next(entry);
        if (entry->second.isRemoved) removedEvents.push_back(scheduledEvents.extract(entry));
        entry = next;
    }
}

}  // namespace ruvo
