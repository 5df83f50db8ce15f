#include "battle/rules/skills/ITree.h"

namespace ruvo {

ITree::ITree() {
    // Enough for most teams.
    nodes.reserve(32);
    values.reserve(16);
    nodes.emplace_back();
    values.emplace_back();
}

uint32_t ITree::FindChild(uint32_t node, int32_t key) const {
    uint32_t child = nodes[node].firstChild;
    while (child != none && nodes[child].key != key) child = nodes[child].nextSibling;
    return child;
}

void ITree::addKey(std::span<const int32_t> key, int32_t value) {
    if (key.empty()) return;
    uint32_t node = 0;
    for (const int32_t ball : key) {
        uint32_t child = FindChild(node, ball);
        if (child == none) {
            child = static_cast<uint32_t>(nodes.size());
            nodes.push_back({ball, none, nodes[node].firstChild, none});
            nodes[node].firstChild = child;
        }
        node = child;
    }
    uint32_t* link = &nodes[node].firstValue;
    while (*link != none) {
        if (values[*link].value == value) return;
        link = &values[*link].next;
    }
    *link = static_cast<uint32_t>(values.size());
    values.push_back({value, none});
}

template <class Visitor>
void ITree::ForEachMatch(std::span<const int32_t> balls, Visitor visit) const {
    for (std::size_t length = 2; length <= balls.size(); ++length) {
        for (std::size_t start = 0; start + length <= balls.size(); ++start) {
            uint32_t node = 0;
            for (const int32_t ball : balls.subspan(start, length)) {
                node = FindChild(node, ball);
                if (node == none) break;
            }
            if (node == none) continue;
            for (uint32_t i = nodes[node].firstValue; i != none; i = values[i].next) {
                visit(values[i].value);
            }
        }
    }
}

std::vector<int32_t> ITree::search(std::span<const int32_t> balls) const {
    std::vector<int32_t> found;
    found.reserve(balls.size());
    ForEachMatch(balls, [&](int32_t value) { found.push_back(value); });
    return found;
}

int32_t ITree::CountMatches(std::span<const int32_t> balls) const {
    int32_t count = 0;
    ForEachMatch(balls, [&](int32_t) { ++count; });
    return count;
}

}  // namespace ruvo
