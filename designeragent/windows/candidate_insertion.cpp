/*
 * Inserts chosen candidates into the universe, together with the tables they need and, if the
 * settings ask for it, the joins found for these. The work has two steps: prepare asks the
 * database and only collects, then a single run on the document makes the changes. If the question
 * isn't answered, the document stays as it is.
 */
#include "designeragent/windows/candidate_insertion.h"

#include "designeragent/joins/join_detection.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/structure_pane.h"
#include "designeragent/windows/universe_pane.h"
#include "outside/mavik/universe/join_text.h"

using namespace mavik;

namespace {

// What the database step hands over to the change of the document.
struct Insertion {
    std::vector<TableToInsert> tables;
    std::vector<JoinValues> joins;
};

// Does it all on the copy, so that joins can be looked for.
Insertion prepare(const Universe& present, Connection& connection, const std::vector<ChosenCandidate>& chosen,
                  const DesignerSettings& settings) {
    Insertion insertion{.tables = missingTablesOf(chosen, present, connection), .joins = {}};
    // Without new tables there are no joins to look for, so the copy isn't made.
    if (!settings.detectsJoinsOnInsert || insertion.tables.empty()) return insertion;
    // The search needs the new tables in a universe, but the present one is const. This copy is
    // thrown away afterwards, so only the values of the joins leave this function, not ids from
    // the copy.
    Universe later;
    later.Restore(present.TakeSnapshot());
    JoinSearch search{.tables = insertTables(later, insertion.tables, {}),
                      .strategy = joinStrategyOf(later.Definition()),
                      .asksForCardinalities = settings.detectsCardinalities};
    insertion.joins = detectJoins(later, connection, search);
    return insertion;
}

}  // namespace

void insertCandidates(UniverseWindows& universe, const std::vector<ChosenCandidate>& chosen,
                      const CandidatePlace& place) {
    if (chosen.empty()) return;
    UniverseDocument& document = universe.Document();
    // An id of 0 means that no place in the tree was given; the current item of the tree takes its
    // place.
    ElementReference item = place.inTree.id == 0 ? universe.Classes().Tree().Current() : place.inTree;
    std::vector<std::string> knownClasses;
    universe.Frame().Attempt([&] {
        Insertion insertion;
        bool isAnswered =
            askDatabase(universe, "Reading columns...", [&](const Universe& present, Connection& connection) {
                insertion = prepare(present, connection, chosen, universe.Frame().Settings());
            });
        if (!isAnswered) return;
        document.Run("Insert Objects", [&](Universe& changed) {
            StructurePane* pane = universe.Structure();
            // Comes before insertTables, so that the universe has the places shown in the drawing
            // when the new tables are added.
            if (place.inStructure && pane) storePlaces(pane->Canvas().Drawing(), changed);
            Selection added;
            for (ElementId table : insertTables(changed, insertion.tables, place.inStructure))
                added.insert({ElementKind::table, table});
            // The joins are made anew from their text for this universe, which by now has the
            // tables they name.
            for (const JoinValues& join : insertion.joins)
                changed.Joins().Add(makeJoin(changed, join.text, join.cardinality));
            ImportedCandidates imported = importCandidates(changed, chosen, classToFill(changed, item));
            // Kept outside the change, as the message is shown only after Attempt has ended.
            knownClasses = std::move(imported.knownClasses);
            added.merge(imported.added);
            // Joins are looked for only along with new tables, so an empty selection means that
            // there were none to add either.
            if (added.empty()) return false;
            changed.Select(std::move(added));
            return true;
        });
    });
    if (!knownClasses.empty())
        universe.Frame().Ask().ShowMessage(QString::fromStdString(textAboutKnownClasses(knownClasses)));
}
