#pragma once

#include <bit>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "base/Services.h"
#include "core/Arguments.h"

namespace ruvo {

/// A cache of reusable argument arrays. Arrays of the same length share the same memory. Not
/// thread-safe.
template <class T>
class Params {
public:
    static std::span<T> GetArray(int length) { return Service<Params>().GetSharedArray(length); }
    static std::span<T> Get(T param1) {
        const std::span<T> array = GetArray(1);
        array[0] = std::move(param1);
        return array;
    }
    /// Rounds `x` up to a power of two. Returns 0 if `x` is 0.
    static uint32_t GetNextPowerOf2(uint32_t x) { return x == 0 ? 0 : std::bit_ceil(x); }

private:
    std::span<T> GetSharedArray(int length) {
        if (length < 0) throw OutOfRange("length", length);
        const auto index = static_cast<std::size_t>(length);
        if (index >= arrays.size()) {
            arrays.resize(GetNextPowerOf2(static_cast<uint32_t>(length) + 1));
        }
        if (!arrays[index]) arrays[index] = std::make_unique<T[]>(index);
        return {arrays[index].get(), index};
    }

    std::vector<std::unique_ptr<T[]>> arrays = std::vector<std::unique_ptr<T[]>>(9);
};

}  // namespace ruvo
