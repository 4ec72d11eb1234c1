/*
 * Inserts tables of the database catalogue into the universe, with their columns and, depending on
 * the settings, joins and classes. The user is first asked about tables that the universe already
 * has, then the database is read, and only then does one run on the document change anything.
 * Stopping or failing in the first two steps therefore leaves the universe as it was. Dropped
 * tables take the same path, after their catalogue has been read if it didn't come with them.
 */
#include "designeragent/windows/catalogue/catalogue_insertion.h"

#include <algorithm>

#include "designeragent/catalogue/table_classes.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// Fills in the columns of the tables that aren't inserted as aliases. Both loops must skip the
// same entries, because the results are matched by position: for A, an alias of B, and C, the
// columns of A and C are read, and the second result goes to C.
static void readColumnsOf(std::vector<TableToInsert>& tables, const DatabaseContents& contents,
                          Connection& connection) {
    std::vector<CatalogueTable> unknown;  // an alias has the columns of its table
    for (const TableToInsert& table : tables) {
        if (table.alias.empty()) unknown.push_back(table.source);
    }
    auto columns = contents.ColumnsOfEach(unknown, connection);
    auto next = columns.begin();
    for (TableToInsert& table : tables) {
        if (table.alias.empty()) table.columns = std::move(*next++);
    }
}

// The place of the caret, or beside the selection. Nothing: neither exists.
static std::optional<GridPoint> chosenPlace(StructureCanvas& canvas) {
    if (!canvas.Caret().IsShown() && !canvas.Drawing().HasSelection()) return std::nullopt;
    DrawingPoint corner = canvas.Caret().PlaceForNew();
    int unit = int(canvas.Drawing().Settings().gridUnit);
    // Turns drawing units into grid units: with a unit of 10, a corner at 40, 20 becomes 4, 2.
    return GridPoint{corner.x / unit, corner.y / unit};
}

// Empty: the user has stopped the insertion.
static std::vector<TableToInsert> tablesToInsert(UniverseWindows& universe, const DatabaseContents& contents,
                                                 const std::vector<CatalogueTable>& tables) {
    const UniverseDocument& document = universe.Document();
    std::vector<TableToInsert> inserted;
    for (const CatalogueTable& table : tables) {
        TableToInsert next{.name = contents.NameOf(table), .source = table};
        if (const Table* known = findSameTable(document.Universe(), next.name)) {
            // The name is taken by an alias, which stands for a different table, so offering a
            // further alias would be misleading. The error ends the insertion before anything has
            // changed.
            if ((*known)->IsAlias())
                throw UniverseError("The name " + next.name +
                                    " belongs to an alias of another table. Rename the alias first.");
            QString name = QString::fromStdString(next.name);
            // The last argument tells whether more tables follow. Comparing addresses works
            // because the loop variable is a reference into the list.
            AliasAnswer answer = universe.Frame().Ask().AskForAlias(document, name, &table != &tables.back());
            // Also discards the tables that were accepted before this one.
            if (answer.choice == AliasAnswer::Choice::stop) return {};
            if (answer.choice == AliasAnswer::Choice::skip) continue;
            next.alias = answer.alias;
        }
        inserted.push_back(std::move(next));
    }
    return inserted;
}

void insertCatalogueTables(UniverseWindows& universe, const DatabaseContents& contents,
                           const std::vector<CatalogueTable>& tables, const TablePlace& place) {
    universe.Frame().Attempt([&] {
        std::vector<TableToInsert> inserted = tablesToInsert(universe, contents, tables);
        std::vector<JoinValues> joins;
        const DesignerSettings& settings = universe.Frame().Settings();
        auto ask = [&](const Universe& present, Connection& connection) {
            // The columns are filled in first, since the search for joins gets the same list.
            readColumnsOf(inserted, contents, connection);
            if (settings.detectsJoinsOnInsert) joins = joinsOfInserted(present, connection, inserted);
        };
        // With nothing to insert, the database isn't asked at all.
        if (inserted.empty() || !askDatabase(universe, "Reading columns...", ask)) return;
        StructurePane* pane = universe.Structure();
        universe.Document().Run("Insert Tables", [&](Universe& changed) {
            std::optional<GridPoint> corner = place.inStructure;
            // A given place in the drawing wins. The caret or selection counts only if the tables
            // weren't meant for the tree and the pane is open; otherwise insertTables gets no
            // place.
            if (!corner && !place.inTree && pane) corner = chosenPlace(pane->Canvas());
            useNamesOf(changed, universe.Document().databaseCan.names);
            std::vector<ElementId> added = insertTables(changed, inserted, corner);
            addJoins(changed, joins);
            // Tables and joins are kept here; only the classes are left out. A place in the tree
            // asks for classes whatever the setting says.
            if (!place.inTree && !settings.createsClassesForTables) return;
            Selection classes = addClassesOfTables(changed, added, place.inTree.value_or(TreePlace()));
            // The new classes are selected only if the tables were put into the tree. Classes made
            // because of the setting don't change the selection.
            if (place.inTree) changed.Select(std::move(classes));
        });
        if (pane) pane->Canvas().ShowSelection();
    });
}

void insertDroppedTables(UniverseWindows& universe, const DroppedTables& dropped, const TablePlace& place) {
    // Contents that came with the tables are used directly, without reading the catalogue again.
    if (dropped.contents) return insertCatalogueTables(universe, *dropped.contents, dropped.tables, place);
    DatabaseContents contents;
    auto read = [&](const Universe& copy, Connection& connection) {
        // Assigned to the variable outside, because the insertion below needs the contents after
        // the question has ended.
        contents = DatabaseContents(copy, connection);
        for (const CatalogueTable& table : dropped.tables) {
            // The tables may come from elsewhere, so each must be found in the database of this
            // universe. One that is absent stops the whole drop before any table is inserted.
            if (std::ranges::find(contents.tables, table) == contents.tables.end())
                throw UniverseError("The database of this universe has no table " + contents.NameOf(table) +
                                    '.');
        }
    };
    if (tryToAskDatabase(universe, "Reading the tables of the database...", read))
        insertCatalogueTables(universe, contents, dropped.tables, place);
}
