#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "base/Services.h"
#include "core/AnyRef.h"
#include "core/BusEvent.h"

namespace ruvo {

/// The event bus. Listeners are called in subscription order. Main thread only.
///
///     Keep(bus.On(NotificationDef::kEventOnUIChanged, [this](const std::string& screen) { … }));
///     bus.notice(NotificationDef::kEventOnUIChanged, name);
///
/// A listener is removed when its subscription is destroyed. `unregister` and new subscriptions
/// don't affect an event that is already being posted. If a listener throws, the remaining
/// listeners aren't called, and the exception propagates to the caller of `notice`.
class NotificationHelper {
public:
    using Listener = std::function<void(const AnyRef& data)>;

    static NotificationHelper& Instance() { return Service<NotificationHelper>(); }

    /// Calls `action` whenever the event is posted, until the returned subscription is destroyed.
    /// `action` takes the event's payload or no arguments.
    template <class Payload, class Action>
    Subscription On(BusEvent<Payload> event, Action action) {
        if constexpr (std::invocable<Action&>) {
            return getNotificationEventList(event).Subscribe(
                [action = std::move(action)](const AnyRef&) mutable { action(); });
        } else {
            static_assert(std::invocable<Action&, const Payload&>,
                          "The data type doesn't match the event");
            return getNotificationEventList(event).Subscribe(
                [action = std::move(action)](const AnyRef& data) mutable {
                    if (const auto* const payload = data.As<Payload>()) action(*payload);
                });
        }
    }
    /// Posts an event with its payload, if any.
    template <class Payload, class... Data>
    void notice(BusEvent<Payload> event, const Data&... data) const {
        static_assert(sizeof...(Data) == (std::is_void_v<Payload> ? 0 : 1) &&
                          (std::same_as<Data, Payload> && ...),
                      "The data type doesn't match the event");
        notice(std::string_view(event), AnyRef(data...));
    }

    // For events whose names are only known at run time.

    /// Subscribes `callback` and stores the subscription in `subscription`. Returns false if
    /// `subscription` already holds a subscription to this event.
    bool register_(std::string_view eventName, Subscription& subscription, Listener callback);
    /// Unsubscribes a listener. Returns false if `subscription` doesn't belong to this event.
    bool unregister(std::string_view eventName, const Subscription& subscription);
    /// Returns the event with this name, creating it if necessary.
    Event<const AnyRef&>& getNotificationEventList(std::string_view eventName);
    void notice(std::string_view eventName, const AnyRef& data = {}) const;

private:
    std::unordered_map<std::string, Event<const AnyRef&>, StringHash, std::equal_to<>> mapper;
};

}  // namespace ruvo
