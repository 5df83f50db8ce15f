#include "core/NotificationHelper.h"

#include <utility>

namespace ruvo {

bool NotificationHelper::register_(std::string_view eventName, Subscription& subscription,
                                   Listener callback) {
    auto& event = getNotificationEventList(eventName);
    if (event.Contains(subscription)) return false;
    subscription = event.Subscribe(std::move(callback));
    return true;
}

bool NotificationHelper::unregister(std::string_view eventName, const Subscription& subscription) {
    const auto found = mapper.find(eventName);
    if (found == mapper.end() || !found->second.Contains(subscription)) return false;
    found->second.Unsubscribe(subscription);
    return true;
}

Event<const AnyRef&>& NotificationHelper::getNotificationEventList(std::string_view eventName) {
    return mapper[std::string(eventName)];
}

void NotificationHelper::notice(std::string_view eventName, const AnyRef& data) const {
    const auto found = mapper.find(eventName);
    if (found != mapper.end()) found->second(data);
}

}  // namespace ruvo
