/*
 * Runs the wizard that builds a draft universe page by page. On Next, validateCurrentPage first
 * lets the page store its input, then asks nextId where the way leads: before the classes page it
 * reads tables or candidates from the database, before the summary it searches for joins and
 * finishes the draft. What was read is kept with the choices it came from, so that going back and
 * forth without a change doesn't read again.
 */
#include "designeragent/windows/wizard/creation_wizard.h"

#include <QMainWindow>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/designer_help.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/wizard/classes_page.h"
#include "designeragent/windows/wizard/creation_pages.h"
#include "designeragent/windows/wizard/measures_page.h"

using namespace reporting;

CreationWizard::CreationWizard(DesignerFrame& programFrame, bool isAtStart,
                               const UniverseDocument* openUniverse)
    : QWizard(&programFrame.Window()), frame(programFrame) {
    setWindowTitle("New Universe");
    setWizardStyle(ModernStyle);
    resize(680, 480);
    const QString name = "Dsgn Wizard";
    new DialogBehaviour(*this, name);
    setOption(HaveHelpButton);
    connect(this, &QWizard::helpRequested, this, [this, name] { showHelpPage(*this, name); });
    setPage(welcomePage, new WelcomePage(*this, isAtStart));
    setPage(connectionPage, new ConnectionPage(*this, openUniverse));
    setPage(strategiesPage, new StrategiesPage(*this));
    setPage(classesPage, new ClassesPage(*this));
    setPage(measuresPage, new MeasuresPage(*this));
    setPage(summaryPage, new SummaryPage(*this));
}

// Deletes the pages first, as they use the draft.
CreationWizard::~CreationWizard() {
    // pageIds gives a copy of the list, so the loop isn't disturbed when the wizard drops a
    // deleted page.
    for (int id : pageIds()) delete page(id);
}

// ---- The order of the pages

bool CreationWizard::ProposesObjects() const {
    return !draft->Universe().Definition().objectStrategy.empty();
}

bool CreationWizard::HasMeasures() const {
    return !ProposesObjects() && draft->Universe().Definition().tableStrategy.empty();
}

int CreationWizard::nextId() const {
    switch (currentId()) {
        case connectionPage: return offersStrategies ? strategiesPage : classesPage;
        case classesPage: return HasMeasures() ? measuresPage : summaryPage;
        case summaryPage: return -1;
        // Serves the welcome, strategies and measures pages, so their ids must come directly
        // before those of the connection, classes and summary pages.
        default: return currentId() + 1;
    }
}

bool CreationWizard::validateCurrentPage() {
    if (!QWizard::validateCurrentPage()) return false;
    // Asked only after the page was validated, because that sets the flag and the strategies that
    // nextId reads. A failed reading keeps the user on the page; a failed search for joins
    // doesn't.
    if (nextId() == classesPage) return ReadProposals();
    if (nextId() == summaryPage) JoinTables();
    return true;
}

// If the search fails or is stopped, the universe has no joins yet.
void CreationWizard::JoinTables() {
    std::vector<JoinValues> joins;
    auto find = [&](const Universe& universe, Connection& connection) {
        joins = UniverseDraft::FindJoins(universe, connection);
    };
    hasSearchedJoins = tryToAskDatabase(*this, "Joining the tables...", find);
    // Drops what an unfinished search may have found. Finish still runs, with an empty list, and
    // the summary tells the user.
    if (!hasSearchedJoins) joins.clear();
    frame.Attempt([&] { draft->Finish(joins); });
}

void CreationWizard::reject() {
    const bool losesWork = draft->Universe().Objects().Count() > 0;
    if (!losesWork || frame.Ask().ConfirmLoss("Leave the wizard? What was made so far is lost.", "Leave"))
        QWizard::reject();
}

// ---- What the database has

bool CreationWizard::ReadProposals() {
    const UniverseDefinition& definition = draft->Universe().Definition();
    std::vector<std::string> wanted{definition.connectionText, definition.objectStrategy,
                                    definition.tableStrategy};
    for (const auto& [name, value] : definition.connectionParameters) wanted.push_back(name + '=' + value);
    // If connection, strategies and parameters are all as at the last successful reading, its
    // results still hold.
    if (wanted == source) {
        draft->Document().databaseCan = sourceCan;  // another database may have been chosen in between
        return true;
    }
    // Read into local variables, so that a failure leaves contents and candidates matching source.
    // Only one of the two is filled; the other is moved while empty and so clears the old result.
    DatabaseContents readContents;
    std::vector<Candidate> readCandidates;
    auto read = [&](const Universe& copy, Connection& connection) {
        if (copy.Definition().objectStrategy.empty())
            readContents = DatabaseContents(copy, connection);
        else
            readCandidates = StrategyRunner().Candidates(copy.Definition().objectStrategy, connection);
    };
    if (!tryToAskDatabase(*this, "Reading the tables of the database...", read)) return false;
    contents = std::move(readContents);
    candidates = std::move(readCandidates);
    source = std::move(wanted);
    sourceCan = draft->Document().databaseCan;
    timesRead++;
    // With an object strategy only candidates were read, so having no tables is normal then.
    if (contents.tables.empty() && !ProposesObjects()) frame.Ask().ShowMessage(textAboutNoTables);
    return true;
}
