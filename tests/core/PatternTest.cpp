#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string_view>

#include "core/waiting/PatternDetectionTree.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using namespace std::literals;

// Arguments for `TreeNode::GetPath`
constexpr bool withRoot = true;
constexpr bool withoutRoot = false;

TEST(TreeNode, StemIsPathFromRoot) {
    TreeNode<char> root;
    const TreeNode<char>* const end = root.AddStem("abc"sv);
    EXPECT_EQ(&end->Root(), &root);
    EXPECT_EQ(end->Depth(), 4) << "the root counts, too";
    EXPECT_THAT(end->GetPath(withRoot), ElementsAre('\0', 'a', 'b', 'c'));
    EXPECT_THAT(end->GetPath(withoutRoot), ElementsAre('a', 'b', 'c'));

    EXPECT_EQ(root.AddStem(""sv), nullptr) << "an empty stem has no end";
}

TEST(TreeNode, RemovingStemKeepsSharedNodes) {
    TreeNode<char> root;
    for (const auto stem : {"abc"sv, "a"sv, "ad"sv}) root.AddStem(stem);
    EXPECT_FALSE(root.RemoveStem("ab"sv)) << "this is only a part of a stem";
    EXPECT_FALSE(root.RemoveStem("axy"sv));

    EXPECT_TRUE(root.RemoveStem("abc"sv));
    EXPECT_THAT(root['a']->ToArray(), ElementsAre('d'));
    EXPECT_TRUE(root.RemoveStem("a"sv));
    EXPECT_TRUE(root.Contains('a')) << "the stem \"ad\" needs this node";
    EXPECT_TRUE(root.RemoveStem("ad"sv));
    EXPECT_EQ(root.Count(), 0);
}

TEST(TreeNode, MovedBranchKeepsItsChildren) {
    TreeNode<int> source, target;
    source.AddStem(std::vector{1, 2});

    auto branch = source.Remove(1);
    EXPECT_TRUE(branch->IsRoot());
    EXPECT_EQ(source.Remove(1), nullptr);
    target.Add(std::move(branch));

    const TreeNode<int>* const end = target.FindDescendant(std::vector{1, 2});
    EXPECT_THAT(end->GetPath(withoutRoot), ElementsAre(1, 2));
}

TEST(TreeNode, ChildrenHaveUniqueKeys) {
    TreeNode<int> root;
    const auto addChild = [&] { root.Add(std::make_unique<TreeNode<int>>(1)); };
    addChild();
    EXPECT_THROW(addChild(), std::invalid_argument);
    root.Clear();
    EXPECT_NO_THROW(addChild());
}

TEST(TreeNode, ChildrenOfDifferentNodesAreUnequal) {
    TreeNode<int> first, second;
    first.Add(1);
    second.Add(1);
    EXPECT_FALSE(*first[1] == *second[1]);
}

struct PatternDetection : testing::Test {
    PatternDetection() {
        tree.Add("short", "a"sv);
        tree.Add("long", "ab"sv);
        tree.Add("other", "xyz"sv);
    }
    PatternDetectionTree<char, std::string> tree;
};

TEST_F(PatternDetection, FindsPatternsAtStartOfInput) {
    const struct {
        std::string_view input;
        std::vector<std::string> matches;
        std::string longestMatch;
    } cases[] = {
        {"abc", {"short", "long"}, "long"},
        {"ac", {"short"}, "short"},
        {"b", {}, ""},
        {"", {}, ""},
        {"xy", {}, ""},
        {"xyz", {"other"}, "other"},
    };
    for (const auto& [input, matches, longestMatch] : cases) {
        EXPECT_EQ(tree.DetectAll(input), matches) << '"' << input << '"';
        EXPECT_EQ(tree.Detect(input), longestMatch) << '"' << input << '"';
    }
}

TEST_F(PatternDetection, PatternHasOnlyOneValue) {
    tree.Add("new", "ab"sv);
    EXPECT_THAT(tree.DetectAll("ab"sv), ElementsAre("short", "new"));
}

TEST_F(PatternDetection, GetOrAddCreatesOnlyMissingValues) {
    const auto createValue = [] { return std::string("new"); };
    EXPECT_EQ(tree.GetOrAdd("ab"sv, createValue), "long");
    EXPECT_EQ(tree.GetOrAdd("q"sv, createValue), "new");
    EXPECT_EQ(tree.Detect("q"sv), "new");
    EXPECT_EQ(tree.GetOrAdd(""sv, createValue), "") << "an empty pattern can't have a value";
}

TEST_F(PatternDetection, GetOrAddAddsNothingIfCreationFails) {
    const auto fail = []() -> std::string { throw std::runtime_error("no value"); };
    EXPECT_THROW(tree.GetOrAdd("r"sv, fail), std::runtime_error);
    EXPECT_THAT(tree.DetectAll("r"sv), IsEmpty());
}

TEST_F(PatternDetection, PatternsCanBeRemovedByValueOrKeys) {
    EXPECT_TRUE(tree.Remove("long"));
    EXPECT_FALSE(tree.Remove("long"));
    EXPECT_EQ(tree.Detect("ab"sv), "short");

    EXPECT_TRUE(tree.Remove("a"sv));
    EXPECT_FALSE(tree.Remove("a"sv));
    EXPECT_EQ(tree.Detect("ab"sv), "");
}

TEST_F(PatternDetection, ClearRemovesAllPatterns) {
    tree.Clear();
    EXPECT_EQ(tree.Detect("ab"sv), "");
    EXPECT_EQ(tree.Detect("xyz"sv), "");
}

TEST_F(PatternDetection, PathLengthIncludesRoot) {
    EXPECT_EQ(tree.GetPathLength("long"), 3);
    EXPECT_EQ(tree.GetPathLength("missing"), -1);
}

TEST(PatternDetectionTree, DebugPrintsTheTree) {
    PatternDetectionTree<int, std::string> tree;
    tree.Add("A", std::vector{1, 2});
    tree.Add("B", std::vector{1, 3});
    EXPECT_EQ(tree.Debug(), R"(
0 {
  1 {
    3 -> B,
    2 -> A
  }
})");
}

}  // namespace
}  // namespace ruvo
