#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// Rules for names, and functions that rename elements in all SQL texts as well.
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

// Returns the name without surrounding blanks. Throws a UniverseError when it is empty, too long or taken.
// Names of classes are unique in the universe, those of objects and conditions in their class, and those of
// tables by the rule of the database. Id 0 stands for a new context, hierarchy, class or alias.
std::string checkName(const Universe& universe, ElementReference element, std::string_view name);

// Renames an element, also in all texts that name it.
void renameElement(Universe& universe, ElementReference element, std::string_view name);

// Renames several tables at once, so that two tables can swap their names. Returns the joins, objects and
// conditions whose texts may still have a former name: see RenamedSql.
Selection renameTables(Universe& universe, const std::map<ElementId, std::string>& names);
// Updates the universe's own texts for tables that get new names afterwards. Tables other than aliases have
// these names in the database too.
Selection followTableNames(Universe& universe, const std::map<ElementId, std::string>& names);

// Runs a change that renames or moves classes, objects and conditions, and updates the references to them by
// @Select and @Where.
void keepReferences(Universe& universe, const std::function<void()>& change);

}  // namespace reporting
