/*
 * Turns a tree of conditions into SQL texts, each with the tables that it names, and sorts them
 * into ways to fulfil the tree. waysToFulfil works from the leaves up: conditionsOf writes a leaf,
 * combined multiplies the ways of children under AND, and alternativesOf merges ways under OR
 * where they need the same additional tables. The tables stay with their texts all the way,
 * because they decide which alternatives can share a SELECT. conditionText also works alone, for a
 * comparison that needs another expression than the object's own.
 */
#include "reporting/databases/query/row_conditions.h"

#include <algorithm>

#include "reporting/databases/query/query_error.h"
#include "reporting/databases/types/object_type.h"

namespace reporting {

namespace {

// Alternatives under AND multiply: three nodes with 4 ways each make 64, which passes, and a
// fourth with 2 ways makes 128, which `combined` refuses.
constexpr std::size_t mostWays = 64;

// Keeps the order of first occurrence, and takes a repeated condition or table once.
template <class Value>
void addMissing(std::vector<Value>& values, const std::vector<Value>& others) {
    for (const Value& value : others) {
        if (std::ranges::find(values, value) == values.end()) values.push_back(value);
    }
}

// Operands that are neither constants nor prompts add no values. A prompt ends in a QueryError if
// there is no answerTo, no answer or an empty one.
std::vector<std::string> valuesOf(const QueryCondition& condition, const std::string& objectName,
                                  ValueType type, const QuerySurroundings& surroundings) {
    std::vector<std::string> values;
    for (const Operand& operand : condition.operands) {
        if (operand.type == OperandType::constant) {
            values.insert(values.end(), operand.values.begin(), operand.values.end());
        } else if (operand.type == OperandType::prompt) {
            std::string name = operand.values.empty() ? "" : operand.values.front();
            auto answer = surroundings.answerTo ? surroundings.answerTo(name) : std::nullopt;
            if (!answer || answer->empty()) {
                throw QueryError("The condition on \"" + objectName + "\" asks for the variable \"" + name +
                                 "\", which has no value.");
            }
            // For a comparison that takes no list, the whole answer is one value, whatever
            // separators it contains.
            const bool isList = takesList(condition.comparison, type);
            for (std::string& value : isList ? splitValues(*answer) : std::vector{*answer})
                values.push_back(std::move(value));
        }
    }
    return values;
}

RowConditions conditionsOf(const Universe& universe, const QueryCondition& condition,
                           const QuerySurroundings& surroundings) {
    if (condition.isPredefined) {
        // The text of a predefined condition isn't examined, so it counts as one that may hold
        // without a row. The parentheses keep an OR inside it apart from an AND around it.
        ItemSql predefined = queriedCondition(universe, condition.element);
        return {{'(' + predefined.where + ')'}, predefined.tables, true};
    }
    QueriedObject object = queriedObject(universe, condition.element);
    RowConditions conditions{{}, object.sql.tables, false};
    if (!object.sql.where.empty()) conditions.texts.push_back('(' + object.sql.where + ')');
    conditions.texts.push_back(conditionText(universe, condition, object, object.sql.select, surroundings));
    // A function may give a value for NULL.
    bool isColumn = tokenizeSql(object.sql.select).size() == 1;
    // The flag stays false just for a bare column of a single table in a comparison that doesn't
    // ask for NULL. A missing row makes such a column NULL, and the comparison then counts as not
    // fulfilled. RowSelector relies on this when it outer-joins tables.
    bool isNullWanted =
        condition.comparison == ConditionOperator::null || condition.comparison == ConditionOperator::isNull;
    conditions.mayHoldForNone = !isColumn || isNullWanted || object.sql.tables.size() != 1;
    return conditions;
}

std::string joined(const std::vector<std::string>& texts, const char* word) {
    if (texts.size() == 1) return texts.front();
    std::string joined;
    for (const std::string& text : texts) joined += (joined.empty() ? "(" : word) + text;
    return joined + ')';
}

// Combines ways on the same tables into one, by OR.
std::vector<RowConditions> alternativesOf(const std::vector<RowConditions>& ways,
                                          const std::vector<ElementId>& known) {
    // The key by which ways are merged; sorting makes {3, 2} and {2, 3} equal. With `known` {1},
    // ways on {1, 2}, {2} and {3} have the keys {2}, {2} and {3}: the first two become one
    // alternative, the third stays apart.
    auto tablesBeyond = [&](const RowConditions& way) {
        std::vector<ElementId> tables;
        std::ranges::copy_if(way.tables, std::back_inserter(tables),
                             [&](ElementId table) { return !has(known, table); });
        std::ranges::sort(tables);
        return tables;
    };
    std::vector<RowConditions> alternatives;
    std::vector<bool> isDone(ways.size());
    for (std::size_t i = 0; i < ways.size(); ++i) {
        if (isDone[i]) continue;
        RowConditions alternative;
        std::vector<std::string> texts;
        for (std::size_t j = i; j < ways.size(); ++j) {
            if (isDone[j] || tablesBeyond(ways[j]) != tablesBeyond(ways[i])) continue;
            isDone[j] = true;
            // Several texts of a way get parentheses of their own first, as in "((a AND b) OR c)".
            texts.push_back(joined(ways[j].texts, " AND "));
            addMissing(alternative.tables, ways[j].tables);
            alternative.mayHoldForNone = alternative.mayHoldForNone || ways[j].mayHoldForNone;
        }
        alternative.texts = {joined(texts, " OR ")};
        alternatives.push_back(std::move(alternative));
    }
    return alternatives;
}

}  // namespace

// The flag doesn't tell which table it is about, so one flagged part flags the whole.
void RowConditions::Add(const RowConditions& others) {
    addMissing(texts, others.texts);
    addMissing(tables, others.tables);
    mayHoldForNone = mayHoldForNone || others.mayHoldForNone;
}

std::string conditionText(const Universe& universe, const QueryCondition& condition,
                          const QueriedObject& object, const std::string& expression,
                          const QuerySurroundings& surroundings) {
    // "a + b" becomes "(a + b)", so that the comparison applies to the whole expression.
    ComparedObject compared{object.name, isOperand(expression) ? expression : '(' + expression + ')',
                            object.type, surroundings.ProductFor(universe.Definition()), object.dates};
    // Looks at the object's own text and not at `expression`, so the column is still known when a
    // name such as value_1 stands in for it.
    if (tokenizeSql(object.sql.select).size() == 1)
        compared.column = typeWithoutDatabase(universe, object.sql.select);
    return comparisonText(compared, condition.comparison,
                          valuesOf(condition, object.name, object.type, surroundings), surroundings.readers);
}

std::vector<RowConditions> waysToFulfil(const Universe& universe, const QueryConditions& conditions,
                                        const ConditionNode& node, const std::vector<ElementId>& known,
                                        const QuerySurroundings& surroundings) {
    if (node.kind == ConditionNode::Kind::condition)
        return {conditionsOf(universe, conditions.At(node.condition), surroundings)};
    bool isAll = node.kind == ConditionNode::Kind::all;
    // AND starts from one way without conditions, because combining with no ways at all would give
    // none. OR starts from none and collects.
    std::vector<RowConditions> ways(isAll ? 1 : 0);
    for (const ConditionNode& child : node.children) {
        std::vector<RowConditions> more = waysToFulfil(universe, conditions, child, known, surroundings);
        if (isAll) {
            ways = combined(ways, more);
        } else {
            ways.insert(ways.end(), more.begin(), more.end());
        }
    }
    // Merging at each OR keeps the number of ways low before an AND further up multiplies it.
    return isAll ? ways : alternativesOf(ways, known);
}

// Gives no ways if either side has none. The limit is tested before anything is built.
std::vector<RowConditions> combined(const std::vector<RowConditions>& ways,
                                    const std::vector<RowConditions>& others) {
    if (ways.size() * others.size() > mostWays)
        throw QueryError("The conditions have too many alternatives on different tables.");
    std::vector<RowConditions> all;
    for (const RowConditions& way : ways) {
        for (const RowConditions& other : others) {
            all.push_back(way);
            all.back().Add(other);
        }
    }
    return all;
}

}  // namespace reporting
