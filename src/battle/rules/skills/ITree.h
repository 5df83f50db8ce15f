#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ruvo {

/// Finds the ball sequences that occur in a row of balls, and what they stand for.
class ITree {
public:
    ITree();

    /// A sequence may stand for several values; each counts once.
    void addKey(std::span<const int32_t> key, int32_t value);
    /// The values of every stretch of two or more balls: short stretches first, then from left to
    /// right. What occurs twice is found twice.
    std::vector<int32_t> search(std::span<const int32_t> key) const;
    int32_t CountMatches(std::span<const int32_t> key) const;

private:
    static constexpr uint32_t none = 0;

    struct INode {
        int32_t key = 0;
        uint32_t firstChild = none, nextSibling = none;
        uint32_t firstValue = none;
    };
    /// In the order in which they were added.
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
