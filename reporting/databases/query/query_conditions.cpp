/*
 * Keeps the conditions of a query as a flat list, and beside it a tree whose leaves hold indexes
 * into that list. Changes have to keep both in step: a new condition gets a leaf, and a removal
 * shifts the indexes behind it. The walks through the tree are recursive, so a tree from outside
 * is accepted only up to a limited depth.
 */
#include "reporting/databases/query/query_conditions.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "reporting/databases/query/query_error.h"

namespace reporting {

namespace {

using Kind = ConditionNode::Kind;

std::optional<std::size_t> depthOf(const ConditionNode& node, std::size_t index) {
    if (node.kind == Kind::condition)
        return node.condition == index ? std::optional<std::size_t>(0) : std::nullopt;
    for (const ConditionNode& child : node.children) {
        if (std::optional<std::size_t> depth = depthOf(child, index)) return *depth + 1;
    }
    return std::nullopt;
}

constexpr int mostLevels = 200;

// A single condition counts as one level. The walk ends as soon as `most` is used up, so it can't
// itself recurse too deeply.
bool hasLevels(const ConditionNode& node, int most) {
    return most > 0 && std::ranges::all_of(node.children, [&](const ConditionNode& child) {
               return hasLevels(child, most - 1);
           });
}

// Removes a condition from the tree and renumbers those behind it. False: nothing is left of the node.
bool takeOut(ConditionNode& node, std::size_t index) {
    if (node.kind == Kind::condition) {
        if (node.condition == index) return false;
        if (node.condition > index) --node.condition;
        return true;
    }
    std::size_t before = node.children.size();
    // In all(0, any(1, 2)), taking out 1 leaves any(1), as 2 is renumbered; the next step turns
    // that into the plain condition 1, which gives all(0, 1).
    std::erase_if(node.children, [&](ConditionNode& child) { return !takeOut(child, index); });
    // The child is moved into a temporary first, because assigning to the node replaces the list
    // that owns the child. Nodes that had a single child before stay.
    if (node.children.size() == 1 && before > 1) node = ConditionNode(std::move(node.children.front()));
    return node.kind == Kind::condition || !node.children.empty();
}

bool isWholeNode(const ConditionNode& node, std::size_t conditionCount) {
    if (node.kind == Kind::condition) return node.condition < conditionCount;
    return !node.children.empty() && std::ranges::all_of(node.children, [&](const ConditionNode& child) {
        return isWholeNode(child, conditionCount);
    });
}

}  // namespace

std::size_t QueryConditions::LevelOf(std::size_t index) const {
    return depthOf(root, index).value_or(0);
}

void QueryConditions::Add(QueryCondition condition) {
    conditions.push_back(std::move(condition));
    if (conditions.size() == 1) {
        // The default node is a condition with index 0, which is just the one added.
        root = {};
    } else {
        JoinRoot(conditions.size() - 1);
    }
}

void QueryConditions::JoinRoot(std::size_t index) {
    // An AND at the root is extended; another root goes below a new one. With condition 2, any(0,
    // 1) becomes all(any(0, 1), 2).
    if (root.kind != Kind::all) root = {Kind::all, 0, {std::move(root)}};
    root.children.push_back({Kind::condition, index, {}});
}

void QueryConditions::Remove(std::size_t index) {
    conditions.erase(conditions.begin() + static_cast<std::ptrdiff_t>(index));
    if (!takeOut(root, index)) root = {};
}

void QueryConditions::Arrange(ConditionNode newRoot) {
    // Checked before anything is assigned, so that a refused tree leaves the old one in place.
    if (!hasLevels(newRoot, mostLevels)) throw QueryError("The conditions stand in too many parentheses.");
    root = std::move(newRoot);
    for (std::size_t index = 0; index < conditions.size(); ++index) {
        if (!depthOf(root, index)) JoinRoot(index);
    }
}

bool QueryConditions::IsWhole() const {
    if (conditions.empty()) return root == ConditionNode();
    if (!isWholeNode(root, conditions.size())) return false;
    for (std::size_t index = 0; index < conditions.size(); ++index) {
        if (!depthOf(root, index)) return false;
    }
    return true;
}

// Dividers in a row count as one, so "a;;b" gives two values. A leading divider gives an empty
// first value, a trailing one adds nothing.
std::vector<std::string> splitValues(std::string_view text) {
    constexpr std::string_view dividers = ";|\t";
    std::vector<std::string> values;
    while (!text.empty()) {
        std::size_t end = std::min(text.find_first_of(dividers), text.size());
        values.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(text.find_first_not_of(dividers, end), text.size()));
    }
    return values;
}

std::string joinValues(const std::vector<std::string>& values) {
    std::string text;
    for (const std::string& value : values) {
        // Compares addresses, as a later value may equal the first.
        if (&value != &values.front()) text += ';';
        text += value;
    }
    return text;
}

}  // namespace reporting
