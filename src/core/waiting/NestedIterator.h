#pragma once

#include <deque>
#include <functional>
#include <iterator>
#include <ranges>
#include <type_traits>
#include <utility>

namespace ruvo {

/// Walks all descendants of a root, each before its own children, siblings in order. The root
/// itself is left out. The tree must be finite.
///
/// A node is a pointer or an id; `getChildren` gives a node's children as a range of nodes.
template <class T, class GetChildren>
class NestedIterator {
public:
    class Enumerator;

    NestedIterator(T root, GetChildren getChildren)
        : root(std::move(root)), getChildren(std::move(getChildren)) {}

    const T& Root() const { return root; }
    /// Stands at the root until its first step.
    Enumerator GetEnumerator() const { return Enumerator(*this); }

    Enumerator begin() const { return ++GetEnumerator(); }
    std::default_sentinel_t end() const { return {}; }

private:
    T root;
    GetChildren getChildren;
};

template <class T, class GetChildren>
class NestedIterator<T, GetChildren>::Enumerator {
public:
    explicit Enumerator(const NestedIterator& handler) : handler(&handler) { Reset(); }

    /// The node reached last.
    const T& Current() const { return current; }
    /// False when the walk is over.
    bool MoveNext() {
        while (!levels.empty()) {
            Level& deepest = levels.back();
            if (deepest.next != deepest.children.end()) {
                Enter(*deepest.next++);
                return true;
            }
            levels.pop_back();
        }
        return false;
    }
    /// Starts over from the root.
    void Reset() {
        levels.clear();
        Enter(handler->root);
    }

    const T& operator*() const { return current; }
    Enumerator&& operator++() {
        isOver = !MoveNext();
        return std::move(*this);
    }
    bool operator==(std::default_sentinel_t) const { return isOver; }

private:
    using Children = std::views::all_t<std::invoke_result_t<const GetChildren&, const T&>>;

    /// The children of one node on the way down, and which of them comes next.
    struct Level {
        explicit Level(Children all) : children(std::move(all)), next(children.begin()) {}
        Level(const Level&) = delete;

        Children children;
        std::ranges::iterator_t<Children> next;
    };

    void Enter(T node) {
        current = std::move(node);
        levels.emplace_back(std::views::all(std::invoke(handler->getChildren, current)));
    }

    const NestedIterator* handler;
    std::deque<Level> levels;
    T current{};
    bool isOver = false;
};

/// Walks a tree whose nodes are ranges of their children; the walk gives pointers to them.
template <std::ranges::range Node>
auto CreateNestedIterator(const Node& root) {
    return NestedIterator(&root, [](const Node* node) {
        return *node | std::views::transform([](const Node& child) { return &child; });
    });
}

}  // namespace ruvo
