#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/sql_text.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The table that a name like public.orders.order_id begins with. An owner may be missing on either side.
// Null: the name has no table, or the universe doesn't know it.
const Table* findTableIn(const Universe& universe, const SqlPiece& name);

// The table that has a name which the database tells. Names that count in one letter case unless they are
// quoted may differ in their letters alone: "Customer" and customer are two tables then. So are play and Play
// where names of tables are those of files.
const Table* findSameTable(const Universe& universe, std::string_view name);

// Those that a text names, but their tables lack: "vessel.flag".
std::vector<std::string> missingColumns(const Universe& universe, std::string_view sql);

// The first one that a column has before it, but neither the universe nor a query in the text: "vessel".
// Empty: there is none.
std::string missingTable(const Universe& universe, std::string_view sql);

// The tables that an SQL text names, each once, in the order in which they come.
std::vector<ElementId> tablesIn(const Universe& universe, std::string_view sql);

// The text with other names for some tables. All else, columns too, stays as typed. So do queries within it
// where they name tables of the database.
std::string replaceTables(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames);

// The same for tables that have other names in the database too, so that such queries follow. Aliases
// haven't.
struct RenamedSql {
    std::string text;
    bool mayNameFormer =
        false;  // a query has another owner before the name, or calls something else by the new one
};
RenamedSql renameTablesIn(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames);

// A table or one of its columns as SQL names it. Aliases exist in SQL alone, so their letters don't count.
std::string nameInSql(const Universe& universe, const TableValues& table);
std::string nameInSql(const Universe& universe, const TableValues& table, std::string_view column);

// The universe and its texts go over to the names of another database, unless those would change by that.
// Names without a table before them keep their quotes.
void useNamesOf(Universe& universe, const SqlNames& database);

}  // namespace reporting
