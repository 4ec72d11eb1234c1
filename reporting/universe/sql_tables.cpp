/*
 * Relates names in SQL texts to the tables of a universe: looks them up, reports what is missing,
 * renames tables and adapts quotes. The texts are cut into tokens, and a name such as orders.id is
 * taken for a column behind its table. Where subqueries matter, Subqueries tells what their FROM
 * clauses call by a name, which goes before the universe's own tables. Changes touch nothing but
 * the names, so comments, blanks and all else stay as typed.
 */
#include "reporting/universe/sql_tables.h"

#include <algorithm>
#include <array>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/subqueries.h"

namespace reporting {

const Table* findTableIn(const Universe& universe, const SqlToken& name) {
    if (name.kind != SqlToken::Kind::name || name.parts.size() < 2) return nullptr;
    // The last part is the column: public.orders.order_id asks for public.orders, then for orders
    // alone. With orders.order_id, the second try accepts orders of any owner.
    std::vector<std::string> parts(name.parts.begin(), name.parts.end() - 1);
    const Table* table = universe.FindTable(joinTableName(parts));
    if (table) return table;
    return parts.size() == 1 ? universe.FindTableOfAnyOwner(parts[0])
                             : universe.FindTable(joinTableName({parts.back()}));
}

const Table* findSameTable(const Universe& universe, std::string_view name) {
    const SqlNames& names = universe.Definition().sqlNames;
    const bool doLettersTell = names.unquoted != LetterCase::kept || names.areTablesCaseSensitive;
    return doLettersTell ? universe.Tables().FindByName(name) : universe.FindTable(name);
}

// Columns that tables have without listing them.
static bool isHiddenColumn(std::string_view name) {
    // The * makes orders.* pass as a column, so missingColumns doesn't report it.
    constexpr auto hidden = std::to_array<std::string_view>({"*", "rowid", "_rowid_", "_rowid", "oid", "ctid",
                                                             "tableoid", "xmin", "xmax", "cmin", "cmax",
                                                             "row_start", "row_end", "rank", "ora_rowscn"});
    return std::ranges::any_of(hidden,
                               [&](std::string_view known) { return platform::equalNoCase(known, name); });
}

// The universe's table of the column at a token. Null: there is none.
static const Table* findTableOfColumn(const Universe& universe, const Subqueries& queries,
                                      std::size_t token) {
    const SqlToken& column = queries.Tokens()[token];
    const Table* table = queries.IsTable(token) ? nullptr : findTableIn(universe, column);
    if (!table) return nullptr;
    // A subquery may use the name for something of its own, which then hides the universe's table.
    const auto* source = queries.SourceOf({column.parts.begin(), column.parts.end() - 1}, token);
    if (!source) return table;
    if (!source->table) return nullptr;  // the alias of something else
    const Table* asked = universe.FindTable(joinTableName(queries.Tokens()[*source->table].parts));
    return asked && !(*asked)->IsAlias() ? asked : nullptr;  // of the database, which knows no aliases
}

std::vector<std::string> missingColumns(const Universe& universe, std::string_view sql) {
    std::vector<std::string> missing;
    const Subqueries queries(sql);
    for (std::size_t i = 0; i < queries.Tokens().size(); i++) {
        const Table* table = findTableOfColumn(universe, queries, i);
        // A table without listed columns can't show that one is missing, so it is skipped. A
        // missing column that is used twice is listed twice.
        if (!table || universe.ColumnsOf(*table).empty()) continue;
        const std::string& column = queries.Tokens()[i].parts.back();
        if (!isHiddenColumn(column) && !universe.FindColumn(*table, column))
            missing.push_back((*table)->name + '.' + column);
    }
    return missing;
}

std::string missingTable(const Universe& universe, std::string_view sql) {
    const Subqueries queries(sql);
    for (std::size_t i = 0; i < queries.Tokens().size(); i++) {
        const SqlToken& token = queries.Tokens()[i];
        if (token.kind != SqlToken::Kind::name || token.parts.size() < 2 || queries.IsTable(i)) continue;
        const std::vector<std::string> table(token.parts.begin(), token.parts.end() - 1);
        if (!findTableIn(universe, token) && !queries.SourceOf(table, i)) return joinTableName(table);
    }
    return "";
}

std::vector<ElementId> tablesIn(const Universe& universe, std::string_view sql) {
    std::vector<ElementId> tables;
    // Only names with a column count: orders.id gives orders, while a mere FROM orders has one
    // part and gives nothing.
    for (const SqlToken& token : tokenizeSql(sql)) {
        const Table* table = findTableIn(universe, token);
        if (table && std::ranges::find(tables, table->Id()) == tables.end()) tables.push_back(table->Id());
    }
    return tables;
}

namespace {

// Needs a universe that still has the former names, since the text is searched by them. It keeps
// references to the new names and the text, so both must outlive it. Rename gives its result away
// and so can run only once.
class TableRenaming {
public:
    using Names = std::map<ElementId, std::string>;

    // In subqueries, only `tablesOfDatabase` get their new names.
    TableRenaming(const Universe& namedUniverse, std::string_view renamedSql, const Names& newNames,
                  std::set<ElementId> tablesOfDatabase)
        : universe(namedUniverse),
          sql(renamedSql),
          names(newNames),
          inDatabase(std::move(tablesOfDatabase)),
          queries(sql) {}

    RenamedSql Rename() {
        std::size_t copied = 0;
        for (std::size_t i = 0; i < queries.Tokens().size(); i++) {
            const SqlToken& token = queries.Tokens()[i];
            const bool isWhole = queries.IsTable(i);
            const Table* table = isWhole ? TableBehindFrom(i) : TableOfColumn(i);
            if (!table) continue;
            // Text between the replaced names is copied unchanged. With sales for orders,
            // orders.id+1 first gives sales, then copying goes on at 6 with .id+1. A name behind
            // FROM is replaced as a whole.
            renamed.text += sql.substr(copied, token.start - copied);
            renamed.text += NewNameOf(*table);
            copied = token.start + (isWhole ? token.length : lengthOfTable(token.In(sql)));
        }
        renamed.text += sql.substr(copied);
        return std::move(renamed);
    }

private:
    // If the new name is that of another table, it is written like that table, which may be an alias.
    std::string NewNameOf(const Table& table) const {
        const std::string& name = names.at(table.Id());
        const Table* bearer = universe.FindTable(name);
        // A bearer that is renamed itself gives the name up, as when two tables swap names, so it
        // doesn't decide about the quotes.
        if (!bearer || names.contains(bearer->Id())) bearer = &table;
        return nameInSql(universe, {.name = name, .aliasOf = (*bearer)->aliasOf});
    }

    const Table* TableBehindFrom(std::size_t token) {
        SqlToken column = queries.Tokens()[token];
        const Table* exact = universe.FindTable(joinTableName(column.parts));
        if (exact) return inDatabase.contains(exact->Id()) ? exact : nullptr;
        // findTableIn expects a column, so * stands in for one. A table found only by another
        // owner, such as sales.orders for orders, may be a different one: it keeps its name, and
        // mayNameFormer reports it.
        column.parts.emplace_back("*");
        const Table* similar = findTableIn(universe, column);
        if (similar && inDatabase.contains(similar->Id())) renamed.mayNameFormer = true;
        return nullptr;
    }

    const Table* TableOfColumn(std::size_t token) {
        const SqlToken& column = queries.Tokens()[token];
        if (column.kind != SqlToken::Kind::name || column.parts.size() < 2) return nullptr;
        const std::vector<std::string> written(column.parts.begin(), column.parts.end() - 1);
        // Columns of a query's own table follow what happens to that table behind FROM, so both
        // keep the same name.
        if (const Subqueries::Source* source = queries.SourceOf(written, token))
            return source->table ? TableBehindFrom(*source->table) : nullptr;
        const Table* table = findTableIn(universe, column);
        auto newName = table ? names.find(table->Id()) : names.end();
        if (newName == names.end()) return nullptr;
        // Within a query that already calls something by the new name, the column would change its
        // meaning, so it stays.
        if (!queries.SourceOf(splitTableName(newName->second), token)) return table;
        renamed.mayNameFormer = true;
        return nullptr;
    }

    const Universe& universe;
    std::string_view sql;
    const Names& names;
    std::set<ElementId> inDatabase;
    Subqueries queries;
    RenamedSql renamed;
};

}  // namespace

std::string replaceTables(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames) {
    // Without tables of the database, nothing behind FROM is renamed, nor are the columns that
    // belong to it.
    return TableRenaming(universe, sql, newNames, {}).Rename().text;
}

RenamedSql renameTablesIn(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames) {
    std::set<ElementId> inDatabase;
    // Aliases are left out of this set but not of newNames, so columns outside subqueries still
    // get their new names.
    for (const auto& [id, name] : newNames) {
        const Table* table = universe.Tables().Find(id);
        if (table && !(*table)->IsAlias()) inDatabase.insert(id);
    }
    return TableRenaming(universe, sql, newNames, std::move(inDatabase)).Rename();
}

std::string nameInSql(const Universe& universe, const TableValues& table) {
    SqlNames names = universe.Definition().sqlNames;
    // With lower as the letter case, a table Orders is quoted, but an alias Orders isn't.
    if (table.IsAlias()) names.unquoted = LetterCase::kept;
    return quoteTableName(table.name, names);
}

std::string nameInSql(const Universe& universe, const TableValues& table, std::string_view column) {
    return nameInSql(universe, table) + '.' + quoteIdentifier(column, universe.Definition().sqlNames);
}

// Replaces the quotes of names with a table. A single word in double quotes may be a text.
static std::string withOtherQuotes(std::string sql, char former, char quote) {
    // One character replaces one, so the positions of later tokens stay right while sql changes.
    for (const SqlToken& token : tokenizeSql(sql)) {
        if (token.kind != SqlToken::Kind::name || token.parts.size() < 2) continue;
        const auto start = sql.begin() + static_cast<std::ptrdiff_t>(token.start);
        std::replace(start, start + static_cast<std::ptrdiff_t>(token.length), former, quote);
    }
    return sql;
}

void useNamesOf(Universe& universe, const SqlNames& database) {
    const SqlNames& present = universe.Definition().sqlNames;
    if (present == database) return;
    // Both sides use the same quote, so they differ only if the letter case decides: Orders is
    // bare with kept and quoted with lower.
    auto changes = [&](const std::string& name) {
        return quoteIdentifier(name, {"\"", present.unquoted}) !=
               quoteIdentifier(name, {"\"", database.unquoted});
    };
    bool hasChanges = std::ranges::any_of(universe.Tables(), [&](const Table* table) {
        return !(*table)->IsAlias() && (std::ranges::any_of(splitTableName((*table)->name), changes) ||
                                        std::ranges::any_of((*table)->columns, changes, &TableColumn::name));
    });
    // quoteIdentifier falls back to a double quote for marks that it doesn't know, so an invalid
    // one doesn't get into the texts.
    const char former = quoteIdentifier("", present).front(), quote = quoteIdentifier("", database).front();
    if (former != quote)
        rewriteTexts(universe, [&](ElementReference, const std::string& sql) {
            return withOtherQuotes(sql, former, quote);
        });
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        definition.sqlNames.quote = database.quote;
        definition.sqlNames.areTablesCaseSensitive = database.areTablesCaseSensitive;
        if (!hasChanges) definition.sqlNames.unquoted = database.unquoted;
    });
}

}  // namespace reporting
