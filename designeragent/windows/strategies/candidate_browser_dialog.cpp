/*
 * Offers the proposed candidates in a tree, from which the user inserts or copies a selection.
 * Load asks the database for them and passes them to Show, and the refresh button runs it again.
 * Insert and Copy both start from the tree's Chosen(), so they treat a selected class alike.
 */
#include "designeragent/windows/strategies/candidate_browser_dialog.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QMainWindow>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/strategies/candidate_insertion.h"

using namespace reporting;

CandidateBrowserDialog::CandidateBrowserDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Cand Browser"), universe(ofUniverse) {
    controls.setupUi(this);
    CandidateTree& tree = *controls.candidates;
    // Nothing is selected at first, and the signal below comes only when the selection changes.
    controls.insert->setEnabled(false);
    connect(&tree, &QTreeWidget::itemSelectionChanged, this,
            [this] { controls.insert->setEnabled(!controls.candidates->selectedItems().isEmpty()); });
    // Insert goes by the whole selection, not by the item that was double-clicked.
    connect(&tree, &QTreeWidget::itemDoubleClicked, this, &CandidateBrowserDialog::Insert);
    auto* copy = new QAction("&Copy", &tree);
    copy->setShortcut(QKeySequence::Copy);
    // Limits the shortcut to the time when the tree itself has the focus.
    copy->setShortcutContext(Qt::WidgetShortcut);
    tree.addAction(copy);
    connect(copy, &QAction::triggered, this, &CandidateBrowserDialog::Copy);
    connect(controls.insert, &QPushButton::clicked, this, &CandidateBrowserDialog::Insert);
    connect(controls.refresh, &QPushButton::clicked, this, &CandidateBrowserDialog::Load);
}

bool CandidateBrowserDialog::Load() {
    std::vector<Candidate> found;
    auto propose = [&](const Universe& copy, Connection& connection) {
        found = StrategyRunner().Candidates(copy.Definition().objectStrategy, connection);
    };
    // A failed or stopped search returns before Show, so the former list stays.
    if (!tryToAskDatabase(universe, "Looking for objects to propose...", propose)) return false;
    Show(std::move(found));
    return true;
}

void CandidateBrowserDialog::Show(std::vector<Candidate> candidates) {
    controls.candidates->Show(std::move(candidates));
}

void CandidateBrowserDialog::Insert() {
    insertCandidates(universe, controls.candidates->Chosen(), {});
}

void CandidateBrowserDialog::Copy() {
    std::vector<ChosenCandidate> chosen = controls.candidates->Chosen();
    // The clipboard takes ownership of the data. With nothing chosen, it keeps what it had.
    if (!chosen.empty()) QApplication::clipboard()->setMimeData(new CandidateData(std::move(chosen)));
}
