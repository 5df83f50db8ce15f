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
        throw std::logic_error("The program closes: there are no timers any more.");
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
    GetNode().SurviveSceneChanges();
    registered.scheduler = this;
}

void QmScheduler::OnDestroyed() {
    QmScheduler* self = this;
    Service<Registration>().scheduler.compare_exchange_strong(self, nullptr);
}

int32_t QmScheduler::SetTimeout(TimeSpan timeout, Callback callback, ScheduleFlags flags) {
    return SetAlarm(DateTimeScaler::dateTime() + timeout, std::move(callback), flags);
}

int32_t QmScheduler::SetAlarm(DateTime alarmTime, Callback callback, ScheduleFlags flags) {
    return AddScheduledEvent({std::move(callback), {}, flags, alarmTime.ToUtc()});
}

int32_t QmScheduler::ResumeTimeout(DateTime lastUpdate, TimeSpan timeout, Callback callback,
                                   ScheduleFlags flags) {
    return SetAlarm(lastUpdate + timeout, std::move(callback), flags);
}

int32_t QmScheduler::SetInterval(TimeSpan interval, Callback callback, ScheduleFlags flags) {
    return ResumeInterval(DateTimeScaler::dateTime() + interval, interval, std::move(callback),
                          flags);
}

int32_t QmScheduler::ResumeInterval(DateTime lastUpdate, TimeSpan interval, Callback callback,
                                    ScheduleFlags flags) {
    if (interval.ticks <= 0) throw std::invalid_argument("interval");
    return AddScheduledEvent({std::move(callback), interval, flags, lastUpdate.ToUtc()});
}

int32_t QmScheduler::AddScheduledEvent(ScheduledEvent event) {
    RegisterNextEventTime(event);
    const int32_t id = ++registeredIds;
    {
        std::lock_guard guard(lock);
        scheduledEvents.emplace(id, std::move(event));
    }
    StartSchedule();
    return id;
}

bool QmScheduler::RemoveHandler(int32_t id) {
    std::lock_guard guard(lock);
    const auto found = scheduledEvents.find(id);
    if (found == scheduledEvents.end()) return false;
    found->second.isRemoved = true;
    return true;
}

void QmScheduler::RegisterNextEventTime(const ScheduledEvent& event) {
    waitingTime = std::min(waitingTime, event.nextScheduledTime.ticks);
}

void QmScheduler::StartSchedule() {
    if (std::exchange(isChecking, true)) return;
    Log::Info("[QMScheduler] A new processing routine was requested.");
    SmartStepHelper::StartSteps(this, [this] { return UpdateCheckLoop(); });
}

Steps QmScheduler::UpdateCheckLoop() {
    co_yield {};
    while (true) {
        waitingTime = std::numeric_limits<int64_t>::max();
        // What the callbacks add waits for the next pass.
        const int32_t last = registeredIds;
        for (auto& [id, event] : scheduledEvents) {
            if (id > last) break;
            if (!IsRemoved(event)) {
                const DateTime now = DateTimeScaler::dateTime();
                if (now >= event.nextScheduledTime) Fire(id, event, now);
                if (!IsRemoved(event)) RegisterNextEventTime(event);
            }
            co_yield {};
        }
        EraseRemoved();
        if (scheduledEvents.empty()) break;
        co_yield host::Until([this] { return CurrentTicks() >= waitingTime; });
    }
    isChecking = false;
    Log::Info("[QMScheduler] The schedule processing routine was dismissed.");
}

void QmScheduler::Fire(int32_t id, ScheduledEvent& event, DateTime now) {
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
        const int64_t late = (now - event.nextScheduledTime).ticks % event.interval.ticks;
        event.nextScheduledTime = now + TimeSpan{event.interval.ticks - late};
    } else {
        event.nextScheduledTime = event.nextScheduledTime + event.interval;
    }
}

bool QmScheduler::IsRemoved(const ScheduledEvent& event) {
    std::lock_guard guard(lock);
    return event.isRemoved;
}

void QmScheduler::EraseRemoved() {
    // Their callbacks go after the lock is released, since that can run anything.
    std::vector<decltype(scheduledEvents)::node_type> gone;
    std::lock_guard guard(lock);
    for (auto entry = scheduledEvents.begin(); entry != scheduledEvents.end();) {
        const auto next = std::next(entry);
        if (entry->second.isRemoved) gone.push_back(scheduledEvents.extract(entry));
        entry = next;
    }
}

}  // namespace ruvo
