#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ruvo {

/// A trie for finding commands in a ball sequence. Each command maps to one or more values, such as
/// skill IDs.
class ITree {
public:
    ITree();

    /// Associates a value with a command. Ignores duplicates.
    void addKey(std::span<const int32_t> key, int32_t value);
    /// Returns the values for each occurrence of a command in `balls`, sorted by command length and
    /// then by position. Ignores single-ball commands.
    std::vector<int32_t> search(std::span<const int32_t> balls) const;
    /// Returns the number of values that `search` would return.
    int32_t CountMatches(std::span<const int32_t> balls) const;

private:
    static constexpr uint32_t none = 0;

    struct INode {
        int32_t key = 0;
        uint32_t firstChild = none, nextSibling = none;
        uint32_t firstValue = none;
    };
    /// An entry in a node's linked list of values. The list preserves insertion order.
    struct Value {
        int32_t value;
        uint32_t next;
    };

    uint32_t FindChild(uint32_t node, int32_t key) const;
    template <class Visitor>
    void ForEachMatch(std::span<const int32_t> balls, Visitor visit) const;

    std::vector<INode> nodes;
    std::vector<Value> values;
};

}  // namespace ruvo
