/*
 * Computes the rows of three lists and the selection that follows from a choice in one of them.
 * Nothing is cached: rows are made from the universe and its current selection on each call. The
 * links decide whether a list is narrowed by what is selected in another.
 */
#include "designeragent/structure/structure_lists.h"

#include <algorithm>
#include <set>

#include "designeragent/loops/context_edit.h"
#include "platform/unicode_case.h"

using namespace reporting;

void StructureLists::Switch(ListLink link, bool isOn) {
    // Joins following tables excludes both other links, but joins following contexts and tables
    // following joins can be on together. Switching off touches only the link itself.
    if (isOn && link == ListLink::joinsOfTables) {
        links = {};
    } else if (isOn) {
        links[std::size_t(ListLink::joinsOfTables)] = false;
    }
    links[std::size_t(link)] = isOn;
}

std::vector<StructureLists::Row> StructureLists::Rows(ElementKind kind) const {
    if (kind == ElementKind::table) return Tables();
    if (kind == ElementKind::join) return Joins();
    std::vector<Row> rows;
    for (const Context* context : universe.Contexts())
        rows.push_back({{ElementKind::context, context->Id()}, (*context)->name});
    return rows;
}

std::vector<StructureLists::Row> StructureLists::Tables() const {
    std::set<ElementId> joined;
    for (ElementReference element : universe.Selected()) {
        const Join* join = element.kind == ElementKind::join ? universe.Joins().Find(element.id) : nullptr;
        if (join) joined.insert({(*join)->ends[0].table, (*join)->ends[1].table});
    }
    std::vector<Row> rows;
    for (const Table* table : universe.Tables()) {
        if (IsOn(ListLink::tablesOfJoins) && !joined.contains(table->Id())) continue;
        // An alias is shown with its base, such as "Buyers (Customers)", or with its name alone if
        // the base is gone.
        const Table* base = (*table)->IsAlias() ? universe.Tables().Find((*table)->aliasOf) : nullptr;
        rows.push_back({{ElementKind::table, table->Id()},
                        base ? (*table)->name + " (" + (*base)->name + ")" : (*table)->name});
    }
    std::ranges::sort(rows, {}, [](const Row& row) { return platform::toLowerUnicode(row.text); });
    return rows;
}

std::vector<StructureLists::Row> StructureLists::Joins() const {
    std::set<ElementId> inContexts;
    // With the link on and no context selected the set stays empty, and so does the list.
    if (IsOn(ListLink::joinsOfContexts)) {
        for (const Context* context : universe.Contexts()) {
            if (IsSelected(ElementKind::context, context->Id()))
                inContexts.insert((*context)->joins.begin(), (*context)->joins.end());
        }
    }
    std::vector<Row> rows;
    for (const Join* join : universe.Joins()) {
        const auto& ends = (*join)->ends;
        if (IsOn(ListLink::joinsOfContexts) && !inContexts.contains(join->Id())) continue;
        // One selected end is enough for a join to be listed.
        if (IsOn(ListLink::joinsOfTables) && !IsSelected(ElementKind::table, ends[0].table) &&
            !IsSelected(ElementKind::table, ends[1].table))
            continue;
        rows.push_back({{ElementKind::join, join->Id()}, (*join)->text});
    }
    return rows;
}

Selection StructureLists::SelectionWith(ElementKind kind, const Selection& chosen) const {
    Selection selection;
    if (kind == ElementKind::context) {
        // Choosing contexts starts afresh: what was selected before is dropped, whatever its kind.
        for (ElementReference element : chosen) selection.merge(selectionOfContext(universe, element.id));
    } else {
        bool keepsContexts = IsOn(ListLink::joinsOfContexts);
        selection = universe.Selected();
        // The choice replaces its own kind and leaves the others. Contexts go as well, unless the
        // joins follow them: then dropping them would empty the very list in which a join was
        // chosen.
        std::erase_if(selection, [&](ElementReference element) {
            return element.kind == kind || (element.kind == ElementKind::context && !keepsContexts);
        });
    }
    selection.insert(chosen.begin(), chosen.end());
    return selection;
}
