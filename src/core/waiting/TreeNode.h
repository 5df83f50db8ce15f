#pragma once

#include <algorithm>
#include <iterator>
#include <memory>
#include <ranges>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/OrderedMap.h"

namespace ruvo {

/// A trie node that owns its children and keeps them in insertion order. A "tip" is a terminal
/// node, which marks the end of a key sequence.
template <class T>
class TreeNode {
public:
    class VerticalUpIterator;

    explicit TreeNode(T key = {}, bool isTip = false) : key(std::move(key)), isTip(isTip) {}
    TreeNode(const TreeNode&) = delete;
    TreeNode& operator=(const TreeNode&) = delete;

    const T& Key() const { return key; }
    TreeNode* Parent() const { return parent; }
    bool IsRoot() const { return !parent; }
    bool IsTip() const { return isTip; }

    const TreeNode& Root() const;
    /// Returns the number of nodes from the root to this node, inclusive.
    int Depth() const { return static_cast<int>(std::ranges::distance(GetVerticalIterator())); }
    /// Returns the keys on the path from the root to this node.
    std::vector<T> GetPath(bool includeRoot) const;
    /// Returns a range over this node and its ancestors.
    VerticalUpIterator GetVerticalIterator() const { return VerticalUpIterator(this); }

    int Count() const { return static_cast<int>(children.Count()); }
    TreeNode* FirstChild() const { return Count() ? children.begin()->second.get() : nullptr; }
    /// Returns the child with this key, or null if there is none.
    TreeNode* operator[](const T& childKey) const;
    bool Contains(const T& childKey) const { return children.Contains(childKey); }
    /// Returns the children's keys.
    std::vector<T> ToArray() const;

    /// Returns the child with this key, adding it if necessary. If `markTip` is true, marks a newly
    /// added child as a terminal node.
    TreeNode& GetOrAddChild(const T& childKey, bool markTip);
    void Add(const T& childKey) { GetOrAddChild(childKey, false); }
    /// Adds a child. Throws std::invalid_argument if a child with the same key already exists.
    void Add(std::unique_ptr<TreeNode> node);
    /// Detaches and returns a child with its subtree, or returns null if there is no such child.
    std::unique_ptr<TreeNode> Remove(const T& childKey);
    void Clear() { children.Clear(); }

    /// Returns the node reached by following a sequence of keys, or null if a key is missing.
    template <std::ranges::input_range Keys>
    TreeNode* FindDescendant(Keys&& keys);
    /// Adds a path of nodes for a key sequence below this node. Returns the last node, or null if
    /// the sequence is empty.
    template <std::ranges::input_range Keys>
    TreeNode* AddStem(Keys&& keys);
    /// Removes a key sequence. Returns false if there is no such sequence.
    template <std::ranges::input_range Keys>
    bool RemoveStem(Keys&& keys);
    /// Unmarks a terminal node and prunes the nodes that no longer lead to one.
    static void RemoveTip(TreeNode& tip);

    /// Nodes are equal if they have the same key and the same parent.
    bool operator==(const TreeNode& other) const {
        return key == other.key && parent == other.parent;
    }

private:
    T key;
    TreeNode* parent = nullptr;
    OrderedMap<T, std::unique_ptr<TreeNode>> children;
    bool isTip;
};

template <class T>
class TreeNode<T>::VerticalUpIterator {
public:
    using value_type = TreeNode;
    using difference_type = std::ptrdiff_t;

    VerticalUpIterator() = default;
    explicit VerticalUpIterator(const TreeNode* node) : node(node) {}

    const TreeNode& operator*() const { return *node; }
    VerticalUpIterator& operator++() {
        node = node->parent;
        return *this;
    }
    VerticalUpIterator operator++(int) {
        return std::exchange(*this, VerticalUpIterator(node->parent));
    }
    bool operator==(const VerticalUpIterator&) const = default;

    VerticalUpIterator begin() const { return *this; }
    VerticalUpIterator end() const { return {}; }

private:
    const TreeNode* node = nullptr;
};

template <class T>
const TreeNode<T>& TreeNode<T>::Root() const {
    const TreeNode* node = this;
    while (node->parent) node = node->parent;
    return *node;
}

template <class T>
std::vector<T> TreeNode<T>::GetPath(bool includeRoot) const {
    std::vector<T> path;
    for (const TreeNode& node : GetVerticalIterator()) {
        if (includeRoot || node.parent) path.push_back(node.key);
    }
    std::ranges::reverse(path);
    return path;
}

template <class T>
TreeNode<T>* TreeNode<T>::operator[](const T& childKey) const {
    const auto* found = children.Find(childKey);
    return found ? found->get() : nullptr;
}

template <class T>
std::vector<T> TreeNode<T>::ToArray() const {
    std::vector<T> keys;
    for (const auto& [childKey, child] : children) keys.push_back(childKey);
    return keys;
}

template <class T>
TreeNode<T>& TreeNode<T>::GetOrAddChild(const T& childKey, bool markTip) {
    if (!Contains(childKey)) Add(std::make_unique<TreeNode>(childKey, markTip));
    return *(*this)[childKey];
}

template <class T>
void TreeNode<T>::Add(std::unique_ptr<TreeNode> node) {
    if (Contains(node->key))
        throw std::invalid_argument("The node already has a child with this key");
    node->parent = this;
    children.Set(node->key, std::move(node));
}

template <class T>
std::unique_ptr<TreeNode<T>> TreeNode<T>::Remove(const T& childKey) {
    auto* found = children.Find(childKey);
    if (!found) return nullptr;
    std::unique_ptr<TreeNode> child = std::move(*found);
    children.Remove(childKey);
    child->parent = nullptr;
    return child;
}

template <class T>
template <std::ranges::input_range Keys>
TreeNode<T>* TreeNode<T>::FindDescendant(Keys&& keys) {
    TreeNode* node = this;
    for (const auto& next : keys) {
        node = (*node)[next];
        if (!node) break;
    }
    return node;
}

template <class T>
template <std::ranges::input_range Keys>
TreeNode<T>* TreeNode<T>::AddStem(Keys&& keys) {
    TreeNode* node = this;
    for (const auto& next : keys) node = &node->GetOrAddChild(next, false);
    if (node == this) return nullptr;
    node->isTip = true;
    return node;
}

template <class T>
template <std::ranges::input_range Keys>
bool TreeNode<T>::RemoveStem(Keys&& keys) {
    TreeNode* lastNode = FindDescendant(keys);
    if (!lastNode || !lastNode->isTip) return false;
    RemoveTip(*lastNode);
    return true;
}

template <class T>
void TreeNode<T>::RemoveTip(TreeNode& tip) {
    tip.isTip = false;
    TreeNode* node = &tip;
    while (node->Count() == 0 && !node->isTip && node->parent) {
        TreeNode* parentNode = node->parent;
        parentNode->Remove(node->key);
        node = parentNode;
    }
}

}  // namespace ruvo
