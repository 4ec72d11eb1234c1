#include "reporting/databases/query/select_statement.h"

#include <algorithm>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/query_tables.h"

namespace mavik {

namespace {

// A condition, or several joined ones, in SQL.
struct Restriction {
    std::string text;
    bool isOnGroups = false;     // it compares a measure, so it belongs into HAVING
    std::string ungrouped = {};  // an object in it that no result is grouped by
};

std::string Listed(const std::vector<std::string>& texts, const char* separator) {
    std::string list;
    for (const std::string& text : texts) list += (list.empty() ? "" : separator) + text;
    return list;
}

class SelectStatement {
public:
    SelectStatement(const Universe& usedUniverse, const Query& usedQuery,
                    const QuerySurroundings& usedSurroundings)
        : universe(usedUniverse), query(usedQuery), surroundings(usedSurroundings), tables(usedUniverse) {}

    std::string Text();

private:
    void AddResult(const QueriedObject& object);
    void Use(const ItemSql& sql);

    void Place(const ConditionNode& node);
    Restriction RestrictionOf(const ConditionNode& node);
    Restriction RestrictionOf(const QueryCondition& condition);
    std::vector<std::string> ValuesOf(const QueryCondition& condition, const std::string& objectName);

    const Universe& universe;
    const Query& query;
    const QuerySurroundings& surroundings;
    QueryTables tables;
    std::vector<std::string> columns, where, groupBy, having;
    bool hasGroups = false;
};

std::string SelectStatement::Text() {
    if (query.results.empty()) throw QueryError("The query \"" + query.name + "\" has no results.");
    for (ElementId id : query.results) AddResult(queriedObject(universe, id));
    if (query.conditions.Count() > 0) Place(query.conditions.Root());
    FromClause from = tables.Connect();
    where.insert(where.end(), from.where.begin(), from.where.end());

    bool leavesOutRepeated = !hasGroups && universe.Definition().sqlOptions[0];
    std::string text = (leavesOutRepeated ? "SELECT DISTINCT\n  " : "SELECT\n  ") + Listed(columns, ",\n  ");
    if (!from.text.empty()) text += "\nFROM\n  " + from.text;
    if (!where.empty()) text += "\nWHERE\n  " + Listed(where, "\n  AND ");
    if (hasGroups && !groupBy.empty()) text += "\nGROUP BY\n  " + Listed(groupBy, ",\n  ");
    if (!having.empty()) text += "\nHAVING\n  " + Listed(having, "\n  AND ");
    return text;
}

void SelectStatement::AddResult(const QueriedObject& object) {
    Use(object.sql);
    columns.push_back(object.sql.select);
    bool isConstant = object.sql.tables.empty();  // databases refuse to group by one
    if (object.isAggregated) {
        hasGroups = true;
    } else if (!isConstant) {
        groupBy.push_back(object.sql.select);
    }
}

void SelectStatement::Use(const ItemSql& sql) {
    tables.Use(sql.tables);
    std::string restriction = '(' + sql.where + ')';
    if (!sql.where.empty() && std::ranges::find(where, restriction) == where.end())
        where.push_back(restriction);
}

// Of conditions that must all hold, each goes where it belongs.
void SelectStatement::Place(const ConditionNode& node) {
    if (node.kind == ConditionNode::Kind::all) {
        for (const ConditionNode& child : node.children) Place(child);
        return;
    }
    Restriction restriction = RestrictionOf(node);
    if (restriction.isOnGroups && !restriction.ungrouped.empty()) {
        throw QueryError("A condition on \"" + restriction.ungrouped +
                         "\" can't be an alternative to one on a measure, unless it is a result too.");
    }
    hasGroups = hasGroups || restriction.isOnGroups;
    (restriction.isOnGroups ? having : where).push_back(restriction.text);
}

Restriction SelectStatement::RestrictionOf(const ConditionNode& node) {
    if (node.kind == ConditionNode::Kind::condition)
        return RestrictionOf(query.conditions.At(node.condition));
    Restriction joined;
    std::vector<std::string> texts;
    for (const ConditionNode& child : node.children) {
        Restriction restriction = RestrictionOf(child);
        texts.push_back(restriction.text);
        joined.isOnGroups = joined.isOnGroups || restriction.isOnGroups;
        if (joined.ungrouped.empty()) joined.ungrouped = restriction.ungrouped;
    }
    joined.text = '(' + Listed(texts, node.kind == ConditionNode::Kind::all ? " AND " : " OR ") + ')';
    return joined;
}

Restriction SelectStatement::RestrictionOf(const QueryCondition& condition) {
    if (condition.isPredefined) {
        ItemSql predefined = queriedCondition(universe, condition.element);
        tables.Use(predefined.tables);
        return {'(' + predefined.where + ')', false, (*universe.Conditions().Find(condition.element))->name};
    }
    QueriedObject object = queriedObject(universe, condition.element);
    Use(object.sql);
    // Databases that write names in backticks have escapes in texts.
    bool isEscaping = surroundings.isEscaping || universe.Definition().sqlNames.mark == "`";
    std::string text =
        comparisonText({object.name, object.sql.select, object.type, isEscaping}, condition.comparison,
                       ValuesOf(condition, object.name), surroundings.readDate);
    if (object.isAggregated) return {text, true};
    return {text, false, std::ranges::find(groupBy, object.sql.select) == groupBy.end() ? object.name : ""};
}

std::vector<std::string> SelectStatement::ValuesOf(const QueryCondition& condition,
                                                   const std::string& objectName) {
    std::vector<std::string> values;
    for (const Operand& operand : condition.operands) {
        if (operand.type == OperandType::constant) {
            values.insert(values.end(), operand.values.begin(), operand.values.end());
        } else if (operand.type == OperandType::prompt) {
            std::string name = operand.values.empty() ? "" : operand.values.front();
            auto answer = surroundings.valuesOf ? surroundings.valuesOf(name) : std::nullopt;
            if (!answer || answer->empty()) {
                throw QueryError("The condition on \"" + objectName + "\" asks for the variable \"" + name +
                                 "\", which has no value.");
            }
            values.insert(values.end(), answer->begin(), answer->end());
        }
    }
    return values;
}

}  // namespace

std::string selectStatement(const Universe& universe, const Query& query,
                            const QuerySurroundings& surroundings) {
    return SelectStatement(universe, query, surroundings).Text();
}

}  // namespace mavik
