#pragma once

namespace ruvo {

/// Wraps an index into the range from 0 to `count - 1`. `count` must be positive.
constexpr int WrapIndex(int index, int count) {
    const int remainder = index % count;
    return remainder < 0 ? remainder + count : remainder;
}

}  // namespace ruvo
