/*
 * Proposes, checks and adds the names of aliases. A proposal is derived from the name of the
 * table, a typed name is brought into the letter case of the database, and both can then go to
 * addAliases. An alias has no id yet when its name is checked, so checkName gets 0.
 */
#include "designeragent/tables/alias_name.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/universe/loop_alias.h"
#include "reporting/universe/names.h"
#include "reporting/universe/paste.h"
#include "reporting/universe/sql_text.h"

std::string proposeValidAlias(const reporting::Universe& universe,
                              const reporting::DatabaseCapabilities& databaseCan,
                              const std::string& tableName) {
    // The parts "sales" and "orders" give "sales_orders".
    std::string name;
    for (const std::string& part : reporting::splitTableName(tableName))
        name += (name.empty() ? "" : "_") + part;
    // Asks again after each replacement until nothing is refused, which requires that the database
    // takes underscores.
    for (std::string invalid = databaseCan.InvalidCharacterIn(name); !invalid.empty();
         invalid = databaseCan.InvalidCharacterIn(name))
        std::ranges::replace(name, invalid[0], '_');
    return reporting::proposeAlias(universe, name);
}

std::string checkAlias(const reporting::Universe& universe,
                       const reporting::DatabaseCapabilities& databaseCan, const std::string& typed) {
    std::string invalid = databaseCan.InvalidCharacterIn(typed);
    if (!invalid.empty())
        throw reporting::UniverseError("The database doesn't take \"" + invalid +
                                       "\" in the name of an alias.");
    // The case changes before the check, so that checkName sees the name as it will be used.
    std::string name =
        databaseCan.names.unquoted == reporting::LetterCase::upper ? platform::toUpperUnicode(typed) : typed;
    return reporting::checkName(universe, {reporting::ElementKind::table, 0}, name);
}

void addAliases(reporting::Universe& universe, const std::map<reporting::ElementId, std::string>& aliases) {
    reporting::Selection added;
    for (const auto& [table, alias] : aliases) {
        // Checked within the loop, so that the universe already has the aliases of earlier passes.
        const std::string name = reporting::checkName(universe, {reporting::ElementKind::table, 0}, alias);
        added.insert({reporting::ElementKind::table, reporting::addAlias(universe, table, name)});
    }
    if (!added.empty()) universe.Select(std::move(added));
}
