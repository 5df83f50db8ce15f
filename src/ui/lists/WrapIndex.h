#pragma once

namespace ruvo {

/// An index that starts over at both ends of `count` entries. There must be at least one.
constexpr int WrapIndex(int index, int count) {
    const int rest = index % count;
    return rest < 0 ? rest + count : rest;
}

}  // namespace ruvo
