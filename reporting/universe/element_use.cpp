/*
 * Collects references to the elements that others in the universe depend on, first from the ids
 * that the elements hold and then from the tables and items that SQL texts mention.
 */
#include "reporting/universe/element_use.h"

#include <vector>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

Selection usedElements(const Universe& universe) {
    Selection used;
    auto use = [&](ElementKind kind, const std::vector<ElementId>& ids) {
        for (ElementId id : ids) used.insert({kind, id});
    };
    // A class counts by what it holds itself. Standing in a class doesn't make an object or a
    // condition used.
    for (const Class* holder : universe.Classes()) {
        const ClassValues& held = **holder;
        if (!held.objects.empty() || !held.conditions.empty() || !held.subclasses.empty())
            use(ElementKind::classKind, {holder->Id()});
    }
    for (const Object* object : universe.Objects()) {
        // An id of 0 is added like any other: detailOf 3 and derivedFrom 0 add the objects 3 and
        // 0. Callers have to expect references that name no element.
        use(ElementKind::object, {(*object)->detailOf, (*object)->derivedFrom});
        use(ElementKind::table, (*object)->tables);
    }
    for (const PredefinedCondition* condition : universe.Conditions())
        use(ElementKind::table, (*condition)->tables);
    for (const Hierarchy* hierarchy : universe.Hierarchies()) use(ElementKind::object, (*hierarchy)->objects);
    for (const Table* table : universe.Tables()) use(ElementKind::table, {(*table)->aliasOf});
    for (const Context* context : universe.Contexts()) use(ElementKind::join, (*context)->joins);
    visitItemTexts(universe, [&](ElementReference, const std::string& sql) {
        use(ElementKind::table, tablesIn(universe, sql));
        for (const ItemReference& reference : findReferences(universe, sql)) used.insert(reference.item);
    });
    return used;
}

}  // namespace reporting
