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

/// The event bus: calls the listeners of a name, in the order in which they registered. For the
/// main thread only.
///
///     Keep(bus.On(NotificationDef::kEventOnUIChanged, [this](const std::string& screen) { … }));
///     bus.notice(NotificationDef::kEventOnUIChanged, name);
///
/// A listener is known by the subscription that its owner keeps, and leaves with it. One that is
/// unregistered during a post is still called by it; one registered meanwhile is not. An exception
/// ends the post and reaches the sender.
class NotificationHelper {
public:
    using Listener = std::function<void(const AnyRef& data)>;

    static NotificationHelper& Instance() { return Service<NotificationHelper>(); }

    /// Calls `action` at this event, for as long as the subscription is kept. It takes what the
    /// event carries, or nothing.
    template <class Carried, class Action>
    Subscription On(BusEvent<Carried> event, Action action) {
        if constexpr (std::invocable<Action&>) {
            return getNotificationEventList(event).Subscribe(
                [action = std::move(action)](const AnyRef&) mutable { action(); });
        } else {
            static_assert(std::invocable<Action&, const Carried&>,
                          "The event carries something else.");
            return getNotificationEventList(event).Subscribe(
                [action = std::move(action)](const AnyRef& data) mutable {
                    if (const auto* const carried = data.As<Carried>()) action(*carried);
                });
        }
    }
    /// Allocates nothing.
    template <class Carried, class... Data>
    void notice(BusEvent<Carried> event, const Data&... data) const {
        static_assert(sizeof...(Data) == (std::is_void_v<Carried> ? 0 : 1) &&
                          (std::same_as<Data, Carried> && ...),
                      "The event carries something else.");
        notice(std::string_view(event), AnyRef(data...));
    }

    // By name, for whoever doesn't know the event beforehand.

    /// False, and nothing changes, when `place` already listens to this event.
    bool register_(std::string_view eventName, Subscription& place, Listener callback);
    /// False when `place` doesn't listen to this event.
    bool unregister(std::string_view eventName, const Subscription& place);
    /// The listeners of an event; a new name gets an empty list.
    Event<const AnyRef&>& getNotificationEventList(std::string_view eventName);
    void notice(std::string_view eventName, const AnyRef& data = {}) const;

private:
    std::unordered_map<std::string, Event<const AnyRef&>, TextHash, std::equal_to<>> mapper;
};

}  // namespace ruvo
