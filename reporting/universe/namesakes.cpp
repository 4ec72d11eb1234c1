/*
 * Rewrites a query in which a table with an owner stands beside a table of the same plain name. It
 * first collects such tables from the universe, keeps those whose plain name the query has too,
 * and picks an alias for each. Then it goes through the pieces of the query once, adding the alias
 * behind the table and putting it in place of the table before columns.
 */
#include "reporting/universe/namesakes.h"

#include <algorithm>
#include <map>
#include <set>

#include "reporting/universe/inner_queries.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

using Names = std::map<ElementId, std::string>;

// Those with an owner whose own name another table has without one, by their ids.
Names tablesWithNamesake(const Universe& universe) {
    Names names;
    for (const Table* table : universe.Tables()) {
        const std::vector<std::string> parts = splitTableName((*table)->name);
        if (parts.size() > 1 && !(*table)->IsAlias() && universe.FindTable(joinTableName({parts.back()})))
            names[table->Id()] = joinTableName({parts.back()});
    }
    return names;
}

// The name of the table that stands there, or whose column does.
std::vector<std::string> tableAt(const InnerQueries& queries, std::size_t piece) {
    // A table gives its own parts. For a column the last part is dropped, and the rest is looked
    // up among the sources that it can see.
    std::vector<std::string> parts = queries.Pieces()[piece].parts;
    if (parts.empty() || queries.IsTable(piece)) return parts;
    parts.pop_back();
    const InnerQueries::Source* source = parts.empty() ? nullptr : queries.SourceOf(parts, piece);
    // In (SELECT max(sample.cost) FROM archive.sample), the column lacks the owner.
    return source && source->table ? queries.Pieces()[*source->table].parts : parts;
}

}  // namespace

std::string withNamesakesApart(const Universe& universe, std::string sql) {
    Names aliases = tablesWithNamesake(universe);
    if (aliases.empty()) return sql;
    const InnerQueries queries(sql);
    // Without the plain name in the query nothing is ambiguous, and the table needs no alias.
    std::erase_if(aliases, [&](const auto& entry) {
        return std::ranges::none_of(queries.Pieces(), [&](const SqlPiece& piece) {
            return piece.parts.size() == 1 && universe.IsSameName(joinTableName(piece.parts), entry.second);
        });
    });
    // The aliases exist only in this query, so the universe can't tell that they are in use. With
    // archive.sample and backup.sample, the second must not get sample2 again.
    std::set<std::string> taken;
    auto isTaken = [&](const std::string& name) { return taken.contains(name); };
    for (auto& [id, name] : aliases) {
        const std::string alias = freeAliasName(universe, id, isTaken);
        taken.insert(alias);
        // From here on the map holds the alias as SQL writes it, no longer the plain name.
        name = nameInSql(universe, {.name = alias, .aliasOf = id});
    }
    std::string apart;
    std::size_t copied = 0;
    for (std::size_t i = 0; i < queries.Pieces().size(); ++i) {
        const SqlPiece& piece = queries.Pieces()[i];
        const std::vector<std::string> parts = tableAt(queries, i);
        const bool isTable = queries.IsTable(i);
        // Names without an owner stay as they are, and a table that has an alias in the query gets
        // no second one.
        if (parts.size() < 2 || (isTable && !queries.IsUnnamedTable(i))) continue;
        const Table* table = universe.FindTable(joinTableName(parts));
        auto alias = table ? aliases.find(table->Id()) : aliases.end();
        if (alias == aliases.end()) continue;
        const std::size_t end = piece.start + piece.length;
        // Everything up to `copied` is already in the result, so the pieces must come in the order
        // of the text. Thus archive.sample becomes archive.sample sample2, and archive.sample.cost
        // becomes sample2.cost.
        apart += sql.substr(copied, (isTable ? end : piece.start) - copied);
        apart += (isTable ? " " : "") + alias->second;
        copied = isTable ? end : piece.start + lengthOfTable(piece.In(sql));
    }
    return apart + sql.substr(copied);
}

}  // namespace reporting
