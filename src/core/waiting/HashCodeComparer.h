#pragma once

#include <cstdint>
#include <functional>

namespace ruvo {

/// Orders elements by hash code. Elements with the same hash code aren't necessarily equal; use
/// `Equals` to compare them.
template <class T, class Hash = std::hash<T>, class Equal = std::equal_to<T>>
class HashCodeComparer {
public:
    HashCodeComparer() = default;
    HashCodeComparer(Hash hash, Equal equal) : hash(hash), equal(equal) {}

    /// Compares the hash codes of two elements. Returns -1, 0 or 1.
    int operator()(const T& x, const T& y) const {
        const int32_t a = GetHashCode(x), b = GetHashCode(y);
        return (a > b) - (a < b);
    }
    bool Equals(const T& x, const T& y) const { return equal(x, y); }
    /// Returns the element's hash code, or 0 if the hash function throws.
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
