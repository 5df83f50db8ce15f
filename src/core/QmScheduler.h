#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>

#include "base/DateTime.h"
#include "base/Event.h"
#include "core/Steps.h"
#include "host/objects/Component.h"

namespace ruvo {

/// Schedules one-shot and repeating timers. Callbacks run on the main thread.
///
/// Timers with a `DateTime` parameter follow the system clock. All others use a monotonic clock. A
/// `DateTime` is treated as local time unless it is in UTC. Intervals must be positive.
class QmScheduler : public host::Component {
public:
    enum class ScheduleFlags : int32_t {
        None = 0,
        /// Skips missed calls instead of catching up on them.
        DoNotQueue = 1,
    };
    using Callback = std::function<void()>;

    /// Returns the scheduler, creating it on first use. The first call must be on the main thread.
    static QmScheduler& Instance();
    static int64_t CurrentTicks();

    /// Starts a one-shot timer that fires after `timeout`. Returns the timer's ID.
    int32_t SetTimeout(TimeSpan timeout, Callback callback, ScheduleFlags flags = {});
    /// Starts a one-shot timer that fires at `alarmTime`. Returns the timer's ID.
    int32_t SetAlarm(DateTime alarmTime, Callback callback, ScheduleFlags flags = {});
    /// Starts a one-shot timer that fires `timeout` after `startTime`. Returns the timer's ID.
    int32_t ResumeTimeout(DateTime startTime, TimeSpan timeout, Callback callback,
                          ScheduleFlags flags = {});
    /// Starts a repeating timer that first fires after one interval. Returns the timer's ID.
    int32_t SetInterval(TimeSpan interval, Callback callback, ScheduleFlags flags = {});
    /// Starts a repeating timer that first fires at `firstFireTime`. Returns the timer's ID.
    int32_t ResumeInterval(DateTime firstFireTime, TimeSpan interval, Callback callback,
                           ScheduleFlags flags = {});

    /// Cancels a timer. Returns false if there is no timer with this ID. Thread-safe.
    bool RemoveHandler(int32_t id);

    /// Raised after each callback, with the timer's ID.
    Event<int32_t> OnScheduleFired;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    enum class TimeBase { Monotonic, WallClock };
    struct ScheduledEvent {
        Callback callback;
        /// The interval between calls, or zero for one-shot timers.
        TimeSpan interval;
        ScheduleFlags flags;
        TimeBase timeBase;
        /// The time of the next call, in ticks of the clock specified by `timeBase`.
        int64_t nextScheduledTime;
        bool isRemoved = false;
    };

    static int64_t Now(TimeBase timeBase);
    int32_t AddScheduledEvent(ScheduledEvent event);
    void RegisterNextEventTime(const ScheduledEvent& event);
    bool HasDueEvents() const;
    void StartSchedule();
    Steps UpdateCheckLoop();
    void Fire(int32_t id, ScheduledEvent& event, int64_t now);
    bool IsRemoved(const ScheduledEvent& event);
    void EraseRemovedEvents();

    /// Guards `scheduledEvents`. Threads other than the main thread may only mark entries as
    /// removed.
    std::mutex mutex;
    std::map<int32_t, ScheduledEvent> scheduledEvents;
    int32_t registeredIds = 0;
    bool isLoopRunning = false;
    /// The earliest due times, indexed by `TimeBase`.
    std::array<int64_t, 2> nextDueTimes{};
};

}  // namespace ruvo
