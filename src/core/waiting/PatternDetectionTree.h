#pragma once

#include <concepts>
#include <memory>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "base/Text.h"
#include "core/waiting/TreeNode.h"

namespace ruvo {

/// A trie that maps patterns (key sequences) to values. A pattern matches any sequence that starts
/// with it.
template <class TKey, class THash>
class PatternDetectionTree {
public:
    /// Maps a pattern to a value, replacing any existing value. Ignores empty patterns.
    template <std::ranges::input_range Pattern>
    void Add(THash hash, Pattern&& pattern);
    /// Returns the pattern's value. If the pattern is new, first adds it with the value returned by
    /// `creater`. Returns `THash{}` for an empty pattern.
    template <std::ranges::forward_range Pattern, std::invocable Creater>
    THash GetOrAdd(Pattern&& pattern, Creater&& creater);

    template <std::ranges::input_range Pattern>
        requires(!std::convertible_to<Pattern, THash>)
    bool Remove(Pattern&& pattern);
    /// Removes the first pattern with this value. Returns false if there is none.
    bool Remove(const THash& hash);
    void Clear();

    /// Returns the number of nodes on the path to the first pattern with this value, including the
    /// root, or -1 if there is no such pattern.
    int GetPathLength(const THash& hash) const;

    /// Returns the value of the longest matching pattern, or `THash{}` if none matches.
    template <std::ranges::input_range Sequence>
    THash Detect(Sequence&& sequence) const;
    /// Returns the values of all matching patterns, shortest first.
    template <std::ranges::input_range Sequence>
    std::vector<THash> DetectAll(Sequence&& sequence) const;

    /// Returns a text dump of the tree for debugging.
    std::string Debug() const;

private:
    using Node = TreeNode<TKey>;

    Node* FindTip(const THash& hash) const;

    const std::unique_ptr<Node> root = std::make_unique<Node>();
    OrderedMap<Node*, THash> tips;
};

template <class TKey, class THash>
template <std::ranges::input_range Pattern>
void PatternDetectionTree<TKey, THash>::Add(THash hash, Pattern&& pattern) {
    if (Node* tip = root->AddStem(pattern)) tips.Set(tip, std::move(hash));
}

template <class TKey, class THash>
template <std::ranges::forward_range Pattern, std::invocable Creater>
THash PatternDetectionTree<TKey, THash>::GetOrAdd(Pattern&& pattern, Creater&& creater) {
    if (std::ranges::empty(pattern)) return THash{};
    if (const THash* existingHash = tips.Find(root->FindDescendant(pattern))) return *existingHash;
    THash hash = creater();
    Add(hash, pattern);
    return hash;
}

template <class TKey, class THash>
template <std::ranges::input_range Pattern>
    requires(!std::convertible_to<Pattern, THash>)
bool PatternDetectionTree<TKey, THash>::Remove(Pattern&& pattern) {
    Node* tip = root->FindDescendant(pattern);
    if (!tips.Remove(tip)) return false;
    Node::RemoveTip(*tip);
    return true;
}

template <class TKey, class THash>
bool PatternDetectionTree<TKey, THash>::Remove(const THash& hash) {
    Node* tip = FindTip(hash);
    if (!tip) return false;
    tips.Remove(tip);
    Node::RemoveTip(*tip);
    return true;
}

template <class TKey, class THash>
void PatternDetectionTree<TKey, THash>::Clear() {
    tips.Clear();
    root->Clear();
}

template <class TKey, class THash>
int PatternDetectionTree<TKey, THash>::GetPathLength(const THash& hash) const {
    const Node* tip = FindTip(hash);
    return tip ? tip->Depth() : -1;
}

template <class TKey, class THash>
template <std::ranges::input_range Sequence>
THash PatternDetectionTree<TKey, THash>::Detect(Sequence&& sequence) const {
    std::vector<THash> matches = DetectAll(sequence);
    return matches.empty() ? THash{} : std::move(matches.back());
}

template <class TKey, class THash>
template <std::ranges::input_range Sequence>
std::vector<THash> PatternDetectionTree<TKey, THash>::DetectAll(Sequence&& sequence) const {
    std::vector<THash> matches;
    Node* node = root.get();
    for (const auto& key : sequence) {
        node = (*node)[key];
        if (!node) break;
        if (node->IsTip()) matches.push_back(*tips.Find(node));
    }
    return matches;
}

template <class TKey, class THash>
std::string PatternDetectionTree<TKey, THash>::Debug() const {
    struct Layer {
        Node* node;
        int depth;
    };
    std::string text;
    int level = 0;
    const auto appendNewLine = [&](int indent) { text += '\n' + std::string(2 * indent, ' '); };
    const auto closeBracesDownTo = [&](int depth) {
        for (; level > depth; --level) {
            appendNewLine(level - 1);
            text += '}';
        }
    };
    std::vector<Layer> pendingLayers = {{root.get(), 0}};
    while (!pendingLayers.empty()) {
        const auto [node, depth] = pendingLayers.back();
        pendingLayers.pop_back();
        if (depth > level) {
            text += " {";
            level = depth;
        } else {
            closeBracesDownTo(depth);
            if (!node->IsRoot()) text += ',';
        }
        appendNewLine(level);
        text += FormatArgument(node->Key()).Show();
        if (node->IsTip()) text += Format(" -> {0}", *tips.Find(node));
        for (const TKey& key : node->ToArray()) pendingLayers.push_back({(*node)[key], depth + 1});
    }
    closeBracesDownTo(0);
    return text;
}

template <class TKey, class THash>
TreeNode<TKey>* PatternDetectionTree<TKey, THash>::FindTip(const THash& hash) const {
    for (const auto& [tip, value] : tips) {
        if (value == hash) return tip;
    }
    return nullptr;
}

}  // namespace ruvo
