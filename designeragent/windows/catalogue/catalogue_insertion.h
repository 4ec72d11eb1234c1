#pragma once

#include <optional>
#include <vector>

#include "designeragent/catalogue/database_contents.h"
#include "reporting/universe/paste.h"

class UniverseWindows;
struct DroppedTables;

// Where tables of the database go.
struct TablePlace {
    std::optional<reporting::GridPoint> inStructure{};
    std::optional<reporting::TreePlace> inTree{};  // of classes for them; nothing: if the options want any
};

// Brings tables of the database into a universe, as one command, with joins if the user wants them. Asks for
// aliases of tables that the structure has already. Without a place they go to the caret or beside what is
// selected, else below all others.
void insertCatalogueTables(UniverseWindows& universe, const DatabaseContents& contents,
                           const std::vector<reporting::CatalogueTable>& tables, const TablePlace& place);

// The same for tables that may come from another designer, whose database may be another one.
void insertDroppedTables(UniverseWindows& universe, const DroppedTables& dropped, const TablePlace& place);
