#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "base/Services.h"
#include "core/AnyRef.h"

namespace ruvo {

/// The event bus: calls the listeners of a name, in the order in which they registered. For the
/// main thread only.
///
/// A listener is known by the subscription that its owner keeps, and leaves with it. One that is
/// unregistered during a post is still called by it; one registered meanwhile is not. An exception
/// ends the post and reaches the sender.
class NotificationHelper {
public:
    using Listener = std::function<void(const AnyRef& data)>;

    static NotificationHelper& Instance() { return Service<NotificationHelper>(); }

    /// False, and nothing changes, when `place` already listens to this event.
    bool register_(std::string_view eventName, Subscription& place, Listener callback);
    /// False when `place` doesn't listen to this event.
    bool unregister(std::string_view eventName, const Subscription& place);
    /// The listeners of an event; a new name gets an empty list.
    Event<const AnyRef&>& getNotificationEventList(std::string_view eventName);
    /// Allocates nothing.
    void notice(std::string_view eventName, const AnyRef& data = {}) const;

private:
    std::unordered_map<std::string, Event<const AnyRef&>, TextHash, std::equal_to<>> mapper;
};

}  // namespace ruvo
