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

/// The timers of the main thread: they call back once, or again and again, and are known by the id
/// that they got. Dates that are not in UTC count as local.
///
/// What is set by a date follows the device's date when that is changed, all else takes no notice.
class QmScheduler : public host::Component {
public:
    enum class ScheduleFlags : int32_t {
        None = 0,
        /// Calls that come too late are left out, not made up for.
        DoNotQueue = 1,
    };
    using Callback = std::function<void()>;

    /// Made at the first call, which is for the main thread.
    static QmScheduler& Instance();
    static int64_t CurrentTicks();

    /// Once: after a time, at a date, or a time after a date.
    int32_t SetTimeout(TimeSpan timeout, Callback callback, ScheduleFlags flags = {});
    int32_t SetAlarm(DateTime alarmTime, Callback callback, ScheduleFlags flags = {});
    int32_t ResumeTimeout(DateTime lastUpdate, TimeSpan timeout, Callback callback,
                          ScheduleFlags flags = {});
    /// Again and again, for the first time after one interval or at `lastUpdate`.
    int32_t SetInterval(TimeSpan interval, Callback callback, ScheduleFlags flags = {});
    int32_t ResumeInterval(DateTime lastUpdate, TimeSpan interval, Callback callback,
                           ScheduleFlags flags = {});

    /// Cancels a timer, from any thread. False when there is none with this id.
    bool RemoveHandler(int32_t id);

    /// Called with the id after each callback.
    Event<int32_t> OnScheduleFired;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    enum class TimeBase { SinceStart, Date };
    struct ScheduledEvent {
        Callback callback;
        /// None for those that are called once.
        TimeSpan interval;
        ScheduleFlags flags;
        TimeBase timeBase;
        /// In ticks of its own time base.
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

    /// Guards `scheduledEvents`, which only the main thread adds to and takes from.
    std::mutex lock;
    std::map<int32_t, ScheduledEvent> scheduledEvents;
    int32_t registeredIds = 0;
    bool isChecking = false;
    /// The earliest of each time base.
    std::array<int64_t, 2> waitingTimes{};
};

}  // namespace ruvo
