#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// The rules of names, and changes of them that every text follows.
namespace reporting {

constexpr std::size_t longestName = 35;        // characters of what a user names, aliases included
constexpr std::size_t longestTableName = 100;  // with its owner

std::size_t countCharacters(std::string_view text);  // of UTF-8
std::string_view firstCharacters(std::string_view text, std::size_t count);
std::string withoutOuterBlanks(std::string_view text);

// "Class 1", "Class 2" ...: the first that isn't taken.
std::string freeNumberedName(std::string_view kind, const std::function<bool(const std::string&)>& isTaken);
// The name itself, else "Region 2", "Region 3" ...
std::string freeNameLike(std::string_view name, const std::function<bool(const std::string&)>& isTaken);

// A name as it can be given to an element, without blanks around it. A UniverseError says why it can't: it is
// empty, too long, or another element has it. Classes differ in the whole universe, objects and conditions in
// their class, tables by the rule of the database. Id 0 stands for a new context, hierarchy, class or alias.
std::string checkName(const Universe& universe, ElementReference element, std::string_view name);

// Gives an element another name. References to classes, objects and conditions, and the SQL texts that name a
// table, change with it.
void renameElement(Universe& universe, ElementReference element, std::string_view name);

// Renames many tables at once, so that two of them can also exchange their names. Gives the joins, objects
// and conditions whose texts may still name one of them as before: see RenamedSql.
Selection renameTables(Universe& universe, const std::map<ElementId, std::string>& names);
// Lets the universe's own texts follow tables that are about to get these names. The database calls them so
// too, but for aliases.
Selection followTableNames(Universe& universe, const std::map<ElementId, std::string>& names);

// Runs a change that may give classes, objects and conditions other names or another class, and keeps the
// texts of others that refer to them by @Select and @Where true. A text that the change itself writes stays.
void keepReferences(Universe& universe, const std::function<void()>& change);

}  // namespace reporting
