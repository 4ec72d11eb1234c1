#include "designeragent/windows/strategies/candidate_browser_dialog.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QMainWindow>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/strategies/candidate_insertion.h"
#include "designeragent/windows/strategies/ui_candidate_browser_dialog.h"
#include "designeragent/windows/structure/table_drop.h"

using namespace reporting;

CandidateBrowserDialog::CandidateBrowserDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Cand Browser"),
      controls(std::make_unique<Ui::CandidateBrowserDialog>()),
      universe(ofUniverse) {
    controls->setupUi(this);
    CandidateTree& tree = *controls->candidates;
    controls->insert->setEnabled(false);
    connect(&tree, &QTreeWidget::itemSelectionChanged, this,
            [this] { controls->insert->setEnabled(!controls->candidates->selectedItems().isEmpty()); });
    connect(&tree, &QTreeWidget::itemDoubleClicked, this, &CandidateBrowserDialog::Insert);
    connect(&tree, &DraggableTree::dragStarted, this, &CandidateBrowserDialog::Drag);
    auto* copy = new QAction("&Copy", &tree);
    copy->setShortcut(QKeySequence::Copy);
    copy->setShortcutContext(Qt::WidgetShortcut);
    tree.addAction(copy);
    connect(copy, &QAction::triggered, this, &CandidateBrowserDialog::Copy);
    connect(controls->insert, &QPushButton::clicked, this, &CandidateBrowserDialog::Insert);
    connect(controls->refresh, &QPushButton::clicked, this, &CandidateBrowserDialog::Load);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &CandidateBrowserDialog::reject);
}

CandidateBrowserDialog::~CandidateBrowserDialog() = default;

bool CandidateBrowserDialog::Load() {
    std::vector<Candidate> found;
    bool isAnswered = false;
    bool isAllowed = universe.Frame().Attempt([&] {
        isAnswered = askDatabase(
            universe, "Looking for objects to propose...", [&](const Universe& copy, Connection& connection) {
                found = StrategyRunner().Candidates(copy.Definition().objectStrategy, connection);
            });
    });
    if (!isAllowed || !isAnswered) return false;
    Show(std::move(found));
    return true;
}

void CandidateBrowserDialog::Show(std::vector<Candidate> candidates) {
    controls->candidates->Show(std::move(candidates));
}

void CandidateBrowserDialog::Insert() {
    insertCandidates(universe, controls->candidates->Chosen(), {});
}

void CandidateBrowserDialog::Copy() {
    std::vector<ChosenCandidate> chosen = controls->candidates->Chosen();
    if (!chosen.empty()) QApplication::clipboard()->setMimeData(new CandidateData(std::move(chosen)));
}

// Inserts what is dropped on the structure. The class tree handles its own drops.
void CandidateBrowserDialog::Drag() {
    std::vector<ChosenCandidate> chosen = controls->candidates->Chosen();
    if (chosen.empty()) return;
    std::optional<GridPoint> place = TableDrop(universe.Structure()).Run(new CandidateData(chosen));
    if (place) insertCandidates(universe, chosen, {.inStructure = place});
}
