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
    prompt,  // `values` has the name of a variable, which is read at each refresh
};

struct Operand {
    OperandType type = OperandType::none;
    std::vector<std::string> values;

    bool operator==(const Operand&) const = default;
};

// Splits a list of values at each ";", "|" and tab.
std::vector<std::string> splitValues(std::string_view text);
std::string joinValues(const std::vector<std::string>& values);  // separated by ";"

// Compares an object of the universe, or names a condition that the universe has.
struct QueryCondition {
    std::uint32_t element = 0;  // the id of the object or condition
    bool isPredefined = false;
    ConditionOperator comparison = ConditionOperator::none;
    std::vector<Operand> operands = {};

    bool operator==(const QueryCondition&) const = default;
};

// A node in the tree of conditions: a single condition, or several nodes combined by AND or OR.
struct ConditionNode {
    enum class Kind : std::uint8_t { condition, all, any };

    Kind kind = Kind::condition;
    std::size_t condition = 0;  // index in QueryConditions
    std::vector<ConditionNode> children;

    bool operator==(const ConditionNode&) const = default;
};

// The conditions of a query, in the order in which they were added, and the tree that combines them. Each
// condition has a node.
class QueryConditions {
public:
    std::size_t Count() const { return conditions.size(); }
    const QueryCondition& At(std::size_t index) const { return conditions[index]; }
    const ConditionNode& Root() const { return root; }  // only valid when there are conditions
    std::size_t LevelOf(std::size_t index) const;       // number of nodes above the condition

    void Add(QueryCondition condition);  // combines it with the others by AND
    void Replace(std::size_t index, QueryCondition condition) { conditions[index] = std::move(condition); }
    void Remove(std::size_t index);
    // Replaces the tree. Conditions that it lacks are added by AND. Throws a QueryError, and changes nothing,
    // when the tree has more levels than files can keep.
    void Arrange(ConditionNode newRoot);

    bool IsWhole() const;  // false after reading a damaged file: nodes and conditions don't match
    bool operator==(const QueryConditions&) const = default;

private:
    friend struct QueryConditionsFields;
    void JoinRoot(std::size_t index);

    std::vector<QueryCondition> conditions;
    ConditionNode root;
};

}  // namespace reporting
