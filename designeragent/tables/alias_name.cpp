#include "designeragent/tables/alias_name.h"

#include "outside/mavik/universe/names.h"
#include "platform/unicode_case.h"

static std::string freeAliasName(const mavik::Universe& universe, const std::string& typed) {
    std::string name = mavik::withoutOuterBlanks(typed);
    if (name.empty()) throw mavik::UniverseError("An alias needs a name.");
    if (mavik::countCharacters(name) > mavik::longestName)
        throw mavik::UniverseError("The name of an alias has at most " + std::to_string(mavik::longestName) +
                                   " characters.");
    if (universe.FindTable(name)) throw mavik::UniverseError("There is a table " + name + " already.");
    return name;
}

std::string checkAlias(const mavik::Universe& universe, const mavik::DatabaseCapabilities& databaseCan,
                       const std::string& typed) {
    std::string sign = databaseCan.UnfitSignIn(typed);
    if (!sign.empty())
        throw mavik::UniverseError("The database doesn't take \"" + sign + "\" in the name of an alias.");
    std::string name = databaseCan.keepsLowerCase ? typed : platform::toUpperUnicode(typed);
    return freeAliasName(universe, name);
}

void addAliases(mavik::Universe& universe, const std::map<mavik::ElementId, std::string>& aliases) {
    mavik::Selection added;
    for (const auto& [table, alias] : aliases) {
        mavik::TableValues values = **universe.Tables().Find(table);
        if (!values.IsAlias()) values.aliasOf = table;
        values.columns.clear();
        values.name = freeAliasName(universe, alias);
        if (values.place) values.place = {values.place->x + 2, values.place->y + 2};
        added.insert({mavik::ElementKind::table, universe.Tables().Add(std::move(values)).Id()});
    }
    if (!added.empty()) universe.Select(std::move(added));
}
