/*
 * Fills the draft universe either with tables and columns or with candidates that an object
 * strategy proposes. Both trees sit in one stack, and ProposesObjects decides which of them is
 * shown, whose selection enables the Add button and which path Add takes. Changes to the draft run
 * inside the frame's Attempt.
 */
#include "designeragent/windows/wizard/classes_page.h"

#include <QPushButton>
#include <QStackedWidget>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/strategies/candidate_tree.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "designeragent/windows/wizard/draft_tree.h"

using namespace reporting;

ClassesPage::ClassesPage(CreationWizard& ofWizard)
    : DraftPage(ofWizard), offers(new QStackedWidget), candidates(new CandidateTree) {
    setTitle("Classes");
    made->setAccessibleName("Classes and objects");
    candidates->setAccessibleName("Proposed objects");
    AddFrom(*candidates);
    add = AddButton("&Add >", [this] { Add(); });
    offers->addWidget(database);
    offers->addWidget(candidates);
    Place(*offers);
}

void ClassesPage::ShowProposals() {
    DraftPage::ShowProposals();
    candidates->Show(wizard.Candidates());
    bool isByStrategy = wizard.ProposesObjects();
    // The bool serves as the index: false is 0, the database tree, and true is 1, the candidates,
    // so the order of the addWidget calls in the constructor matters.
    offers->setCurrentIndex(isByStrategy);
    setSubTitle(
        isByStrategy
            ? "The strategy proposes these classes and objects. Add those that users need."
            : "A table becomes a class with an object for each column. Single columns can be added too.");
}

void ClassesPage::ShowButtons() {
    DraftPage::ShowButtons();
    bool hasChoice = wizard.ProposesObjects() ? !candidates->selectedItems().isEmpty()
                                              : !database->selectedItems().isEmpty();
    add->setEnabled(hasChoice);
}

void ClassesPage::Add() {
    if (wizard.ProposesObjects()) return AddCandidates();
    std::vector<DraftTable> tables = TablesOf(database->Chosen());
    wizard.Frame().Attempt([&] { made->Select(wizard.Draft().AddTables(tables)); });
}

void ClassesPage::AddCandidates() {
    std::vector<ChosenCandidate> chosen = candidates->Chosen();
    ElementReference current = made->Tree().Current();
    const Universe& universe = wizard.Draft().Universe();
    std::vector<std::string> knownClasses;
    // Candidates may need tables that the draft lacks, so the database is asked for them first,
    // and the draft changes only if that was answered.
    wizard.Frame().Attempt([&] {
        std::vector<TableToInsert> tables;
        bool isAnswered =
            askDatabase(wizard, "Reading columns...", [&](const Universe& present, Connection& connection) {
                tables = missingTablesOf(chosen, present, connection);
            });
        if (isAnswered)
            knownClasses = wizard.Draft().AddCandidates(chosen, tables, classToFill(universe, current));
    });
    // The list stays empty if the question wasn't answered or Attempt ended before the assignment,
    // so no message appears then.
    if (!knownClasses.empty())
        wizard.Frame().Ask().ShowMessage(QString::fromStdString(textAboutKnownClasses(knownClasses)));
}
