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
/// Timers that are set to a date follow changes to the device's clock; others don't. Dates are
/// treated as local time unless they are in UTC.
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

    /// Starts a one-shot timer that fires after `timeout`, at `alarmTime`, or at `lastUpdate` plus
    /// `timeout`. Returns the timer's ID.
    int32_t SetTimeout(TimeSpan timeout, Callback callback, ScheduleFlags flags = {});
    int32_t SetAlarm(DateTime alarmTime, Callback callback, ScheduleFlags flags = {});
    int32_t ResumeTimeout(DateTime lastUpdate, TimeSpan timeout, Callback callback,
                          ScheduleFlags flags = {});
    /// Starts a repeating timer that first fires after one interval, or at `lastUpdate`. Returns
    /// the timer's ID.
    int32_t SetInterval(TimeSpan interval, Callback callback, ScheduleFlags flags = {});
    int32_t ResumeInterval(DateTime lastUpdate, TimeSpan interval, Callback callback,
                           ScheduleFlags flags = {});

    /// Cancels a timer. Thread-safe. Returns false if there is no timer with this ID.
    bool RemoveHandler(int32_t id);

    /// Raised after each callback, with the timer's ID.
    Event<int32_t> OnScheduleFired;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    enum class TimeBase { SinceStart, Date };
    struct ScheduledEvent {
        Callback callback;
        /// Zero for one-shot timers.
        TimeSpan interval;
        ScheduleFlags flags;
        TimeBase timeBase;
        /// In ticks of the clock selected by `timeBase`.
        int64_t nextScheduledTime;
        bool isRemoved = false;
    };

    static int64_t Now(TimeBase timeBase);
    int32_t AddScheduledEvent(ScheduledEvent event);
    void RegisterNextEventTime(const ScheduledEvent& event);
    bool IsAnyDue() const;
    void StartSchedule();
    Steps UpdateCheckLoop();
    void Fire(int32_t id, ScheduledEvent& event, int64_t now);
    bool IsRemoved(const ScheduledEvent& event);
    void EraseRemoved();

    /// Guards `scheduledEvents`. Only the main thread adds and erases entries.
    std::mutex mutex;
    std::map<int32_t, ScheduledEvent> scheduledEvents;
    int32_t registeredIds = 0;
    bool isChecking = false;
    /// The time at which the next timer is due, indexed by `TimeBase`.
    std::array<int64_t, 2> nextDueTimes{};
};

}  // namespace ruvo
