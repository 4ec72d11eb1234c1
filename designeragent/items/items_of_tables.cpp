/*
 * Finds the objects or the conditions that use a selected table. One pass over the items of the
 * wanted kind hands the SQL and the listed tables of an item to ItemTables, which then answers for
 * the selected tables.
 */
#include "designeragent/items/items_of_tables.h"

#include <algorithm>

#include "designeragent/items/item_tables.h"

using namespace reporting;

Selection itemsOfSelectedTables(const Universe& universe, ElementKind kind) {
    Selection found;
    auto addIfUsing = [&](ElementId item, const std::string& texts, const std::vector<ElementId>& chosen) {
        ItemTables tables(universe, texts, chosen);
        // Selected elements of other kinds don't count, so a selection without tables gives an
        // empty result.
        bool isUsing = std::ranges::any_of(universe.Selected(), [&](ElementReference element) {
            return element.kind == ElementKind::table && tables.IsUsed(element.id);
        });
        if (isUsing) found.insert({kind, item});
    };
    if (kind == ElementKind::object) {
        for (const Object* object : universe.Objects())
            addIfUsing(object->Id(), (*object)->select + ' ' + (*object)->where, (*object)->tables);
    } else {
        for (const PredefinedCondition* condition : universe.Conditions())
            addIfUsing(condition->Id(), (*condition)->where, (*condition)->tables);
    }
    return found;
}
