#include "designeragent/items/item_tables.h"

#include <algorithm>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// The tables behind references count too, as far as these lead somewhere.
static std::vector<ElementId> tablesNamedIn(const Universe& universe, std::string_view texts) try {
    return tablesIn(universe, expandReferences(universe, texts));
} catch (const UniverseError&) {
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
    isChosen ? void(chosen.insert(table)) : void(chosen.erase(table));
}

std::vector<ElementId> ItemTables::Chosen() const {
    std::vector<ElementId> tables;
    for (const Table* table : universe.Tables()) {
        if (chosen.contains(table->Id())) tables.push_back(table->Id());
    }
    return tables;
}
