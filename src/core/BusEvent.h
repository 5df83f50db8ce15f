#pragma once

#include <string_view>

namespace ruvo {

/// The name of an event on the event bus (`NotificationHelper`). `Payload` is the type of the
/// event's data, if any.
template <class Payload = void>
struct BusEvent {
    std::string_view name;
    constexpr operator std::string_view() const { return name; }
};

}  // namespace ruvo
