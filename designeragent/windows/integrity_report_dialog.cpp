/*
 * Shows the results of an integrity check as they arrive and leads from a finding to its element.
 * RunIntegrityCheck creates the run and connects its signals to the model; Finish completes the
 * tree from the final report and writes the summary. The buttons follow from the state of `run`
 * and the model, so ShowButtons has to be called after either changes. ShowElement turns to the
 * structure window for tables and joins, and to the class tree for the rest.
 */
#include "designeragent/windows/integrity_report_dialog.h"

#include <QMainWindow>

#include "designeragent/check/integrity_printout.h"
#include "designeragent/windows/structure_pane.h"
#include "designeragent/windows/ui_integrity_report_dialog.h"
#include "designeragent/windows/universe_pages.h"
#include "designeragent/windows/universe_pane.h"
#include "designeragent/windows/universe_windows.h"

using mavik::ElementKind;
using mavik::ElementReference;

IntegrityReportDialog::IntegrityReportDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Int Report"),
      universe(ofUniverse),
      controls(std::make_unique<Ui::IntegrityReportDialog>()) {
    // Closing the dialog deletes it, so a pointer to it mustn't be used after that.
    setAttribute(Qt::WA_DeleteOnClose);
    controls->setupUi(this);
    controls->results->setModel(&model);
    // The options are fetched at each call, so a repeated check uses those that hold at that
    // moment.
    auto again = [this] {
        universe.Frame().Attempt([this] { RunIntegrityCheck(universe.Integrity().Options()); });
    };
    auto* checkAgain = new QAction("Check &Again", controls->results);
    controls->results->addAction(checkAgain);
    connect(checkAgain, &QAction::triggered, this, again);
    connect(controls->again, &QPushButton::clicked, this, again);
    connect(controls->stop, &QPushButton::clicked, this, [this] {
        run->Stop();
        // Disabled at once so that a second click can't stop the run again. The other buttons wait
        // for Finish.
        controls->stop->setEnabled(false);
    });
    connect(controls->print, &QPushButton::clicked, this,
            [this] { universe.Frame().Attempt([this] { Print(); }); });
    connect(controls->ends, &QDialogButtonBox::rejected, this, &IntegrityReportDialog::reject);
    // The view gets a new selection model with each setModel, so this connection has to come after
    // that call.
    connect(controls->results->selectionModel(), &QItemSelectionModel::currentChanged, this,
            [this](const QModelIndex& index) { ShowElement(index, false); });
    connect(controls->results, &QTreeView::activated, this,
            [this](const QModelIndex& index) { ShowElement(index, true); });
    ShowButtons();
}

// Defined here because deleting `controls` needs the complete Ui class, which this file includes.
IntegrityReportDialog::~IntegrityReportDialog() = default;

void IntegrityReportDialog::RunIntegrityCheck(const CheckOptions& options) {
    // The earlier run goes first, so that its signals can't add to the results of the new one.
    run.reset();
    auto started = std::make_unique<IntegrityRun>(universe.Document(), options);  // may ask for a password
    // Cleared only once the new run exists: if creating it throws, the earlier results stay on
    // show.
    model.Clear();
    controls->state->clear();
    checkCount = options.Count();
    run = std::move(started);
    connect(run.get(), &IntegrityRun::progressed, &model, &IntegrityResultsModel::ShowProgress);
    connect(run.get(), &IntegrityRun::groupAdded, this, [this](const IntegrityResultItem& group) {
        model.AddGroup(group);
        // The new group is the last one but not always the last row, as the progress row stands
        // behind it. With three groups it is row 2, and progress is row 3.
        controls->results->expand(model.index(int(model.GroupCount()) - 1, 0));
    });
    connect(run.get(), &IntegrityRun::finished, this, &IntegrityReportDialog::Finish);
    ShowButtons();
}

void IntegrityReportDialog::Finish(const IntegrityReport& report) {
    model.ShowProgress("");
    // The groups already shown are taken to be the first of the report. With two shown out of
    // three, only `report.groups[2]` is added.
    for (std::size_t next = model.GroupCount(); next < report.groups.size(); next++)
        model.AddGroup(report.groups[next]);  // what was stopped on its way
    // After several checks the user first sees the groups alone; a single one stays expanded.
    if (checkCount > 1) controls->results->collapseAll();
    controls->state->setText(report.isComplete
                                 ? QString::fromStdString(summaryOf("Integrity check", report.count))
                                 : "The check isn't complete: see the list.");
    ShowButtons();
    Q_EMIT finished();
}

void IntegrityReportDialog::ShowButtons() {
    // A run that is over is kept until the next one starts, so its mere existence doesn't mean
    // that a check is going on.
    bool isRunning = run && !run->IsOver();
    controls->again->setEnabled(!isRunning);
    controls->stop->setEnabled(isRunning);
    controls->print->setEnabled(!isRunning && model.GroupCount() > 0);
}

// ---- The elements that findings speak of

void IntegrityReportDialog::ShowElement(const QModelIndex& index, bool opensIt) {
    // This is null for the progress row and for the invalid index that comes when the model is
    // cleared.
    const IntegrityResultItem* item = model.ItemAt(index);
    if (!item || (item->element.id == 0 && item->loop.empty())) return;
    mavik::Selection elements;
    if (item->element.id != 0) elements.insert(item->element);
    for (mavik::ElementId join : item->loop) elements.insert({ElementKind::join, join});
    // The universe may have been edited since the check, so elements that are gone are dropped.
    // What is left of a loop is still shown.
    std::erase_if(elements, [&](auto element) { return !universe.Document().Universe().Exists(element); });
    controls->state->setText(elements.empty() ? "This element no longer exists." : "");
    if (elements.empty()) return;

    // Copied, because `elements` is moved away below.
    ElementReference element = *elements.begin();
    universe.Frame().Attempt([&] {
        bool isInStructure = element.kind == ElementKind::table || element.kind == ElementKind::join;
        isInStructure ? ShowInStructure(std::move(elements)) : ShowInClasses(element);
        if (!opensIt) return;
        if (!isInStructure) universe.Classes().Sheets().Open();
        // The finding's own kind is asked here, not that of `element`, which may be just the first
        // join of a loop.
        if (item->element.kind == ElementKind::join) universe.Dialogs().EditJoin(element.id);
    });
}

void IntegrityReportDialog::ShowInStructure(mavik::Selection elements) {
    // Brings up the structure window first, as the canvas used at the end belongs to it.
    universe.commands.Execute(DesignerCommand::showStructure);
    universe.Document().Select(std::move(elements));
    universe.Structure()->Canvas().ShowSelection();
}

void IntegrityReportDialog::ShowInClasses(ElementReference element) {
    universe.Show();
    // If the sheets aren't settled, the tree keeps its mode and selection.
    if (!universe.Classes().Sheets().IsSettled()) return;
    ClassTree& tree = universe.Classes().Tree();
    // Conditions and objects are shown in different modes, so the mode is set before the element
    // is selected.
    tree.Show(element.kind == ElementKind::condition ? TreeMode::conditions : TreeMode::objects);
    tree.Select({element}, element);
}

void IntegrityReportDialog::Print() {
    // The lines are made from the groups in the model, so what is printed is what the tree holds,
    // even after a stopped check.
    UniversePages pages(universe.Document().Universe(),
                        [this](PrintLines& lines) { printReport(model.Groups(), lines); });
    universe.Printing().Print(pages, "The integrity report");
}
