/*
 * Writes the SQL text of a query from its shown values, measures and conditions. Rows picks one of
 * three forms: a plain list, one SELECT with totals, or a SELECT around the UNION ALL of one part
 * for each group of measures. SelectionsFor and SourceOf find the rows of a group, and wrap them
 * as related_rows if joins or alternatives could count a row twice. Each form then fills an
 * Expressions with the names that are valid at its level, from which ColumnsOf and GroupConditions
 * write the columns and the HAVING texts. Names such as value_1 and total_1 tie the inner and
 * outer SELECTs together by position, so both sides must number alike.
 */
#include "reporting/databases/query/select_statement.h"

#include <algorithm>

#include "reporting/databases/query/asked_query.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/reached_tables.h"
#include "reporting/databases/query/related_rows.h"

namespace reporting {

namespace {

// Counts from 1: "value_" and 2 give value_1 and value_2.
std::vector<std::string> numbered(const char* name, std::size_t count) {
    std::vector<std::string> names;
    for (std::size_t i = 1; i <= count; ++i) names.push_back(name + std::to_string(i));
    return names;
}

// A NULL with the type of the column, which UNION needs.
std::string emptyValue(ColumnType type) {
    // NULLIF of two equal values is NULL, but keeps their type. Types without a case of their own
    // are treated as text.
    switch (type) {
        case ColumnType::number: return "NULLIF(0, 0)";
        case ColumnType::date: return "CAST(NULL AS DATE)";
        case ColumnType::time: return "CAST(NULL AS TIME)";
        default: return "NULLIF('-', '-')";
    }
}

// The SQL of the shown values and the totals in one SELECT.
struct Expressions {
    // `shown` has the order of asked.shown, since results refer to it by index; `totals` has the
    // order of the measures' totals. A list without totals leaves the second empty.
    std::vector<std::string> shown, totals;
    std::string anyRow;                      // the only column of a SELECT that has no other
    std::vector<std::string> divisors = {};  // totals behind "/"; empty: the same as `totals`

    std::string Of(const TotalsFormula& formula) const {
        return formula.With(totals, divisors.empty() ? totals : divisors);
    }
    std::string Of(const AskedResult& result) const {
        return result.shown ? shown[*result.shown] : Of(result.formula);
    }
};

// The FROM and WHERE clauses for a group of measures.
struct RowSource {
    std::string from;
    std::vector<std::string> where;
    // The shown values as this FROM clause offers them: the original expressions, or columns of
    // related_rows.
    std::vector<std::string> shown;
    std::string present{};  // NULL where the counted table has no row; empty: it always has one

    // count(*) would also count the rows that an outer join keeps without a match.
    std::string TextOf(const MeasureTotal& total) const {
        // For a group whose one row has no match, count(*) would give 1, while counting the NULL
        // in `present` gives 0.
        return total.countsRows && !present.empty() ? "count(" + present + ')' : total.text;
    }
};

// Keeps references to the universe and the surroundings, which must outlive it. Nothing changes
// after construction, so the methods can be called in any order.
class SelectStatement {
public:
    SelectStatement(const Universe& usedUniverse, const Query& query, const QuerySurroundings& used,
                    SelectedColumns selectedColumns)
        : universe(usedUniverse),
          asked(usedUniverse, query),
          surroundings(used),
          selected(selectedColumns),
          routes(usedUniverse, used.answerTo, asked.namedBy) {}

    RowSet Rows(const RowSet* chosen) const {
        const std::vector<MeasureGroup>& groups = asked.measures.Groups();
        // One empty group makes ListedRows run once, with no tables or conditions but those of the
        // shown values and the rows.
        if (groups.empty()) return ListedRows({{}});
        // Shown values alone need no totals, unless a condition on groups has to be tested.
        if (selected == SelectedColumns::values && asked.onGroups.empty()) return ListedRows(groups);
        // Chosen rows have to be merged with the totals, so even a single group takes the longer
        // form then.
        if (groups.size() == 1 && !chosen) return {OneGroup()};
        return {SeveralGroups(chosen)};
    }

private:
    RowSet ListedRows(const std::vector<MeasureGroup>& groups) const;
    std::string OneGroup() const;
    std::string SeveralGroups(const RowSet* chosen) const;
    std::string PartOf(std::size_t group, bool hasChosen) const;
    std::string ChosenPart(const RowSet& chosen) const;

    std::vector<RowSelection> SelectionsFor(const MeasureGroup& group) const;
    RowSource SourceOf(const MeasureGroup& group) const;

    std::vector<std::string> ColumnsOf(const Expressions& expressions) const;
    std::vector<std::string> GroupConditions(const Expressions& expressions) const;
    std::string GroupCondition(const ConditionNode& node, const Expressions& expressions) const;

    const Universe& universe;
    const AskedQuery asked;
    const QuerySurroundings& surroundings;
    const SelectedColumns selected;
    // Must stay below `asked`: members are initialised in the order of declaration, and the
    // constructor passes asked.namedBy.
    const RouteFinder routes;
};

// The rows of a query without totals.
RowSet SelectStatement::ListedRows(const std::vector<MeasureGroup>& groups) const {
    // Values are wanted once each, whatever the universe says about duplicates.
    bool isDistinct = universe.Definition().sqlOptions[0] || selected == SelectedColumns::values;
    RowSet rows;
    for (const MeasureGroup& group : groups) {
        for (const RowSelection& selection : SelectionsFor(group)) {
            SelectText select{.isDistinct = isDistinct,
                              .columns = ColumnsOf({asked.shown, {}, "1"}),
                              .from = selection.from.text,
                              .where = selection.where};
            bool isFirst = rows.text.empty();
            // UNION without ALL drops equal rows, so a row that fulfils two alternatives appears
            // once. The second member becomes true as soon as the text holds more than one SELECT.
            rows = {isFirst ? select.Text() : rows.text + "\nUNION\n" + select.Text(), !isFirst};
        }
    }
    return rows;
}

std::string SelectStatement::OneGroup() const {
    RowSource source = SourceOf(asked.measures.Groups().front());
    Expressions expressions{source.shown, {}, "MIN(1)"};
    for (const MeasureTotal& total : asked.measures.Totals())
        expressions.totals.push_back(source.TextOf(total));
    SelectText select{.from = source.from, .where = source.where};
    if (asked.hasTotals) {
        for (std::size_t i = 0; i < asked.shown.size(); ++i) {
            // Constants stay out of GROUP BY; they are the same for all rows and don't affect the
            // groups.
            if (!asked.isConstant[i]) select.groupBy.push_back(source.shown[i]);
        }
        // Has to come before the constants are wrapped below, as GroupCondition may put MIN around
        // a shown value itself and totals can't be nested.
        select.having = GroupConditions(expressions);
    }
    // With HAVING but without GROUP BY, all columns must be totals.
    if (select.groupBy.empty() && !select.having.empty()) {
        // Without GROUP BY here, all shown values are constants, so MIN gives back the same value:
        // 'A' becomes MIN('A').
        for (std::string& constant : expressions.shown) constant = "MIN(" + constant + ')';
    }
    select.columns = ColumnsOf(expressions);
    return select.Text();
}

// Each group of measures has a SELECT, with NULL in the columns of the other groups. The SELECT around them
// merges rows with the same shown values.
std::string SelectStatement::SeveralGroups(const RowSet* chosen) const {
    // Two groups may give ('A', 5, NULL) and ('A', NULL, 7). The outer GROUP BY brings both rows
    // together and MAX skips the NULLs, which leaves ('A', 5, 7). MAX adds nothing up, since a
    // part has one row at most for the same shown values.
    std::string parts;
    for (std::size_t group = 0; group < asked.measures.Groups().size(); ++group)
        parts += (group ? "\nUNION ALL\n" : "") + PartOf(group, chosen != nullptr);
    if (chosen) parts += "\nUNION ALL\n" + ChosenPart(*chosen);
    Expressions expressions{numbered("value_", asked.shown.size()), {}, "MAX(any_row)"};
    for (const MeasureTotal& total : asked.measures.Totals()) {
        // The size before the push gives the number, so the first total reads total_1, as PartOf
        // names it.
        std::string name = "MAX(total_" + std::to_string(expressions.totals.size() + 1) + ')';
        // A count is NULL here if its group has no row for these values, and is shown as 0. Other
        // totals stay NULL.
        expressions.totals.push_back(total.isCount ? "COALESCE(" + name + ", 0)" : name);
        expressions.divisors.push_back(name);  // NULL in place of 0, by which databases refuse to divide
    }
    SelectText select{.columns = ColumnsOf(expressions),
                      .from = "(\n" + parts + "\n) parts",
                      .groupBy = expressions.shown,
                      .having = GroupConditions(expressions)};
    // Parts of measures carry 0 and chosen rows 1. If 'A' is chosen and 'B' isn't, 'A' has a
    // maximum of 1 and stays even without measures, while 'B' has 0 and is dropped.
    if (chosen) select.having.push_back("MAX(is_chosen)=1");
    return select.Text();
}

std::string SelectStatement::PartOf(std::size_t group, bool hasChosen) const {
    RowSource source = SourceOf(asked.measures.Groups()[group]);
    SelectText select{.from = source.from, .where = source.where};
    for (std::size_t i = 0; i < asked.shown.size(); ++i) {
        select.columns.push_back(source.shown[i] + " AS value_" + std::to_string(i + 1));
        // The expression is repeated in GROUP BY, not its alias, which many databases don't accept
        // there.
        if (!asked.isConstant[i]) select.groupBy.push_back(source.shown[i]);
    }
    const std::vector<MeasureTotal>& totals = asked.measures.Totals();
    for (std::size_t i = 0; i < totals.size(); ++i) {
        // A total of another group still takes its column, so that the totals stand at the same
        // positions in all parts.
        std::string text = totals[i].group == group ? source.TextOf(totals[i]) : emptyValue(totals[i].type);
        select.columns.push_back(text + " AS total_" + std::to_string(i + 1));
    }
    if (hasChosen) select.columns.push_back("0 AS is_chosen");
    // Totals without GROUP BY give a row even if nothing was found. MIN(1) is NULL then, and 1
    // otherwise.
    if (selected == SelectedColumns::values) select.columns.push_back("MIN(1) AS any_row");
    return select.Text();
}

std::string SelectStatement::ChosenPart(const RowSet& chosen) const {
    SelectText select{.columns = numbered("value_", asked.shown.size()),
                      .from = "(\n" + chosen.text + "\n) chosen"};
    // No aliases are needed, as UNION ALL takes its column names from the first SELECT, which
    // PartOf writes.
    for (const MeasureTotal& total : asked.measures.Totals())
        select.columns.push_back(emptyValue(total.type));
    // Without shown values, chosen rows built for SelectedColumns::values have one column,
    // value_1. A total such as MIN(1) in it is NULL if no row was found, and then the mark is
    // missing too. Otherwise each chosen row is marked by 1.
    select.columns.push_back(asked.shown.empty() ? "value_1" : "1");
    return select.Text();
}

// ---- The rows of a group

std::vector<RowSelection> SelectStatement::SelectionsFor(const MeasureGroup& group) const {
    // A copy, to which the group adds its tables and its own condition. They belong to `always`,
    // so each alternative keeps them.
    RowConditions always = asked.shownConditions;
    always.Add({{}, group.tables});
    if (!group.where.empty()) always.Add({{'(' + group.where + ')'}, {}});
    return RowSelector(universe, routes, asked.query.conditions, surroundings)
        .Select(asked.onRows, always, asked.tables, group.counted);
}

// Needs at least one counted table in the group, and takes the first to tell whether a row is
// there.
RowSource SelectStatement::SourceOf(const MeasureGroup& group) const {
    std::vector<RowSelection> selections = SelectionsFor(group);
    const RowSelection& first = selections.front();
    ElementId counted = group.counted.front();
    // One selection that may lack the counted row is enough to need `present`.
    bool isAlwaysThere = std::ranges::all_of(selections, [&](const RowSelection& selection) {
        return ReachedTables(selection).IsAlwaysThere(counted);
    });
    // A value of 10 joined to 3 matching rows would add up to 30. Then, or with several
    // selections, the rows have to pass through related_rows first, unless the group ignores
    // repetition and has a single selection.
    bool isPlain =
        selections.size() == 1 && (group.ignoresRepeated || !repeatsRows(first.route, group.counted));
    if (isPlain) {
        return {first.from.text, first.where, asked.shown,
                isAlwaysThere ? "" : ReachedTables(first).JoinedColumn(universe, counted)};
    }
    std::vector<std::string> shown = numbered("related_rows.value_", asked.shown.size());
    for (std::size_t i = 0; i < shown.size(); ++i) {
        if (asked.isConstant[i]) shown[i] = asked.shown[i];  // GROUP BY has no constants
    }
    // The WHERE texts are already inside related_rows, so none are left for outside. NULLIF turns
    // a key_1 of 0 into NULL, which count skips.
    return {fromRelatedRows(universe, selections, asked.shown, group.named),
            {},
            std::move(shown),
            isAlwaysThere ? "" : "NULLIF(related_rows.key_1, 0)"};
}

// ---- Expressions

std::vector<std::string> SelectStatement::ColumnsOf(const Expressions& expressions) const {
    std::vector<std::string> columns;
    for (const AskedResult& result : asked.results) {
        // A result without a shown value is a total, which a list of values leaves out.
        if (selected == SelectedColumns::values && !result.shown) continue;
        columns.push_back(expressions.Of(result));
    }
    // SELECT needs a column even if no result is left. Each caller supplies one that fits: 1 for a
    // list, a total where rows are grouped.
    if (columns.empty()) columns.push_back(expressions.anyRow);
    // Results go without names. Other columns are numbered by their position, for an enclosing
    // SELECT to refer to.
    if (selected == SelectedColumns::results) return columns;
    for (std::size_t i = 0; i < columns.size(); ++i) columns[i] += " AS value_" + std::to_string(i + 1);
    return columns;
}

std::vector<std::string> SelectStatement::GroupConditions(const Expressions& expressions) const {
    std::vector<std::string> conditions;
    for (const ConditionNode* node : asked.onGroups) conditions.push_back(GroupCondition(*node, expressions));
    return conditions;
}

// Writes a condition for HAVING, where just totals and shown values can be compared. Inner nodes
// put their children in parentheses, so AND and OR keep the nesting of the tree. An expression
// that stays empty means that the condition has neither, and ends in the error below.
std::string SelectStatement::GroupCondition(const ConditionNode& node, const Expressions& expressions) const {
    if (node.kind != ConditionNode::Kind::condition) {
        std::vector<std::string> texts;
        for (const ConditionNode& child : node.children) texts.push_back(GroupCondition(child, expressions));
        return '(' + listed(texts, node.kind == ConditionNode::Kind::all ? " AND " : " OR ") + ')';
    }
    const QueryCondition& condition = asked.query.conditions.At(node.condition);
    auto total = asked.comparedTotals.find(node.condition);
    bool isTotal = total != asked.comparedTotals.end();
    std::string expression = isTotal ? expressions.Of(total->second) : "", name;
    if (condition.isPredefined) {
        // For a predefined condition the total is the whole condition already, with no comparison
        // to add.
        if (isTotal) return expression;
        name = (*universe.Conditions().Find(condition.element))->name;
    } else {
        QueriedObject object = queriedObject(universe, condition.element);
        // The value is recognised by its SQL text, and its index then gives the name that is valid
        // at this level, such as value_2 in the outer SELECT.
        auto value = std::ranges::find(asked.shown, object.sql.select);
        if (!isTotal && value != asked.shown.end())
            expression = expressions.shown[std::size_t(value - asked.shown.begin())];
        const bool needsTotal = surroundings.ProductFor(universe.Definition()).havingNeedsTotals;
        // A shown value is the same in all rows of a group, so MIN satisfies such a database
        // without changing the value.
        if (!isTotal && needsTotal && !expression.empty()) expression = "MIN(" + expression + ')';
        if (!expression.empty()) return conditionText(universe, condition, object, expression, surroundings);
        name = object.name;
    }
    throw QueryError("A condition on \"" + name +
                     "\" can't be an alternative to one on a measure, unless it is a result too.");
}

}  // namespace

RowSet selectStatement(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                       SelectedColumns columns) {
    return SelectStatement(universe, query, surroundings, columns).Rows(nullptr);
}

// Builds the totals for rows that another statement chose. Its text becomes a subquery, so its
// columns have to be named value_1, value_2 and so on, in the order of the shown values.
RowSet selectAmong(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                   SelectedColumns columns, const RowSet& chosen) {
    return SelectStatement(universe, query, surroundings, columns).Rows(&chosen);
}

}  // namespace reporting
