#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ruvo {

/// A prefix tree for finding commands in a sequence of balls. Each command maps to one or more
/// values, such as skill IDs.
class ITree {
public:
    ITree();

    /// Adds a value to a command. Ignores duplicates.
    void addKey(std::span<const int32_t> key, int32_t value);
    /// Returns the values of all commands in the sequence, sorted by command length, then by
    /// position. A command that occurs twice is returned twice. Single-ball commands are ignored.
    std::vector<int32_t> search(std::span<const int32_t> key) const;
    int32_t CountMatches(std::span<const int32_t> key) const;

private:
    static constexpr uint32_t none = 0;

    struct INode {
        int32_t key = 0;
        uint32_t firstChild = none, nextSibling = none;
        uint32_t firstValue = none;
    };
    /// An entry in a node's linked list of values, in insertion order.
    struct Value {
        int32_t value;
        uint32_t next;
    };

    uint32_t FindChild(uint32_t node, int32_t key) const;
    template <class Visitor>
    void ForEachMatch(std::span<const int32_t> key, Visitor visit) const;

    std::vector<INode> nodes;
    std::vector<Value> values;
};

}  // namespace ruvo
