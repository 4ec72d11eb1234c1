/*
 * Builds a FROM clause whose subquery lists distinct combinations of shown values and keys, and
 * joins the measured tables to it by these keys. From prepares one SELECT for each selection,
 * JoinOf adds the same key columns to all of them and returns the join that compares them, and
 * only then are the SELECTs written out and combined. The SELECTs and the key counter are shared
 * state that must advance together, so that a key has one meaning everywhere. As both stay filled,
 * an object serves a single call of From.
 */
#include "reporting/databases/query/related_rows.h"

#include <algorithm>

#include "reporting/databases/query/reached_tables.h"
#include "reporting/databases/query/select_text.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

class RelatedRows {
public:
    RelatedRows(const Universe& usedUniverse, const std::vector<RowSelection>& allSelections,
                const std::vector<std::string>& shownTexts)
        : universe(usedUniverse), selections(allSelections), shown(shownTexts) {
        // In the order of the selections, as JoinOf pairs reached[i] with selects[i].
        for (const RowSelection& selection : selections) reached.emplace_back(selection);
    }

    std::string From(const std::vector<ElementId>& measured) {
        std::vector<std::string> columns;
        // The size is read before the column is added, so the first text becomes value_1.
        for (const std::string& text : shown) columns.push_back(text + " AS value_" + Number(columns.size()));
        selects.resize(selections.size(), {.isDistinct = true, .columns = columns});
        std::string joins;
        // Must run before the loop below: JoinOf adds the key columns to the SELECTs, and once
        // their text is written these would be missing from the subquery.
        for (ElementId table : measured) joins += "\n  " + JoinOf(table);
        RowSet rows;
        for (std::size_t i = 0; i < selections.size(); ++i) {
            selects[i].from = selections[i].from.text;
            selects[i].where = selections[i].where;
            RowSet more{selects[i].Text()};
            // DISTINCT works within one SELECT only. UNION also drops combinations that several
            // selections find, which would otherwise join the same measured rows twice.
            rows = i == 0 ? more : RowSet{rows.text + "\nUNION\n" + more.text, true};
        }
        return "(\n" + rows.text + "\n) related_rows" + joins;
    }

private:
    static std::string Number(std::size_t index) { return std::to_string(index + 1); }

    std::string JoinOf(ElementId id) {
        const TableValues& table = **universe.Tables().Find(id);
        std::vector<std::string> conditions;
        // The keys are shared by all selections, so one selection where the table may have no row
        // is enough to need the presence key.
        bool isAlwaysThere = std::ranges::all_of(
            reached, [&](const ReachedTables& tables) { return tables.IsAlwaysThere(id); });
        // Where the table has no row, its keys are NULL, and the comparison of NULLs below could
        // match them to real rows. The presence key, 1 or 0, rules that out.
        if (!isAlwaysThere) {
            for (std::size_t i = 0; i < selections.size(); ++i)
                selects[i].columns.push_back(PresenceIn(reached[i], id) + " AS key_" + Number(keyCount));
            // Counts on only here, after each SELECT has got the column under the same number.
            conditions.push_back("related_rows.key_" + Number(keyCount++) + "=1");
        }
        std::vector<std::string> columns = ColumnsUsedOf(id);
        auto isNeverNull = [&](const std::string& column) { return IsNeverNull(id, column); };
        if (!std::ranges::all_of(columns, isNeverNull)) AddPrimaryKey(id, columns);
        for (const std::string& column : columns) {
            std::string name = nameInSql(universe, table, column),
                        key = "related_rows.key_" + Number(keyCount);
            for (SelectText& select : selects) select.columns.push_back(name + " AS key_" + Number(keyCount));
            keyCount++;
            // NULL=NULL doesn't hold in SQL, so a column that may be NULL needs the second branch,
            // or its rows would be lost. AND binds more tightly than OR, and the outer parentheses
            // keep the OR apart from the other conditions.
            conditions.push_back(isNeverNull(column) ? name + '=' + key
                                                     : '(' + name + '=' + key + " OR " + name +
                                                           " IS NULL AND " + key + " IS NULL)");
        }
        // No condition is left when the table is always there and none of its columns is used.
        // Then 1=1 pairs all its rows with each combination.
        return joinText(!isAlwaysThere, textInFrom(universe, table),
                        conditions.empty() ? "1=1" : listed(conditions, " AND "));
    }

    bool IsNeverNull(ElementId id, const std::string& column) const {
        const TableColumn* known = universe.FindColumn(*universe.Tables().Find(id), column);
        // A primary key has a value by definition. Other columns must have one in each selection,
        // as a single condition serves them all.
        return (known && known->key == ColumnKey::primary) ||
               std::ranges::all_of(
                   reached, [&](const ReachedTables& tables) { return tables.IsNeverNull(id, column); });
    }

    // Adds the primary key, as databases can't use an index for columns that may be NULL on both sides.
    void AddPrimaryKey(ElementId id, std::vector<std::string>& columns) const {
        for (const TableColumn& column : universe.ColumnsOf(*universe.Tables().Find(id))) {
            bool isMissing = std::ranges::find(columns, column.name) == columns.end();
            if (column.key == ColumnKey::primary && isMissing) columns.push_back(column.name);
        }
    }

    // The table's columns in joins, conditions and shown values: they decide which values belong to a row.
    std::vector<std::string> ColumnsUsedOf(ElementId id) const {
        const Table& measured = *universe.Tables().Find(id);
        std::vector<std::string> columns;
        auto add = [&](const std::string& text) {
            for (const SqlToken& token : tokenizeSql(text)) {
                if (token.kind != SqlToken::Kind::name) continue;
                // The last part of a name is the column: "id" in "orders.id".
                const TableColumn* column = universe.FindColumn(measured, token.parts.back());
                const Table* table = findTableIn(universe, token);
                // A qualified name must belong to the measured table, while a bare one counts as
                // soon as the table has such a column.
                if (table != &measured && (token.parts.size() > 1 || !column)) continue;
                // Takes the name from the universe where it knows the column, and otherwise as the
                // text has it.
                const std::string& name = column ? column->name : token.parts.back();
                if (std::ranges::find(columns, name) == columns.end()) columns.push_back(name);
            }
        };
        for (const RowSelection& selection : selections) {
            for (const KeyJoin& keyJoin : selection.route.keyJoins) {
                for (const Join* join : keyJoin.joins) add((*join)->text);
            }
            for (const std::string& text : selection.where) add(text);
        }
        // Joins that connect no tables aren't part of a route, so they are taken from the
        // universe. `add` drops what belongs to other tables.
        for (const Join* join : universe.Joins()) {
            if (!connectsTables(**join)) add((*join)->text);
        }
        for (const std::string& text : shown) add(text);
        return columns;
    }

    std::string PresenceIn(const ReachedTables& tables, ElementId id) const {
        std::string column = tables.JoinedColumn(universe, id);
        // Without a joined column, FROM starts with this table, which therefore has a row.
        return column.empty() ? "1" : "CASE WHEN " + column + " IS NULL THEN 0 ELSE 1 END";
    }

    // The references are valid only as long as the arguments of fromRelatedRows, which uses the
    // object within one expression.
    const Universe& universe;
    const std::vector<RowSelection>& selections;
    const std::vector<std::string>& shown;
    std::vector<ReachedTables> reached;  // one for each selection
    std::vector<SelectText> selects;
    // Keys given so far; the next one is named one higher, from key_1 on.
    std::size_t keyCount = 0;
};

}  // namespace

std::string fromRelatedRows(const Universe& universe, const std::vector<RowSelection>& selections,
                            const std::vector<std::string>& shown, const std::vector<ElementId>& measured) {
    return RelatedRows(universe, selections, shown).From(measured);
}

}  // namespace reporting
