/*
 * Brings chosen candidates into the universe in two stages. First the database is asked for the
 * missing tables and, if the setting is on, for their joins; then a single document command
 * inserts tables, joins and candidates and selects what was added. A message about known classes
 * follows at the end.
 */
#include "designeragent/windows/strategies/candidate_insertion.h"

#include "designeragent/joins/join_detection.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

void insertCandidates(UniverseWindows& universe, const std::vector<ChosenCandidate>& chosen,
                      const CandidatePlace& place) {
    if (chosen.empty()) return;
    UniverseDocument& document = universe.Document();
    const DesignerSettings& settings = universe.Frame().Settings();
    // Settled before the database is asked, so the target is the item that was current at the
    // call.
    ElementReference item = place.inTree.id == 0 ? universe.Classes().Tree().Current() : place.inTree;
    std::vector<std::string> knownClasses;
    universe.Frame().Attempt([&] {
        std::vector<TableToInsert> tables;
        std::vector<JoinValues> joins;
        auto ask = [&](const Universe& present, Connection& connection) {
            tables = missingTablesOf(chosen, present, connection);
            if (settings.detectsJoinsOnInsert) joins = joinsOfInserted(present, connection, tables);
        };
        // Returning here leaves the document untouched, as changes start only with Run.
        if (!askDatabase(universe, "Reading columns...", ask)) return;
        document.Run("Insert Objects", [&](Universe& changed) {
            useNamesOf(changed, document.databaseCan.names);
            Selection added;
            for (ElementId table : insertTables(changed, tables, place.inStructure))
                added.insert({ElementKind::table, table});
            // Comes after insertTables, because the joins were sought for tables that the universe
            // lacked until then.
            addJoins(changed, joins);
            ImportedCandidates imported = importCandidates(changed, chosen, classToFill(changed, item));
            knownClasses = std::move(imported.knownClasses);
            added.merge(imported.added);
            // With nothing added, the user's selection stays.
            if (!added.empty()) changed.Select(std::move(added));
        });
    });
    if (!knownClasses.empty())
        universe.Frame().Ask().ShowMessage(QString::fromStdString(textAboutKnownClasses(knownClasses)));
}
