#pragma once

namespace ruvo {

/// Wraps an index to the range [0, `count`). `count` must be positive.
constexpr int WrapIndex(int index, int count) {
    const int remainder = index % count;
    return remainder < 0 ? remainder + count : remainder;
}

}  // namespace ruvo
