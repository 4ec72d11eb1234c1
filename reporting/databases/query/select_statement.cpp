#include "reporting/databases/query/select_statement.h"

#include <algorithm>
#include <map>
#include <optional>

#include "reporting/databases/query/measures.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/reached_tables.h"
#include "reporting/databases/query/related_rows.h"
#include "reporting/universe/totals.h"

namespace mavik {

namespace {

template <class Values, class Value>
bool Has(const Values& values, const Value& value) {
    return std::ranges::find(values, value) != values.end();
}

std::vector<std::string> Numbered(const char* name, std::size_t count) {
    std::vector<std::string> names;
    for (std::size_t i = 1; i <= count; ++i) names.push_back(name + std::to_string(i));
    return names;
}

// Where databases join rows, an empty column needs the type of those that it stands for.
std::string EmptyValue(ValueType type) {
    switch (type) {
        case ValueType::number: return "NULLIF(0, 0)";
        case ValueType::date: return "CAST(NULL AS DATE)";
        default: return "NULLIF('-', '-')";
    }
}

// A result: a value that rows share, or a formula of totals.
struct Result {
    std::optional<std::size_t> shown{};  // its place among the shown values
    Formula formula{};
};

// How a SELECT writes the shown values and the totals.
struct Expressions {
    std::vector<std::string> shown, totals;
};

struct RowSource {
    std::string from;
    std::vector<std::string> where;
    std::vector<std::string> shown;
    std::string present{};  // has a value where the measures have a row; empty: they always do

    // Outer joins give rows without one, which count(*) would count too.
    std::string TextOf(const MeasureTotal& total) const {
        return total.countsRows && !present.empty() ? "count(" + present + ')' : total.text;
    }
};

class SelectStatement {
public:
    SelectStatement(const Universe& usedUniverse, const Query& usedQuery, const QuerySurroundings& used,
                    bool isAskedToChoose)
        : universe(usedUniverse),
          query(usedQuery),
          surroundings(used),
          isToChoose(isAskedToChoose),
          measures(usedUniverse),
          routes(usedUniverse, used.valuesOf) {}

    RowSet Rows(const RowSet* chosen);

private:
    void SortConditions(const ConditionNode& node);
    bool ComparesTotals(const ConditionNode& node) const;
    void ReadResults();
    void ReadConditions(const ConditionNode& node);
    void Use(const std::vector<ElementId>& usedTables, const std::string& name);

    RowSet ListedRows(const std::vector<MeasureGroup>& groups) const;
    std::string OneGroup() const;
    std::string SeveralGroups(const RowSet* chosen) const;
    std::string PartOf(std::size_t group, bool hasChosen) const;
    std::string ChosenPart(const RowSet& chosen) const;

    RowSource SourceOf(const MeasureGroup& group) const;
    std::vector<RowSelection> SelectionsFor(const MeasureGroup& group) const;
    void RequireComputable(const MeasureGroup& group) const;

    std::vector<std::string> ColumnsOf(const Expressions& expressions) const;
    std::vector<std::string> GroupConditions(const Expressions& expressions) const;
    std::string GroupCondition(const ConditionNode& node, const Expressions& expressions) const;

    const Universe& universe;
    const Query& query;
    const QuerySurroundings& surroundings;
    bool isToChoose;
    Measures measures;
    Routes routes;

    std::vector<Result> results;
    std::vector<std::string> shown;  // the texts of values that are no totals
    std::vector<bool> isConstant;    // databases refuse to group by these
    RowConditions shownConditions;   // the WHERE texts of their objects, and all their tables
    std::vector<ElementId> tables;   // all that the query names, in order
    std::vector<const ConditionNode*> onRows, onGroups;
    std::map<std::size_t, Formula> comparedTotals;  // by the places of their conditions
    bool hasTotals = false;
};

RowSet SelectStatement::Rows(const RowSet* chosen) {
    if (query.results.empty()) throw QueryError("The query \"" + query.name + "\" has no results.");
    if (query.conditions.Count() > 0) SortConditions(query.conditions.Root());
    ReadResults();
    if (query.conditions.Count() > 0) ReadConditions(query.conditions.Root());
    for (const MeasureGroup& group : measures.Groups()) RequireComputable(group);
    if (measures.Groups().empty()) return ListedRows({{}});
    if (isToChoose && onGroups.empty()) return ListedRows(measures.Groups());
    if (measures.Groups().size() == 1 && !chosen) return {OneGroup()};
    return {SeveralGroups(chosen)};
}

// ---- Reading the query

// Of conditions that must all hold, those with totals restrict groups.
void SelectStatement::SortConditions(const ConditionNode& node) {
    if (node.kind == ConditionNode::Kind::all) {
        for (const ConditionNode& child : node.children) SortConditions(child);
    } else {
        (ComparesTotals(node) ? onGroups : onRows).push_back(&node);
    }
}

bool SelectStatement::ComparesTotals(const ConditionNode& node) const {
    if (node.kind != ConditionNode::Kind::condition)
        return std::ranges::any_of(node.children,
                                   [&](const ConditionNode& child) { return ComparesTotals(child); });
    const QueryCondition& condition = query.conditions.At(node.condition);
    return condition.isPredefined ? !findTotals(queriedCondition(universe, condition.element).where).empty()
                                  : queriedObject(universe, condition.element).isTotal;
}

void SelectStatement::ReadResults() {
    std::vector<QueriedObject> objects;
    for (ElementId id : query.results) objects.push_back(queriedObject(universe, id));
    hasTotals = !onGroups.empty() || std::ranges::any_of(objects, &QueriedObject::isTotal);
    for (std::size_t place = 0; place < objects.size(); ++place) {
        const QueriedObject& object = objects[place];
        Use(object.sql.tables, object.name);
        if (object.isTotal) {
            results.push_back({{}, measures.Add(query.results[place], object)});
            continue;
        }
        RowConditions conditions{{}, object.sql.tables};
        if (!object.sql.where.empty()) conditions.texts.push_back('(' + object.sql.where + ')');
        shownConditions.Add(conditions);
        if (object.isEachRow && !hasTotals && !object.sql.tables.empty()) {
            results.push_back({{}, measures.AddEachRow(object)});
            continue;
        }
        results.push_back({shown.size()});
        shown.push_back(object.sql.select);
        isConstant.push_back(object.sql.tables.empty());
    }
}

void SelectStatement::ReadConditions(const ConditionNode& node) {
    for (const ConditionNode& child : node.children) ReadConditions(child);
    if (node.kind != ConditionNode::Kind::condition) return;
    const QueryCondition& condition = query.conditions.At(node.condition);
    if (condition.isPredefined) {
        ItemSql predefined = queriedCondition(universe, condition.element);
        const std::string& name = (*universe.Conditions().Find(condition.element))->name;
        Use(predefined.tables, name);
        if (ComparesTotals(node)) comparedTotals[node.condition] = measures.AddCondition(name, predefined);
    } else {
        QueriedObject object = queriedObject(universe, condition.element);
        Use(object.sql.tables, object.name);
        if (object.isTotal) comparedTotals[node.condition] = measures.Add(condition.element, object);
    }
}

void SelectStatement::Use(const std::vector<ElementId>& usedTables, const std::string& name) {
    routes.Name(usedTables, name);
    for (ElementId table : usedTables) {
        if (!Has(tables, table)) tables.push_back(table);
    }
}

// ---- Writing the SELECT statements

// The different values that belong together, without totals.
RowSet SelectStatement::ListedRows(const std::vector<MeasureGroup>& groups) const {
    RowSet rows;
    for (const MeasureGroup& group : groups) {
        for (const RowSelection& selection : SelectionsFor(group)) {
            SelectText select{
                .isDistinct = universe.Definition().sqlOptions[0] || isToChoose,
                .columns = shown.empty() ? std::vector<std::string>{"1"} : ColumnsOf({shown, {}}),
                .from = selection.from.text,
                .where = selection.where};
            bool isFirst = rows.text.empty();
            rows = {isFirst ? select.Text() : rows.text + "\nUNION\n" + select.Text(), !isFirst};
        }
    }
    return rows;
}

std::string SelectStatement::OneGroup() const {
    RowSource source = SourceOf(measures.Groups().front());
    Expressions expressions{source.shown, {}};
    for (const MeasureTotal& total : measures.Totals()) expressions.totals.push_back(source.TextOf(total));
    SelectText select{.columns = ColumnsOf(expressions), .from = source.from, .where = source.where};
    if (!hasTotals) return select.Text();
    for (std::size_t i = 0; i < shown.size(); ++i) {
        if (!isConstant[i]) select.groupBy.push_back(source.shown[i]);
    }
    select.having = GroupConditions(expressions);
    // HAVING needs a total among the columns when there is no GROUP BY.
    bool hasTotal = std::ranges::any_of(results, [](const Result& result) { return !result.shown; });
    if (select.groupBy.empty() && (isToChoose || !hasTotal)) {
        for (std::string& value : expressions.shown) value = "MIN(" + value + ')';
        select.columns = ColumnsOf(expressions);
    }
    return select.Text();
}

// Each group of measures has a SELECT with empty columns for the others. Of those that have the same shown
// values, one row is made.
std::string SelectStatement::SeveralGroups(const RowSet* chosen) const {
    std::string parts;
    for (std::size_t group = 0; group < measures.Groups().size(); ++group)
        parts += (group ? "\nUNION ALL\n" : "") + PartOf(group, chosen != nullptr);
    if (chosen) parts += "\nUNION ALL\n" + ChosenPart(*chosen);
    Expressions expressions{Numbered("value_", shown.size()), {}};
    for (const std::string& name : Numbered("total_", measures.Totals().size())) {
        bool isCount = measures.Totals()[expressions.totals.size()].isCount;
        expressions.totals.push_back(isCount ? "COALESCE(MAX(" + name + "), 0)" : "MAX(" + name + ')');
    }
    SelectText select{.columns = ColumnsOf(expressions),
                      .from = "(\n" + parts + "\n) parts",
                      .groupBy = expressions.shown,
                      .having = GroupConditions(expressions)};
    if (chosen) select.having.push_back("MAX(is_chosen)=1");
    return select.Text();
}

std::string SelectStatement::PartOf(std::size_t group, bool hasChosen) const {
    RowSource source = SourceOf(measures.Groups()[group]);
    SelectText select{.from = source.from, .where = source.where};
    for (std::size_t i = 0; i < shown.size(); ++i) {
        select.columns.push_back(source.shown[i] + " AS value_" + std::to_string(i + 1));
        if (!isConstant[i]) select.groupBy.push_back(source.shown[i]);
    }
    for (const MeasureTotal& total : measures.Totals()) {
        std::string name = " AS total_" + std::to_string(&total - measures.Totals().data() + 1);
        select.columns.push_back((total.group == group ? source.TextOf(total) : EmptyValue(total.type)) +
                                 name);
    }
    if (hasChosen) select.columns.push_back("0 AS is_chosen");
    return select.Text();
}

std::string SelectStatement::ChosenPart(const RowSet& chosen) const {
    SelectText select{.columns = Numbered("value_", shown.size()),
                      .from = "(\n" + chosen.text + "\n) chosen"};
    for (const MeasureTotal& total : measures.Totals()) select.columns.push_back(EmptyValue(total.type));
    select.columns.push_back("1");
    return select.Text();
}

// ---- The rows of a group

RowSource SelectStatement::SourceOf(const MeasureGroup& group) const {
    std::vector<RowSelection> selections = SelectionsFor(group);
    const RowSelection& first = selections.front();
    bool isPlain = selections.size() == 1 &&
                   (group.ignoresRepeated || !repeatsRows(universe, first.route, group.counted));
    ElementId counted = group.counted.front();
    bool isAlwaysThere = std::ranges::all_of(selections, [&](const RowSelection& selection) {
        return ReachedTables(selection).IsAlwaysThere(counted);
    });
    if (isPlain) {
        return {first.from.text, first.where, shown,
                isAlwaysThere ? "" : ReachedTables(first).JoinedColumn(universe, counted)};
    }
    return {fromRelatedRows(universe, selections, shown, group.named),
            {},
            Numbered("related.value_", shown.size()),
            isAlwaysThere ? "" : "NULLIF(related.key_1, 0)"};
}

std::vector<RowSelection> SelectStatement::SelectionsFor(const MeasureGroup& group) const {
    RowConditions always = shownConditions;
    always.Add({{}, group.tables});
    if (!group.where.empty()) always.Add({{'(' + group.where + ')'}, {}});
    return RowSelector(universe, routes, query.conditions, surroundings)
        .Select(onRows, always, tables, group.counted);
}

// Aggregate navigation names objects and conditions that can't be computed from a table.
void SelectStatement::RequireComputable(const MeasureGroup& group) const {
    std::vector<ElementId> objects = group.objects, conditions;
    for (std::size_t place = 0; place < query.results.size(); ++place) {
        if (results[place].shown) objects.push_back(query.results[place]);
    }
    for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
        const QueryCondition& condition = query.conditions.At(place);
        if (!comparedTotals.contains(place))
            (condition.isPredefined ? conditions : objects).push_back(condition.element);
    }
    for (ElementId id : group.counted) {
        const TableValues& table = **universe.Tables().Find(id);
        auto require = [&](const auto& elements, const std::vector<ElementId>& used,
                           const std::vector<ElementId>& incompatible) {
            for (ElementId element : used) {
                if (!Has(incompatible, element)) continue;
                throw QueryError('"' + (*elements.Find(element))->name +
                                 "\" can't be computed from the table \"" + table.name +
                                 "\", which a measure of this query counts. The universe says so under " +
                                 "Aggregate Navigation.");
            }
        };
        require(universe.Objects(), objects, table.incompatibleObjects);
        require(universe.Conditions(), conditions, table.incompatibleConditions);
    }
}

// ---- Expressions

std::vector<std::string> SelectStatement::ColumnsOf(const Expressions& expressions) const {
    std::vector<std::string> columns;
    for (const Result& result : results) {
        if (!isToChoose) {
            columns.push_back(result.shown ? expressions.shown[*result.shown]
                                           : result.formula.With(expressions.totals));
        } else if (result.shown) {
            columns.push_back(expressions.shown[*result.shown] + " AS value_" +
                              std::to_string(*result.shown + 1));
        }
    }
    if (columns.empty()) columns.push_back("MIN(1)");
    return columns;
}

std::vector<std::string> SelectStatement::GroupConditions(const Expressions& expressions) const {
    std::vector<std::string> conditions;
    for (const ConditionNode* node : onGroups) conditions.push_back(GroupCondition(*node, expressions));
    return conditions;
}

std::string SelectStatement::GroupCondition(const ConditionNode& node, const Expressions& expressions) const {
    if (node.kind != ConditionNode::Kind::condition) {
        std::vector<std::string> texts;
        for (const ConditionNode& child : node.children) texts.push_back(GroupCondition(child, expressions));
        return '(' + listed(texts, node.kind == ConditionNode::Kind::all ? " AND " : " OR ") + ')';
    }
    const QueryCondition& condition = query.conditions.At(node.condition);
    auto total = comparedTotals.find(node.condition);
    if (condition.isPredefined && total != comparedTotals.end())
        return total->second.With(expressions.totals);
    std::string name = condition.isPredefined ? (*universe.Conditions().Find(condition.element))->name : "";
    if (!condition.isPredefined) {
        QueriedObject object = queriedObject(universe, condition.element);
        if (total != comparedTotals.end())
            return comparisonText(universe, condition, object, total->second.With(expressions.totals),
                                  surroundings);
        auto value = std::ranges::find(shown, object.sql.select);
        if (value != shown.end())
            return comparisonText(universe, condition, object,
                                  expressions.shown[std::size_t(value - shown.begin())], surroundings);
        name = object.name;
    }
    throw QueryError("A condition on \"" + name +
                     "\" can't be an alternative to one on a measure, unless it is a result too.");
}

}  // namespace

RowSet selectStatement(const Universe& universe, const Query& query, const QuerySurroundings& surroundings) {
    return SelectStatement(universe, query, surroundings, false).Rows(nullptr);
}

RowSet selectAmong(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                   const RowSet& chosenValues) {
    return SelectStatement(universe, query, surroundings, false).Rows(&chosenValues);
}

RowSet selectValues(const Universe& universe, const Query& query, const QuerySurroundings& surroundings) {
    return SelectStatement(universe, query, surroundings, true).Rows(nullptr);
}

}  // namespace mavik
