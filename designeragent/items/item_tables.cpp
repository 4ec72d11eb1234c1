/*
 * Finds out which tables an object or condition uses, by joining those named in its SQL with those
 * chosen by hand. The named ones are worked out once in the constructor, so changed SQL needs a
 * new ItemTables, while Choose alters only the chosen ones. The same test of use serves to find
 * the items that belong to the selected tables.
 */
#include "designeragent/items/item_tables.h"

#include <algorithm>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// Includes the tables behind references such as @Select, unless a reference is broken.
static std::vector<ElementId> tablesNamedIn(const Universe& universe, std::string_view texts) try {
    return tablesIn(universe, expandReferences(universe, texts));
} catch (const UniverseError&) {
    // With a broken reference nothing can be expanded, so only tables that the text names directly
    // are found.
    return tablesIn(universe, texts);
}

ItemTables::ItemTables(const Universe& ofUniverse, std::string_view texts,
                       const std::vector<ElementId>& chosenTables)
    : universe(ofUniverse), chosen(chosenTables.begin(), chosenTables.end()) {
    std::vector<ElementId> tables = tablesNamedIn(universe, texts);
    named.insert(tables.begin(), tables.end());
}

std::vector<ElementId> ItemTables::Listed() const {
    std::vector<ElementId> listed;
    for (const Table* table : universe.Tables()) {
        if (!listsOnlyUsed || IsUsed(table->Id())) listed.push_back(table->Id());
    }
    std::ranges::sort(listed, {}, [&](ElementId id) { return (*universe.Tables().Find(id))->name; });
    return listed;
}

void ItemTables::Choose(ElementId table, bool isChosen) {
    if (isChosen) {
        chosen.insert(table);
    } else {
        // A table that the SQL names stays in use even when it is no longer chosen.
        chosen.erase(table);
    }
}

std::vector<ElementId> ItemTables::Chosen() const {
    std::vector<ElementId> tables;
    // Going through the universe's tables gives their order and drops chosen ids that no longer
    // exist there.
    for (const Table* table : universe.Tables()) {
        if (chosen.contains(table->Id())) tables.push_back(table->Id());
    }
    return tables;
}

Selection itemsOfSelectedTables(const Universe& universe, ElementKind kind) {
    Selection found;
    auto addIfUsing = [&](ElementId item, const std::string& texts, const std::vector<ElementId>& chosen) {
        ItemTables tables(universe, texts, chosen);
        // One selected table in use is enough, and selected elements of other kinds don't count.
        bool isUsing = std::ranges::any_of(universe.Selected(), [&](ElementReference element) {
            return element.kind == ElementKind::table && tables.IsUsed(element.id);
        });
        if (isUsing) found.insert({kind, item});
    };
    if (kind == ElementKind::object) {
        // The blank keeps the last word of one text and the first of the other from running
        // together.
        for (const Object* object : universe.Objects())
            addIfUsing(object->Id(), (*object)->select + ' ' + (*object)->where, (*object)->tables);
    } else {
        for (const PredefinedCondition* condition : universe.Conditions())
            addIfUsing(condition->Id(), (*condition)->where, (*condition)->tables);
    }
    return found;
}
