#pragma once

#include <optional>
#include <vector>

#include "designeragent/catalogue/database_contents.h"
#include "reporting/universe/paste.h"

class UniverseWindows;
struct DroppedTables;

// Where tables of the database are inserted.
struct TablePlace {
    std::optional<reporting::GridPoint> inStructure{};
    std::optional<reporting::TreePlace> inTree{};  // where classes are made; nothing: as the options say
};

// Inserts tables of the database into a universe as one command, with joins if that option is set. Asks for
// an alias if the structure has the table already. Without a place, the tables go to the caret or beside the
// selection, else below all others.
void insertCatalogueTables(UniverseWindows& universe, const DatabaseContents& contents,
                           const std::vector<reporting::CatalogueTable>& tables, const TablePlace& place);

// The same for dragged tables. They may come from another designer, with another database.
void insertDroppedTables(UniverseWindows& universe, const DroppedTables& dropped, const TablePlace& place);
