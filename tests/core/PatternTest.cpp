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

TEST(TreeNode, PathLeadsFromRootToNode) {
    TreeNode<char> root;
    const TreeNode<char>* const end = root.AddStem("cat"sv);
    ASSERT_NE(end, nullptr);
    EXPECT_EQ(&end->Root(), &root);
    EXPECT_THAT(end->GetPath(withRoot), ElementsAre('\0', 'c', 'a', 't'));
    EXPECT_THAT(end->GetPath(withoutRoot), ElementsAre('c', 'a', 't'));
}

TEST(TreeNode, DepthIncludesRoot) {
    TreeNode<char> root;
    const TreeNode<char>* const end = root.AddStem("cat"sv);
    ASSERT_NE(end, nullptr);
    EXPECT_EQ(end->Depth(), 4);
}

TEST(TreeNode, EmptyStemHasNoEnd) {
    TreeNode<char> root;
    EXPECT_EQ(root.AddStem(""sv), nullptr);
}

/// A fixture for a tree with the words "car", "carton" and "cat".
struct WordTree : testing::Test {
    WordTree() {
        for (const auto word : {"car"sv, "carton"sv, "cat"sv}) root.AddStem(word);
    }
    bool HasNode(std::string_view path) { return root.FindDescendant(path) != nullptr; }

    TreeNode<char> root;
};

TEST_F(WordTree, RemovingWordKeepsItsPrefix) {
    EXPECT_TRUE(root.RemoveStem("carton"sv));
    EXPECT_FALSE(HasNode("cart"));
    EXPECT_TRUE(HasNode("car"));
}

TEST_F(WordTree, RemovingWordKeepsLongerWord) {
    EXPECT_TRUE(root.RemoveStem("car"sv));
    EXPECT_TRUE(HasNode("carton"));
}

TEST_F(WordTree, OnlyCompleteWordsCanBeRemoved) {
    EXPECT_FALSE(root.RemoveStem("cart"sv));
    EXPECT_FALSE(root.RemoveStem("cow"sv));
    EXPECT_TRUE(HasNode("carton"));
}

TEST_F(WordTree, RemovingAllWordsRemovesAllNodes) {
    EXPECT_TRUE(root.RemoveStem("car"sv));
    EXPECT_TRUE(root.RemoveStem("carton"sv));
    EXPECT_TRUE(root.RemoveStem("cat"sv));
    EXPECT_EQ(root.Count(), 0);
}

TEST_F(WordTree, BranchCanBeMovedToAnotherTree) {
    auto branch = root.Remove('c');
    EXPECT_EQ(root.Remove('c'), nullptr) << "the branch should be removed from its old tree";
    ASSERT_NE(branch, nullptr);
    EXPECT_TRUE(branch->IsRoot());

    TreeNode<char> otherTree;
    otherTree.Add(std::move(branch));

    const TreeNode<char>* const end = otherTree.FindDescendant("cat"sv);
    ASSERT_NE(end, nullptr);
    EXPECT_EQ(&end->Root(), &otherTree);
}

TEST(TreeNode, ChildrenHaveUniqueKeys) {
    TreeNode<int> root;
    root.Add(std::make_unique<TreeNode<int>>(1));
    EXPECT_THROW(root.Add(std::make_unique<TreeNode<int>>(1)), std::invalid_argument);
}

TEST(TreeNode, ClearRemovesChildren) {
    TreeNode<int> root;
    root.Add(1);
    root.Clear();
    EXPECT_FALSE(root.Contains(1));
}

TEST(TreeNode, ChildrenOfDifferentNodesAreUnequal) {
    TreeNode<int> first, second;
    first.Add(1);
    second.Add(1);
    EXPECT_FALSE(*first[1] == *second[1]);
}

/// A fixture for the patterns "car", "carpet" and "tea". Their values are in upper case.
struct PatternDetection : testing::Test {
    PatternDetection() {
        tree.Add("CAR", "car"sv);
        tree.Add("CARPET", "carpet"sv);
        tree.Add("TEA", "tea"sv);
    }
    PatternDetectionTree<char, std::string> tree;
};

TEST_F(PatternDetection, FindsAllPatternsAtStartOfInput) {
    EXPECT_THAT(tree.DetectAll("carpets"sv), ElementsAre("CAR", "CARPET"));
    EXPECT_THAT(tree.DetectAll("cargo"sv), ElementsAre("CAR"));
    EXPECT_THAT(tree.DetectAll("tea"sv), ElementsAre("TEA"));
    EXPECT_THAT(tree.DetectAll("te"sv), IsEmpty());
    EXPECT_THAT(tree.DetectAll("my car"sv), IsEmpty());
    EXPECT_THAT(tree.DetectAll(""sv), IsEmpty());
}

TEST_F(PatternDetection, PrefersLongestPattern) {
    EXPECT_EQ(tree.Detect("carpets"sv), "CARPET");
    EXPECT_EQ(tree.Detect("cargo"sv), "CAR");
    EXPECT_EQ(tree.Detect("te"sv), "") << "no pattern matches";
}

TEST_F(PatternDetection, NewValueReplacesOldOne) {
    tree.Add("new", "carpet"sv);
    EXPECT_THAT(tree.DetectAll("carpet"sv), ElementsAre("CAR", "new"));
}

TEST_F(PatternDetection, GetOrAddCreatesOnlyMissingValues) {
    const auto createValue = [] { return std::string("new"); };
    EXPECT_EQ(tree.GetOrAdd("tea"sv, createValue), "TEA");
    EXPECT_EQ(tree.GetOrAdd("coffee"sv, createValue), "new");
    EXPECT_EQ(tree.Detect("coffee"sv), "new");
}

TEST_F(PatternDetection, GetOrAddIgnoresEmptyPattern) {
    EXPECT_EQ(tree.GetOrAdd(""sv, [] { return std::string("new"); }), "");
}

TEST_F(PatternDetection, GetOrAddAddsNothingIfCreationFails) {
    const auto fail = []() -> std::string { throw std::runtime_error("no value"); };
    EXPECT_THROW(tree.GetOrAdd("coffee"sv, fail), std::runtime_error);
    EXPECT_THAT(tree.DetectAll("coffee"sv), IsEmpty());
}

TEST_F(PatternDetection, PatternCanBeRemovedByValue) {
    EXPECT_TRUE(tree.Remove("CARPET"));
    EXPECT_THAT(tree.DetectAll("carpet"sv), ElementsAre("CAR"));
    EXPECT_FALSE(tree.Remove("CARPET"));
}

TEST_F(PatternDetection, PatternCanBeRemovedByKeys) {
    EXPECT_TRUE(tree.Remove("car"sv));
    EXPECT_THAT(tree.DetectAll("carpet"sv), ElementsAre("CARPET"));
    EXPECT_FALSE(tree.Remove("car"sv));
}

TEST_F(PatternDetection, ClearRemovesAllPatterns) {
    tree.Clear();
    EXPECT_THAT(tree.DetectAll("carpet"sv), IsEmpty());
    EXPECT_THAT(tree.DetectAll("tea"sv), IsEmpty());
}

TEST_F(PatternDetection, PathLengthIncludesRoot) {
    EXPECT_EQ(tree.GetPathLength("CAR"), 1 + 3);
}

TEST_F(PatternDetection, UnknownValueHasNoPath) {
    EXPECT_EQ(tree.GetPathLength("unknown"), -1);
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
})") << "the newest branch comes first";
}

}  // namespace
}  // namespace ruvo
