#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace reporting {

enum class ConditionOperator : std::uint8_t {
    null,
    equalTo,
    differentFrom,
    greaterThan,
    greaterThanOrEqualTo,
    lessThan,
    lessThanOrEqualTo,
    between,
    notBetween,
    inList,
    notInList,
    isNull,
    isNotNull,
    matchesPattern,
    differentFromPattern,
    both,
    except,
    none,
};

enum class OperandType : std::uint8_t {
    none,
    constant,
    prompt,  // the text names a variable, whose values are asked for at each refresh
};

struct Operand {
    OperandType type = OperandType::none;
    std::vector<std::string> values;

    bool operator==(const Operand&) const = default;
};

// Several values stand in one text with ";", "|" or tabs between them.
std::vector<std::string> splitValues(std::string_view text);
std::string joinValues(const std::vector<std::string>& values);  // with ";"

// Restricts an object of the universe, or stands for a condition that the universe has.
struct QueryCondition {
    std::uint32_t element = 0;  // the id of the object or condition
    bool isPredefined = false;
    ConditionOperator comparison = ConditionOperator::none;
    std::vector<Operand> operands = {};

    bool operator==(const QueryCondition&) const = default;
};

// Conditions stand in a tree: a leaf is one of them, any other node joins its children.
struct ConditionNode {
    enum class Kind : std::uint8_t { condition, all, any };

    Kind kind = Kind::condition;
    std::size_t condition = 0;  // its place in the list
    std::vector<ConditionNode> children;

    bool operator==(const ConditionNode&) const = default;
};

// The conditions of a query, in the order in which they were added. Each stands in the tree.
class QueryConditions {
public:
    std::size_t Count() const { return conditions.size(); }
    const QueryCondition& At(std::size_t place) const { return conditions[place]; }
    const ConditionNode& Root() const { return root; }  // not to be asked for when there are no conditions
    std::size_t LevelOf(std::size_t place) const;       // how many nodes are above it

    void Add(QueryCondition condition);  // all of the former ones and this one must hold
    void Replace(std::size_t place, QueryCondition condition) { conditions[place] = std::move(condition); }
    void Remove(std::size_t place);
    // Conditions that the tree leaves out must hold as well. Throws a QueryError when it has more levels than
    // files can keep, and changes nothing.
    void Arrange(ConditionNode newRoot);

    bool IsWhole() const;  // false after reading a damaged file: the tree has no place for each condition
    bool operator==(const QueryConditions&) const = default;

private:
    friend struct QueryConditionsFields;
    void JoinRoot(std::size_t place);

    std::vector<QueryCondition> conditions;
    ConditionNode root;
};

}  // namespace reporting
