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

/// Shared argument arrays, one for each length, so that calls need none of their own. An array is
/// valid until the next request for its length. For the main thread only.
template <class T>
class Params {
public:
    static std::span<T> GetArray(int length) { return Service<Params>().Shared(length); }
    static std::span<T> Get(T param1) {
        const std::span<T> array = GetArray(1);
        array[0] = std::move(param1);
        return array;
    }
    /// The least power of two that is not below `x`; 0 for 0.
    static uint32_t GetNextPowerOf2(uint32_t x) { return x == 0 ? 0 : std::bit_ceil(x); }

private:
    std::span<T> Shared(int length) {
        if (length < 0) throw OutOfRange("length", length);
        const auto place = static_cast<std::size_t>(length);
        if (place >= arrays.size()) {
            arrays.resize(GetNextPowerOf2(static_cast<uint32_t>(length) + 1));
        }
        if (!arrays[place]) arrays[place] = std::make_unique<T[]>(place);
        return {arrays[place].get(), place};
    }

    std::vector<std::unique_ptr<T[]>> arrays = std::vector<std::unique_ptr<T[]>>(9);
};

}  // namespace ruvo
