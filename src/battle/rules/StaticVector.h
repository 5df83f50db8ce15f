#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace ruvo {

/// A fixed-capacity vector with inline storage. Adding an element to a full vector throws
/// `std::out_of_range`.
template <std::size_t capacity, class Value>
class StaticVector {
public:
    template <class... Arguments>
    Value& emplace_back(Arguments&&... arguments) {
        Value& added = values.at(count) = Value{std::forward<Arguments>(arguments)...};
        ++count;
        return added;
    }
    void push_back(Value value) { emplace_back(std::move(value)); }

    auto begin() { return values.begin(); }
    auto end() { return values.begin() + static_cast<std::ptrdiff_t>(count); }
    auto begin() const { return values.begin(); }
    auto end() const { return values.begin() + static_cast<std::ptrdiff_t>(count); }
    int32_t size() const { return static_cast<int32_t>(count); }
    bool empty() const { return count == 0; }
    Value& back() { return values.at(count - 1); }
    const Value& operator[](int32_t index) const { return values[static_cast<std::size_t>(index)]; }

private:
    std::array<Value, capacity> values{};
    std::size_t count = 0;
};

}  // namespace ruvo
