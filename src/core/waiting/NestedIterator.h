#pragma once

#include <deque>
#include <functional>
#include <iterator>
#include <ranges>
#include <type_traits>
#include <utility>

namespace ruvo {

/// Iterates over the descendants of `root` in pre-order.
///
/// `T` is a node pointer or a node ID. `getChildren` returns a node's children as a range. There
/// must not be any cycles.
template <class T, class GetChildren>
class NestedIterator {
public:
    class Enumerator;

    NestedIterator(T root, GetChildren getChildren)
        : root(std::move(root)), getChildren(std::move(getChildren)) {}

    const T& Root() const { return root; }
    /// Returns an enumerator whose current node is the root until `MoveNext` is called.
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

    const T& Current() const { return current; }
    /// Advances to the next node. Returns false if there are no more nodes.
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
    /// Restarts at the root.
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

    /// The children of a node on the current path, and the next child to visit.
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

/// Iterates over pointers to the descendants of `root`. Each node must be a range of its children.
template <std::ranges::range Node>
auto CreateNestedIterator(const Node& root) {
    return NestedIterator(&root, [](const Node* node) {
        return *node | std::views::transform([](const Node& child) { return &child; });
    });
}

}  // namespace ruvo
