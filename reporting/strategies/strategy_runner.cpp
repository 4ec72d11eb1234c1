/*
 * Runs the query of a strategy and turns its rows into tables, joins or candidates for objects.
 * Each of the three public methods finds the strategy by kind and name, lets StrategyRows read and
 * check the whole result, and then converts it row by row. A row that doesn't fit ends the run
 * with a DatabaseError that names the strategy and the row, so callers get a complete list or
 * none.
 */
#include "reporting/strategies/strategy_runner.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>

#include "platform/letter_case.h"
#include "platform/text_parts.h"
#include "platform/unicode_case.h"
#include "reporting/universe/names.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

ResultSet read(const Strategy& strategy, Connection& connection) {
    connection.Open();  // a failed connection is no error of the strategy
    try {
        return connection.Read(strategy.sql);
    } catch (const ConnectionLost&) {
        // Passes unchanged, so that callers can tell a lost connection from a query that the
        // database refuses.
        throw;
    } catch (const DatabaseError& error) {
        throw DatabaseError("This database can't run the strategy " + strategy.name + ": " + error.what());
    }
}

// The rows of a strategy's query. Its columns are known by their names, in any letter case.
class StrategyRows {
public:
    StrategyRows(const Strategy& strategy, Connection& connection,
                 const std::vector<std::string_view>& needed)
        : given("The strategy " + strategy.name + " gives "), rows(read(strategy, connection)) {
        // Names are kept in lower case, so the methods below must be asked for lower-case names.
        // If two columns have the same name, emplace keeps the first.
        for (std::size_t i = 0; i < rows.columns.size(); ++i)
            indexes.emplace(platform::toLowerUnicode(rows.columns[i].Name()), i);
        for (std::string_view column : needed) {
            if (!indexes.contains(column))
                throw DatabaseError(given + "no column named " + std::string(column) + '.');
            // Called only for its check. After the constructor, Text is known to be filled in
            // these columns, and callers use it without asking again.
            for (std::size_t row = 0; row < Count(); ++row) NeededText(row, column);
        }
    }

    std::size_t Count() const { return rows.RowCount(); }
    std::string Text(std::size_t row, std::string_view column) const {
        auto known = indexes.find(column);
        // A column that the query doesn't give reads like an empty one, which makes all columns
        // optional except the needed ones.
        return known == indexes.end() ? "" : withoutOuterBlanks(toText(rows.columns[known->second].At(row)));
    }
    std::string NeededText(std::size_t row, std::string_view column) const {
        std::string text = Text(row, column);
        if (text.empty()) Refuse(row, "no " + std::string(column));
        return text;
    }
    [[noreturn]] void Refuse(std::size_t row, const std::string& what) const {
        // Users count rows from 1.
        throw DatabaseError(given + what + " in row " + std::to_string(row + 1) + '.');
    }

private:
    std::string given;  // the start of all errors
    ResultSet rows;
    std::map<std::string, std::size_t, std::less<>> indexes;
};

ColumnKey keyNamed(const std::string& word) {
    if (platform::equalNoCase(word, "primary")) return ColumnKey::primary;
    if (platform::equalNoCase(word, "foreign")) return ColumnKey::foreign;
    // Other words, and an empty or missing column_key, mean no key rather than an error.
    return ColumnKey::none;
}

// A name may stand in brackets behind its label: Customers (customer).
std::pair<std::string, std::string> splitLabel(const std::string& text) {
    // The last opening bracket counts, so that labels can contain brackets: "Sales (net) (sales)"
    // gives the label "Sales (net)" and the name "sales". Text that doesn't end with a bracket is
    // a name without a label.
    std::size_t bracket = text.rfind('(');
    if (bracket == text.npos || !text.ends_with(')')) return {"", text};
    return {withoutOuterBlanks(text.substr(0, bracket)),
            withoutOuterBlanks(text.substr(bracket + 1, text.size() - bracket - 2))};
}

std::vector<std::string> splitPath(std::string_view path) {
    std::vector<std::string> parts;
    while (!path.empty()) {
        std::string part(firstCharacters(platform::trimmed(platform::takeUntil(path, ".")), longestName));
        // Empty parts are dropped: "Sales..Region" gives "Sales" and "Region", and "." gives
        // nothing.
        if (!part.empty()) parts.push_back(std::move(part));
    }
    return parts;
}

// Reads the qualification; by default, an object is a dimension.
void readKind(const StrategyRows& rows, std::size_t row, Candidate& candidate) {
    // Without an object_kind, the select text decides: totals in it make the object a measure. An
    // explicit kind takes precedence, so "dimension" stays one even with totals. Needs
    // `values.select` to be set already.
    const std::string kind = rows.Text(row, "object_kind");
    auto isKind = [&](std::string_view word) { return platform::equalNoCase(kind, word); };
    candidate.isCondition = isKind("condition");
    ObjectValues& values = candidate.values;
    if (isKind("detail")) {
        values.qualification = Qualification::detail;
    } else if (isKind("measure") || (kind.empty() && !findTotals(values.select).empty())) {
        values.qualification = Qualification::measure;
        // Both ways to become a measure get this aggregate, whichever total the select text
        // contains.
        values.aggregate = Aggregate::sum;
    } else if (!kind.empty() && !candidate.isCondition && !isKind("dimension")) {
        rows.Refuse(row, "an object_kind other than dimension, detail, measure and condition");
    }
}

Candidate readCandidate(const StrategyRows& rows, std::size_t row) {
    Candidate candidate;
    candidate.classes = splitPath(rows.Text(row, "class_name"));
    // The check in StrategyRows doesn't cover this: a class_name of "." isn't empty, but has no
    // parts.
    if (candidate.classes.empty()) rows.Refuse(row, "no class_name");
    candidate.classDescription = rows.Text(row, "class_description");
    candidate.table = rows.Text(row, "table_name");
    ObjectValues& values = candidate.values;
    values.name = firstCharacters(rows.Text(row, "object_name"), longestName);
    values.description = rows.Text(row, "description");
    values.select = rows.Text(row, "select_text");
    values.where = rows.Text(row, "where_text");
    const std::string type = rows.Text(row, "object_type");
    values.type = type.empty() ? ColumnType::other : columnTypeNamed(type);
    // Stands between two steps that depend on it: it looks for totals in the select text set
    // above, and sets `isCondition` for the check below.
    readKind(rows, row, candidate);
    // Which of the two texts is needed depends on the row, so it can't be among the needed columns
    // of Candidates.
    rows.NeededText(row, candidate.isCondition ? "where_text" : "select_text");
    return candidate;
}

}  // namespace

const Strategy& StrategyRunner::Find(StrategyKind kind, const std::string& name) const {
    // The kind must match too: a strategy for joins isn't found when one for tables is wanted,
    // even under the right name.
    auto found = std::ranges::find_if(
        strategies, [&](const Strategy& strategy) { return strategy.kind == kind && strategy.name == name; });
    if (found == strategies.end())
        throw DatabaseError("The universe uses the strategy " + name +
                            ", which isn't here. Choose another one in the universe's parameters, or put " +
                            name + ".sql into the folder of the strategies.");
    return *found;
}

std::vector<StrategyTable> StrategyRunner::Tables(const std::string& strategy, Connection& connection) const {
    StrategyRows rows(Find(StrategyKind::tables, strategy), connection, {"table_name", "column_name"});
    std::vector<StrategyTable> tables;
    // The place of each table in `tables`, so that the rows of one table needn't follow each
    // other.
    std::map<CatalogueTable, std::size_t> indexes;
    for (std::size_t row = 0; row < rows.Count(); ++row) {
        auto [label, name] = splitLabel(rows.Text(row, "table_name"));
        CatalogueTable table{rows.Text(row, "qualifier"), rows.Text(row, "owner"), name};
        // tables.size() is the index that a new table is about to get. The map copies the key, so
        // `table` can be moved into the list afterwards.
        auto [known, isNew] = indexes.emplace(table, tables.size());
        // The label comes from the first row of a table; those in its later rows are ignored.
        if (isNew) tables.push_back({.table = std::move(table), .label = label});
        tables[known->second].columns.push_back({rows.Text(row, "column_name"),
                                                 columnTypeNamed(rows.Text(row, "column_type")),
                                                 keyNamed(rows.Text(row, "column_key"))});
    }
    return tables;
}

std::vector<std::string> StrategyRunner::Joins(const std::string& strategy, Connection& connection) const {
    StrategyRows rows(Find(StrategyKind::joins, strategy), connection, {"join_text"});
    std::vector<std::string> joins;
    // The texts aren't parsed here; they are only known not to be empty.
    for (std::size_t row = 0; row < rows.Count(); ++row) joins.push_back(rows.Text(row, "join_text"));
    return joins;
}

std::vector<Candidate> StrategyRunner::Candidates(const std::string& strategy, Connection& connection) const {
    // These columns must be filled in each row, also for conditions. The select and where texts
    // are checked by readCandidate.
    StrategyRows rows(Find(StrategyKind::objects, strategy), connection,
                      {"class_name", "object_name", "table_name"});
    std::vector<Candidate> candidates;
    for (std::size_t row = 0; row < rows.Count(); ++row) candidates.push_back(readCandidate(rows, row));
    return candidates;
}

}  // namespace reporting
