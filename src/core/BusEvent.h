#pragma once

#include <string_view>

namespace ruvo {

/// A typed ID for an event on the event bus (`NotificationHelper`). `Payload` is the type of the
/// event's payload, or `void` if it has none.
template <class Payload = void>
struct BusEvent {
    std::string_view name;
    constexpr operator std::string_view() const { return name; }
};

}  // namespace ruvo
