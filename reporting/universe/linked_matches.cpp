/*
 * Compares the elements that a universe took from a linked one with what the linked one has now.
 * Both sides are put into the same terms first: names in lower case, and SQL texts with items
 * expanded and tables under their names there. The constructor builds all the maps, and the
 * queries only read them. They can be asked only about elements of the selection given to it, as
 * others throw.
 */
#include "reporting/universe/linked_matches.h"

#include <type_traits>

#include "platform/unicode_case.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

// Tells what a universe says of its elements, with the names that others know for some of them.
class Teller {
public:
    Teller(const Universe& tellingUniverse, const std::vector<NameThere>& otherNames)
        : universe(tellingUniverse) {
        for (const NameThere& other : otherNames) {
            names[{other.kind, other.id}] = other.name;
            // Kept a second time by id alone, as replaceTables takes them in that form.
            if (other.kind == ElementKind::table) tableNames[other.id] = other.name;
        }
    }

    // What users know an element by.
    template <class Values>
    std::string NameOf(ElementKind kind, const Element<Values>& element) const {
        if constexpr (std::is_same_v<Values, JoinValues>) {
            // The join's text uses the table names of this universe, so they are replaced by those
            // there before the key is made.
            return joinKey(universe, replaceTables(universe, element->text, tableNames));
        } else if constexpr (requires { element->classId; }) {
            const Class& owner = *universe.Classes().Find(element->classId);
            // An item counts with its class, and the class under its name there: Title in Film
            // gives film\title.
            return NameOf(ElementKind::classKind, owner) + '\\' + platform::toLowerUnicode(element->name);
        } else if constexpr (requires { element->name; }) {
            auto other = names.find({kind, element.Id()});
            return platform::toLowerUnicode(other == names.end() ? element->name : other->second);
        } else {
            // Elements without a name all give the same empty text.
            return "";
        }
    }

    // What an element says, whatever its name. Empty: nothing that others wouldn't say too.
    std::string ContentOf(const TableValues& table) const {
        std::string columns;
        // Each name ends with a line break, so that the columns ab and c differ from a and bc.
        for (const TableColumn& column : table.columns) columns += column.name + '\n';
        return columns;
    }
    std::string ContentOf(const ObjectValues& object) const {
        // Without a select there is nothing to compare, even if there is a condition.
        return object.select.empty() ? "" : Expanded(object.select) + '\n' + Expanded(object.where);
    }
    std::string ContentOf(const ConditionValues& condition) const { return Expanded(condition.where); }
    // Taken for the kinds without an overload of their own, such as classes, which can be
    // recognized by name only.
    std::string ContentOf(const auto&) const { return ""; }

private:
    std::string Expanded(const std::string& sql) const {
        // Expands first, since the SQL of the items put in names tables too, which have to be
        // replaced as well.
        return replaceTables(universe, expandIfWhole(universe, sql), tableNames);
    }

    const Universe& universe;
    std::map<ElementReference, std::string> names;
    std::map<ElementId, std::string> tableNames;
};

}  // namespace

LinkedMatches::LinkedMatches(const Universe& universe, const Selection& elements, const Universe& linked) {
    // Only this universe may have other names for the elements. The linked one speaks for itself.
    Teller here(universe, universe.Definition().namesThere), there(linked, {});
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            if (!elements.contains({kind, element->Id()})) continue;
            Known known{here.NameOf(kind, *element), here.ContentOf(**element)};
            namesBefore.emplace(kind, known.name);
            before[{kind, element->Id()}] = std::move(known);
        }
    });
    linked.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            Known known{there.NameOf(kind, *element), there.ContentOf(**element)};
            // If a name occurs twice, the first element keeps it.
            idsThere.emplace(Name(kind, known.name), element->Id());
            auto [sql, isNew] = idsBySql.emplace(Name(kind, known.content), element->Id());
            // A second element with the same text makes it ambiguous, and 0 reads as not found.
            // Empty texts end up here too, but FindBySql doesn't ask for them.
            if (!isNew) sql->second = 0;
            now[{kind, element->Id()}] = std::move(known);
        }
    });
}

bool LinkedMatches::IsSame(ElementReference element, ElementId idThere, Numbering numbering) const {
    const Known& known = before.at(element);
    // The id has to exist in the linked universe, otherwise this throws.
    const Known& present = now.at({element.kind, idThere});
    if (known.name == present.name) return true;
    if (numbering == Numbering::other) return false;
    ElementId twin = FindByName(element);
    bool isKnownByName = element.kind == ElementKind::table && twin != 0;  // tables may have the same columns
    // The same SQL under another name is a renamed item. For a table this counts only if no table
    // there has the old name.
    if (!isKnownByName && !known.content.empty() && known.content == present.content) return true;
    if (numbering == Numbering::same)  // unless it was made anew within the second that its origin tells
        return twin == 0 || known.content.empty() || now.at({element.kind, twin}).content != known.content;
    // With unlikely numbering, only kinds that have no content to disagree with may pass as
    // renamed.
    bool mayBeRenamed = numbering == Numbering::likely || element.kind == ElementKind::classKind ||
                        element.kind == ElementKind::context || element.kind == ElementKind::hierarchy;
    // A renaming leaves the old name unused there and brings one that wasn't known here. If the
    // new name was known, the numbers have rather moved.
    return mayBeRenamed && twin == 0 && !namesBefore.contains({element.kind, present.name});
}

ElementId LinkedMatches::FindByName(ElementReference element) const {
    auto found = idsThere.find({element.kind, before.at(element).name});
    return found == idsThere.end() ? 0 : found->second;
}

ElementId LinkedMatches::FindBySql(ElementReference element) const {
    const std::string& content = before.at(element).content;
    // Different tables may well have the same columns, so they aren't found this way.
    if (element.kind == ElementKind::table || content.empty()) return 0;
    auto found = idsBySql.find({element.kind, content});
    return found == idsBySql.end() ? 0 : found->second;
}

}  // namespace reporting
