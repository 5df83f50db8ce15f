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
/// `T` is a node pointer or a node ID. `getChildren` returns a node's children as a range. The tree
/// must not contain cycles.
template <class T, class GetChildren>
class NestedIterator {
public:
    class Enumerator;

    NestedIterator(T root, GetChildren getChildren)
        : root(std::move(root)), getChildren(std::move(getChildren)) {}

    const T& Root() const { return root; }
    /// Returns an enumerator positioned at the root. Call `MoveNext` to advance to the first
    /// descendant.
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
            Level& currentLevel = levels.back();
            if (currentLevel.next != currentLevel.children.end()) {
                Visit(*currentLevel.next++);
                return true;
            }
            levels.pop_back();
        }
        return false;
    }
    /// Resets the enumerator to the root.
    void Reset() {
        levels.clear();
        Visit(handler->root);
    }

    const T& operator*() const { return current; }
    Enumerator&& operator++() {
        isAtEnd = !MoveNext();
        return std::move(*this);
    }
    bool operator==(std::default_sentinel_t) const { return isAtEnd; }

private:
    using Children = std::views::all_t<std::invoke_result_t<const GetChildren&, const T&>>;

    /// An entry in the traversal stack: a node's children and an iterator to the next one to visit.
    struct Level {
        explicit Level(Children childNodes)
            : children(std::move(childNodes)), next(children.begin()) {}
        Level(const Level&) = delete;

        Children children;
        std::ranges::iterator_t<Children> next;
    };

    void Visit(T node) {
        current = std::move(node);
        levels.emplace_back(std::views::all(std::invoke(handler->getChildren, current)));
    }

    const NestedIterator* handler;
    std::deque<Level> levels;
    T current{};
    bool isAtEnd = false;
};

/// Creates an iterator that yields pointers to the descendants of `root`. Each node must be a range
/// of its children.
template <std::ranges::range Node>
auto CreateNestedIterator(const Node& root) {
    return NestedIterator(&root, [](const Node* node) {
        return *node | std::views::transform([](const Node& child) { return &child; });
    });
}

}  // namespace ruvo
