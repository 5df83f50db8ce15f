#pragma once

#include <string_view>

namespace ruvo {

/// An event on the bus, and the type of what it carries, if it carries anything.
template <class Carried = void>
struct BusEvent {
    std::string_view name;
    constexpr operator std::string_view() const { return name; }
};

}  // namespace ruvo
