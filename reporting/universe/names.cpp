/*
 * Checks new names and carries a rename through the SQL texts that mention the element. checkName
 * takes the present name, the length limit and the lookup from one rule for each kind of element,
 * and renameElement changes nothing until that check has passed. Tables then go through
 * renameTables, which rewrites the texts before it stores the names. Classes, objects and
 * conditions go through keepReferences, which compares the universe before and after the change.
 * Contexts and hierarchies are just modified.
 */
#include "reporting/universe/names.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

std::string numberedName(std::string_view stem, int number) {
    return std::string(stem) + ' ' + std::to_string(number);
}

// In UTF-8, the bytes after the first of a character have the form 10xxxxxx. Of the two bytes C3
// A9 of "é", only C3 counts.
bool beginsCharacter(char byte) {
    return (byte & 0xc0) != 0x80;
}

// What checkName needs to know about one element. The finder refers to lists of the universe, so a
// rule must not outlive it.
struct NameRule {
    std::string present;
    std::size_t longest = longestName;
    const char* taken = "";  // the error when another element has the name
    std::function<ElementId(const std::string&)> find;
};

template <class List>
std::function<ElementId(const std::string&)> finderIn(const List& list, ElementId classId = 0) {
    // Gives 0 where nothing has the name, which checkName takes as free. The list is captured by
    // reference.
    return [&list, classId](const std::string& name) {
        const auto* found = list.FindByName(name, classId);
        return found ? found->Id() : 0;
    };
}

template <class List>
const auto& existing(const List& list, ElementId id) {
    const auto* found = list.Find(id);
    if (!found) throw UniverseError("This element no longer exists.");
    return **found;
}

// Default values for a new element.
template <class Values>
const Values& presentIn(const ElementList<Values>& list, ElementId id) {
    // Static, because the caller gets a reference that must stay valid after the return.
    static const Values none;
    return id == 0 ? none : existing(list, id);
}

NameRule ruleFor(const Universe& universe, ElementReference element) {
    switch (element.kind) {
        case ElementKind::table: {
            const TableValues& table = presentIn(universe.Tables(), element.id);
            auto find = [&universe](const std::string& name) {
                const Table* found = universe.FindTable(name);
                return found ? found->Id() : 0;
            };
            // Id 0 stands for a new alias here, so it gets the shorter limit of aliases. Other
            // tables have room for their owner.
            return {table.name, element.id == 0 || table.IsAlias() ? longestName : longestTableName,
                    "There is already a table with the name ", find};
        }
        case ElementKind::classKind:
            return {presentIn(universe.Classes(), element.id).name, longestName,
                    "There is already a class with the name ", finderIn(universe.Classes())};
        case ElementKind::object: {
            // The class to search in comes from the stored values of the object, so equal names in
            // different classes don't clash.
            const ObjectValues& object = presentIn(universe.Objects(), element.id);
            return {object.name, longestName, "The class already has an object with the name ",
                    finderIn(universe.Objects(), object.classId)};
        }
        case ElementKind::condition: {
            const ConditionValues& condition = presentIn(universe.Conditions(), element.id);
            return {condition.name, longestName, "The class already has a condition with the name ",
                    finderIn(universe.Conditions(), condition.classId)};
        }
        case ElementKind::context:
            return {presentIn(universe.Contexts(), element.id).name, longestName,
                    "There is already a context with the name ", finderIn(universe.Contexts())};
        case ElementKind::hierarchy:
            return {presentIn(universe.Hierarchies(), element.id).name, longestName,
                    "There is already a hierarchy with the name ", finderIn(universe.Hierarchies())};
        default: throw UniverseError("This element has no name.");
    }
}

}  // namespace

std::size_t countCharacters(std::string_view text) {
    return std::size_t(std::ranges::count_if(text, beginsCharacter));
}

std::string_view firstCharacters(std::string_view text, std::size_t count) {
    for (std::size_t i = 0; i < text.size(); i++) {
        // The count falls only at the start of a character, so a cut never splits one. For "aéb"
        // and 2, it stops at the b, byte 3, and gives "aé".
        if (beginsCharacter(text[i]) && count-- == 0) return text.substr(0, i);
    }
    return text;
}

std::string withoutOuterBlanks(std::string_view text) {
    return std::string(platform::trimmed(text));
}

// Ends only when isTaken refuses some number; there is no upper limit.
std::string freeNumberedName(std::string_view kind, const std::function<bool(const std::string&)>& isTaken) {
    for (int number = 1;; number++) {
        std::string name = numberedName(kind, number);
        if (!isTaken(name)) return name;
    }
}

std::string freeNameLike(std::string_view name, const std::function<bool(const std::string&)>& isTaken) {
    std::string free(name);
    for (int number = 2; isTaken(free); number++) {
        // Leaves room for the blank and the digits. A name of 35 characters keeps 33 before " 2"
        // and 32 before " 10". A name that is longer already may keep its length, but doesn't
        // grow.
        std::size_t room = std::max(longestName, countCharacters(name)) - std::to_string(number).size() - 1;
        // Cuts the original name each time, not the last attempt, so that numbers don't pile up as
        // in "Region 2 3".
        free = numberedName(firstCharacters(name, room), number);
    }
    return free;
}

std::string checkName(const Universe& universe, ElementReference element, std::string_view name) {
    NameRule rule = ruleFor(universe, element);
    std::string checked = withoutOuterBlanks(name);
    // Pasted text may have line ends, which lists and menus can't show.
    if (element.kind != ElementKind::table && checked.find_first_of("\n\r\t") != checked.npos)
        checked = platform::onOneLine(checked, checked.size());
    // An unchanged name passes before the other checks, so an element whose name is already too
    // long can still be saved.
    if (element.id != 0 && checked == rule.present) return checked;
    if (checked.empty()) throw UniverseError("A name can't be empty.");
    if (countCharacters(checked) > rule.longest)
        throw UniverseError("A name has at most " + std::to_string(rule.longest) + " characters.");
    ElementId owner = rule.find(checked);
    // The lookup may find the element itself, as when only the case changes and the lookup ignores
    // case. That is no clash.
    if (owner != 0 && owner != element.id) throw UniverseError(rule.taken + checked + '.');
    return checked;
}

void renameElement(Universe& universe, ElementReference element, std::string_view name) {
    std::string checked = checkName(universe, element, name);
    auto rename = [&](auto& values) { values.name = checked; };
    switch (element.kind) {
        case ElementKind::table: renameTables(universe, {{element.id, checked}}); break;
        case ElementKind::context: universe.Contexts().Modify(element.id, rename); break;
        case ElementKind::hierarchy: universe.Hierarchies().Modify(element.id, rename); break;
        case ElementKind::classKind:
            // The new name alters the paths of all items in the class, so references to them must
            // follow.
            keepReferences(universe, [&] { universe.Classes().Modify(element.id, rename); });
            break;
        case ElementKind::object:
            keepReferences(universe, [&] { universe.Objects().Modify(element.id, rename); });
            break;
        case ElementKind::condition:
            keepReferences(universe, [&] { universe.Conditions().Modify(element.id, rename); });
            break;
        // Other kinds don't get here: ruleFor has thrown for them in checkName.
        default: break;
    }
}

namespace {

// Checks that all names will be different.
void checkTableNames(const Universe& universe, const std::map<ElementId, std::string>& names) {
    // The names after the renaming, with the tables that claim them. An entry that keeps its name
    // claims it as well.
    std::map<std::string, ElementId> final;
    for (const auto& [id, name] : names) {
        if (!isOwnElement(id)) throw UniverseError("Tables of a linked universe can be renamed only there.");
        if (withoutOuterBlanks(name).empty()) throw UniverseError("A name can't be empty.");
        const TableValues& table = existing(universe.Tables(), id);
        // As in checkName, a name that stays may exceed the limit.
        if (table.name != name && countCharacters(name) > (table.IsAlias() ? longestName : longestTableName))
            throw UniverseError("The name " + name + " is too long.");
        std::string key = universe.Definition().hasCaseSensitiveNames ? name : platform::toLowerUnicode(name);
        const Table* present = universe.FindTable(name);
        // A name is free if its present owner is renamed in the same call. When a becomes b and b
        // becomes a, each finds the other in the map, and both pass; the emplace below then
        // catches two entries that want the same name.
        bool isTaken = present && present->Id() != id && !names.contains(present->Id());
        if (isTaken || !final.emplace(key, id).second)
            throw UniverseError("Two tables would have the name " + name + ".");
    }
}

}  // namespace

Selection renameTables(Universe& universe, const std::map<ElementId, std::string>& names) {
    // All names are checked before anything changes, so an error leaves the universe as it was.
    checkTableNames(universe, names);
    // Must come before the names are stored: the texts still have the former names, and the
    // universe must still know the tables by them.
    Selection unsure = followTableNames(universe, names);
    for (const auto& [id, name] : names)
        universe.Tables().Modify(id, [&name = name](TableValues& values) { values.name = name; });
    return unsure;
}

Selection followTableNames(Universe& universe, const std::map<ElementId, std::string>& names) {
    Selection unsure;
    auto follow = [&](ElementReference element, const std::string& sql) {
        RenamedSql renamed = renameTablesIn(universe, sql, names);
        // The text is rewritten all the same; the element is only reported to the caller.
        if (renamed.mayNameFormer) unsure.insert(element);
        return std::move(renamed.text);
    };
    rewriteTexts(universe, follow);
    return unsure;
}

void keepReferences(Universe& universe, const std::function<void()>& change) {
    // A copy from before the change. The old paths in the texts can be resolved only there, while
    // the new path of the same item comes from the changed universe. If class Customer becomes
    // Client, a reference to its object Name is found in the copy under Customer and written back
    // under Client. This relies on items keeping their ids during the change.
    Universe former;
    former.Restore(universe.TakeSnapshot());
    // If the change throws, no text is rewritten.
    change();
    rewriteTexts(universe, [&](ElementReference, const std::string& sql) {
        return withPaths(former, sql, [&](ElementReference item) { return pathOfItem(universe, item); });
    });
}

}  // namespace reporting
