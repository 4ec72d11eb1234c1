#include "designeragent/windows/check/integrity_report_dialog.h"

#include <QKeyEvent>
#include <QMainWindow>
#include <utility>

#include "designeragent/check/integrity_report.h"
#include "designeragent/windows/check/ui_integrity_report_dialog.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/print/universe_pages.h"
#include "designeragent/windows/universe_windows.h"

using reporting::ElementKind;
using reporting::ElementReference;

IntegrityReportDialog::IntegrityReportDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Int Report"),
      universe(ofUniverse),
      controls(std::make_unique<Ui::IntegrityReportDialog>()),
      model(universe.Document().Universe()) {
    setAttribute(Qt::WA_DeleteOnClose);
    controls->setupUi(this);
    controls->results->setModel(&model);
    auto again = [this] { universe.Frame().Attempt([this] { RunIntegrityCheck(options); }); };
    auto* checkAgain = new QAction("Check &Again", controls->results);
    controls->results->addAction(checkAgain);
    connect(checkAgain, &QAction::triggered, this, again);
    connect(controls->again, &QPushButton::clicked, this, again);
    connect(controls->stop, &QPushButton::clicked, this, &IntegrityReportDialog::Stop);
    connect(controls->print, &QPushButton::clicked, this,
            [this] { universe.Frame().Attempt([this] { Print(); }); });
    connect(controls->ends, &QDialogButtonBox::rejected, this, &IntegrityReportDialog::reject);
    connect(controls->results->selectionModel(), &QItemSelectionModel::currentChanged, this,
            [this](const QModelIndex& index) { ShowElement(index, false); });
    onItemOpened(*controls->results, [this] { ShowElement(controls->results->currentIndex(), true); });
    ShowButtons();
}

IntegrityReportDialog::~IntegrityReportDialog() {
    IntegrityRun::Abandon(std::move(run));
}

// Esc stops a running check before it closes the report.
void IntegrityReportDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape && IsRunning()) return Stop();
    DesignerDialog::keyPressEvent(event);
}

// ---- The check

void IntegrityReportDialog::RunIntegrityCheck(const CheckOptions& wanted) {
    options = wanted;
    auto started = std::make_unique<IntegrityRun>(universe.Document(), options);  // may ask for a password
    IntegrityRun::Abandon(std::exchange(run, std::move(started)));
    setWindowTitle("Integrity of " + QString::fromStdString(universe.Document().Name()));
    model.Clear();
    summary.clear();
    controls->state->clear();
    connect(run.get(), &IntegrityRun::progressed, &model, &IntegrityResultsModel::ShowProgress);
    connect(run.get(), &IntegrityRun::foundMore, this, &IntegrityReportDialog::AddFindings);
    connect(run.get(), &IntegrityRun::finished, this, &IntegrityReportDialog::Finish);
    ShowButtons();
}

void IntegrityReportDialog::Stop() {
    run->Stop();
    controls->stop->setEnabled(false);
}

// Scrolls to the newest findings until the user selects one.
void IntegrityReportDialog::AddFindings(const IntegrityReport& untilNow) {
    model.Add(untilNow);
    controls->results->expand(model.index(int(model.GroupCount()) - 1, 0));
    if (!controls->results->currentIndex().isValid()) controls->results->scrollToBottom();
}

void IntegrityReportDialog::Finish() {
    const IntegrityReport& report = run->Report();
    model.ShowProgress("");
    AddFindings(report);
    QModelIndex current = controls->results->currentIndex();
    if (options.Count() > 1) controls->results->collapseAll();
    if (!current.isValid()) controls->results->setCurrentIndex(model.index(0, 0));
    if (current.parent().isValid()) controls->results->scrollTo(current);  // this also expands its group
    summary = report.isComplete ? QString::fromStdString(summaryOf("Integrity check", report.count))
                                : "The check isn't complete: see the list.";
    controls->state->setText(summary);
    if (report.hasNoDatabase) universe.Document().AccountWasRefused();
    ShowButtons();
    Q_EMIT finished();
}

void IntegrityReportDialog::ShowButtons() {
    controls->again->setEnabled(!IsRunning());
    controls->stop->setEnabled(IsRunning());
    controls->print->setEnabled(!IsRunning() && model.GroupCount() > 0);
}

// ---- The elements of the findings

void IntegrityReportDialog::ShowElement(const QModelIndex& index, bool opensIt) {
    const IntegrityResultItem* item = model.ItemAt(index);
    if (!item || (item->element.id == 0 && item->loop.empty())) return;
    reporting::Selection elements;
    if (item->element.id != 0) elements.insert(item->element);
    for (reporting::ElementId join : item->loop) elements.insert({ElementKind::join, join});
    std::erase_if(elements, [&](auto element) { return !universe.Document().Universe().Exists(element); });
    controls->state->setText(elements.empty() ? "This element no longer exists." : summary);
    if (elements.empty()) return;

    ElementReference element = *elements.begin();
    universe.Frame().Attempt([&] {
        bool isInStructure = element.kind == ElementKind::table || element.kind == ElementKind::join;
        if (isInStructure)
            ShowInStructure(std::move(elements));
        else
            ShowInClasses(element);
        if (!opensIt) return;
        if (!isInStructure) universe.Classes().Sheets().Open();
        if (item->element.kind != ElementKind::join) return;
        universe.Dialogs().EditJoin(element.id);
        activateWindow();
    });
}

void IntegrityReportDialog::ShowInStructure(reporting::Selection elements) {
    universe.commands.Execute(DesignerCommand::showStructure);
    universe.SelectInStructure(std::move(elements));
}

void IntegrityReportDialog::ShowInClasses(ElementReference element) {
    universe.Show();
    if (!universe.Classes().Sheets().MaybeApply()) return;
    ClassTree& tree = universe.Classes().Tree();
    tree.Show(element.kind == ElementKind::condition ? TreeMode::conditions : TreeMode::objects);
    tree.Select({element}, element);
}

void IntegrityReportDialog::Print() {
    UniversePages pages(universe.Document().Universe(),
                        [this](PrintLines& lines) { printReport(run->Report(), lines); });
    universe.Printing().Print(pages, "Integrity of " + universe.Name());
}
