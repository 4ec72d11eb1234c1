/*
 * Checks that the tree stays in step with the list of conditions while they are added, arranged
 * and removed. Nodes name a condition by its place in that list, but treeText writes its element,
 * so a place that wasn't moved along shows up in the text. Each step builds on the state left by
 * the one before.
 */
#include "reporting/databases/query/query_conditions.h"

#include <gtest/gtest.h>

#include "reporting/databases/query/query_error.h"

namespace reporting {
namespace {

using Kind = ConditionNode::Kind;

// The tree with the ids of the conditions: (1&(2|3))
std::string treeText(const QueryConditions& conditions, const ConditionNode& node) {
    if (node.kind == Kind::condition) return std::to_string(conditions.At(node.condition).element);
    std::string text;
    for (const ConditionNode& child : node.children) {
        text += (text.empty() ? "(" : node.kind == Kind::all ? "&" : "|") + treeText(conditions, child);
    }
    return text + ')';
}

ConditionNode leaf(std::size_t place) {
    return {Kind::condition, place, {}};
}

TEST(QueryConditions, KeepEachConditionInTheTree) {
    QueryConditions conditions;
    auto tree = [&] { return treeText(conditions, conditions.Root()); };
    conditions.Add({.element = 1});
    EXPECT_EQ(tree(), "1");
    conditions.Add({.element = 2});
    conditions.Add({.element = 3});
    EXPECT_EQ(tree(), "(1&2&3)");

    conditions.Arrange({Kind::any, 0, {leaf(0), {Kind::all, 0, {leaf(1), leaf(2)}}}});
    EXPECT_EQ(tree(), "(1|(2&3))");
    EXPECT_EQ(conditions.LevelOf(0), 1u);
    EXPECT_EQ(conditions.LevelOf(2), 2u);
    conditions.Add({.element = 4});
    EXPECT_EQ(tree(), "((1|(2&3))&4)");

    ConditionNode deep = leaf(0);
    for (int level = 0; level < 1000; ++level) deep = {Kind::all, 0, {std::move(deep), leaf(1)}};
    // The refused tree leaves the former one in force, as the next check shows.
    EXPECT_THROW(conditions.Arrange(std::move(deep)), QueryError);

    // Place 1 holds element 2. Its group keeps a single child, which takes the group's place, and
    // later places move down by one.
    conditions.Remove(1);
    EXPECT_EQ(tree(), "((1|3)&4)");
    conditions.Remove(0);
    EXPECT_EQ(tree(), "(3&4)");
    // Place 1 is element 4 by now. Element 3, which the new tree leaves out, is added to it with
    // "and".
    conditions.Arrange(leaf(1));
    EXPECT_EQ(tree(), "(4&3)");
    conditions.Remove(1);
    conditions.Remove(0);
    conditions.Add({.element = 5});
    EXPECT_EQ(tree(), "5");
}

}  // namespace
}  // namespace reporting
