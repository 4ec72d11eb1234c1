/*
 * Refuses a new SQL text for columns that are missing, but only for those that the former text
 * didn't lack too. An old fault thus doesn't stop an unrelated change.
 */
#include "designeragent/items/new_sql.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "reporting/universe/sql_tables.h"
#include "reporting/universe/universe_error.h"

using namespace reporting;

void checkNewSql(const UniverseDocument& document, const std::string& former, const std::string& sql,
                 const FormulaText::Check& check) {
    const std::vector<std::string> known = missingColumns(document.Universe(), former);
    std::vector<std::string> missing = missingColumns(document.Universe(), sql);
    std::erase_if(missing, [&](const std::string& column) { return std::ranges::count(known, column) > 0; });
    if (missing.empty()) return;
    // No value means that there was no answer, and the error advises a refresh. An empty text
    // accepts the SQL, and other text ends the error.
    const std::optional<std::string> fault = document.findFault ? document.findFault(check) : std::nullopt;
    if (fault && fault->empty()) return;
    throw UniverseError(
        "There is no column " + missing.front() + ". " +
        fault.value_or("If the database has it now, choose Structure > Refresh Structure first."));
}
