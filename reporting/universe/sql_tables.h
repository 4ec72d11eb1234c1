#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/sql_text.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The table in a column name such as public.orders.order_id. The owner may be missing there or in the
// universe. Null: the name has no table, or the universe doesn't have it.
const Table* findTableIn(const Universe& universe, const SqlToken& name);

// The table with a name from the database's catalogue. Letter case counts if the database can have both
// "Customer" and customer.
const Table* findSameTable(const Universe& universe, std::string_view name);

// The columns in a text that their tables don't have: "vessel.flag".
std::vector<std::string> missingColumns(const Universe& universe, std::string_view sql);

// The first table of a column that neither the universe nor a subquery has: "vessel". Empty: there is none.
std::string missingTable(const Universe& universe, std::string_view sql);

// The tables that an SQL text names, each once, in the order in which they come.
std::vector<ElementId> tablesIn(const Universe& universe, std::string_view sql);

// Replaces the names of tables in a text. All else stays as typed, also tables of the database in subqueries.
std::string replaceTables(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames);

// The same for tables that were renamed in the database too, so that subqueries follow. Aliases exist in the
// universe alone.
struct RenamedSql {
    std::string text;
    bool mayNameFormer =
        false;  // a query has another owner before the name, or calls something else by the new one
};
RenamedSql renameTablesIn(const Universe& universe, std::string_view sql,
                          const std::map<ElementId, std::string>& newNames);

// A table or one of its columns as SQL needs it, with quotes. The letter case of an alias needs none.
std::string nameInSql(const Universe& universe, const TableValues& table);
std::string nameInSql(const Universe& universe, const TableValues& table, std::string_view column);

// Adapts the universe and its texts to the identifiers of another database. The letter case of unquoted names
// stays if tables or columns would need other quotes. Names without a table keep their quotes.
void useNamesOf(Universe& universe, const SqlNames& database);

}  // namespace reporting
