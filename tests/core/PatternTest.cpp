#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string_view>

#include "core/waiting/PatternDetectionTree.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using namespace std::literals;

TEST(TreeNode, RemovingStemKeepsSharedNodes) {
    TreeNode<char> root;
    EXPECT_EQ(root.AddStem(""sv), nullptr);
    TreeNode<char>* end = root.AddStem("abc"sv);
    root.AddStem("a"sv);
    root.AddStem("ad"sv);
    EXPECT_EQ(end->Depth(), 4);
    EXPECT_EQ(&end->Root(), &root);
    EXPECT_THAT(end->GetPath(false), ElementsAre('a', 'b', 'c'));
    EXPECT_THAT(end->GetPath(true), ElementsAre('\0', 'a', 'b', 'c'));

    EXPECT_FALSE(root.RemoveStem("ab"sv));
    EXPECT_FALSE(root.RemoveStem("axy"sv));
    EXPECT_TRUE(root.RemoveStem("abc"sv));
    EXPECT_THAT(root['a']->ToArray(), ElementsAre('d'));
    EXPECT_TRUE(root.RemoveStem("a"sv));
    EXPECT_TRUE(root.Contains('a'));
    EXPECT_TRUE(root.RemoveStem("ad"sv));
    EXPECT_EQ(root.Count(), 0);
}

TEST(TreeNode, BranchesKeepTheirChildrenWhenMoved) {
    TreeNode<int> first, second;
    first.AddStem(std::vector{1, 2});
    second.Add(1);
    EXPECT_FALSE(*first[1] == *second[1]);
    auto branch = first.Remove(1);
    EXPECT_EQ(first.Remove(1), nullptr);
    EXPECT_TRUE(branch->IsRoot());
    EXPECT_THROW(second.Add(std::move(branch)), std::invalid_argument);
    second.Clear();
    first.AddStem(std::vector{1, 2});
    second.Add(first.Remove(1));
    EXPECT_THAT(second.FindDescendant(std::vector{1, 2})->GetPath(false), ElementsAre(1, 2));
}

TEST(PatternDetectionTree, FindsPatternsAtStartOfInput) {
    PatternDetectionTree<char, int> tree;
    tree.Add(7, "a"sv);
    tree.Add(1, "a"sv);
    tree.Add(2, "ab"sv);
    tree.Add(3, "xyz"sv);
    EXPECT_EQ(tree.GetOrAdd("ab"sv, [] { return 9; }), 2);
    EXPECT_EQ(tree.GetOrAdd("q"sv, [] { return 4; }), 4);
    EXPECT_EQ(tree.GetOrAdd(""sv, [] { return 9; }), 0);
    EXPECT_THROW(tree.GetOrAdd("r"sv, []() -> int { throw std::runtime_error("no"); }),
                 std::runtime_error);

    struct Case {
        std::string_view input;
        std::vector<int> all;
    };
    for (const Case& one : {Case{"abc", {1, 2}},
                            {"ac", {1}},
                            {"b", {}},
                            {"", {}},
                            {"xy", {}},
                            {"xyz", {3}},
                            {"q", {4}},
                            {"r", {}}}) {
        EXPECT_EQ(tree.DetectAll(one.input), one.all) << one.input;
        EXPECT_EQ(tree.Detect(one.input), one.all.empty() ? 0 : one.all.back()) << one.input;
    }

    EXPECT_EQ(tree.GetPathLength(2), 3);
    EXPECT_TRUE(tree.Remove(2));
    EXPECT_FALSE(tree.Remove(2));
    EXPECT_EQ(tree.GetPathLength(2), -1);
    EXPECT_EQ(tree.Detect("abc"sv), 1);
    EXPECT_TRUE(tree.Remove("a"sv));
    EXPECT_FALSE(tree.Remove("a"sv));
    EXPECT_EQ(tree.Detect("abc"sv), 0);
    tree.Clear();
    EXPECT_EQ(tree.Detect("xyz"sv), 0);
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
