#pragma once

#include <cstdint>
#include <functional>

namespace ruvo {

/// Orders elements by their hash codes; equality is that of the wrapped comparer. Elements that
/// compare as equal by their hash codes need not be equal.
template <class T, class Hash = std::hash<T>, class Equal = std::equal_to<T>>
class HashCodeComparer {
public:
    HashCodeComparer() = default;
    HashCodeComparer(Hash hash, Equal equal) : hash(hash), equal(equal) {}

    /// Below, equal to or above 0; the form that sorted lists ask for.
    int operator()(const T& x, const T& y) const {
        const int32_t a = GetHashCode(x), b = GetHashCode(y);
        return (a > b) - (a < b);
    }
    bool Equals(const T& x, const T& y) const { return equal(x, y); }
    /// 0 when the hash fails.
    int32_t GetHashCode(const T& obj) const {
        try {
            return static_cast<int32_t>(hash(obj));
        } catch (...) {
            return 0;
        }
    }

private:
    Hash hash;
    Equal equal;
};

}  // namespace ruvo
