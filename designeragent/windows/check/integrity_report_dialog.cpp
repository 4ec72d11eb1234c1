/*
 * Shows the findings of an integrity check as a tree and controls the run that produces them.
 * RunIntegrityCheck() starts a run, whose signals feed the tree through ShowTask() and
 * AddFindings() until Finish() puts in the final report and the summary. Each line carries the set
 * of elements that it is about, and ShowElements() uses this set to find them in the structure or
 * in the class tree. The buttons follow the state of the run, so ShowButtons() has to be called
 * whenever a run starts or ends.
 */
#include "designeragent/windows/check/integrity_report_dialog.h"

#include <QKeyEvent>
#include <QMainWindow>
#include <algorithm>
#include <utility>

#include "designeragent/check/integrity_report.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/print/universe_pages.h"
#include "designeragent/windows/universe_windows.h"

using reporting::ElementKind;
using reporting::ElementReference;

IntegrityReportDialog::IntegrityReportDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Int Report"), universe(ofUniverse) {
    // Closing destroys the dialog, even during a check, so the destructor has to hand over the
    // run.
    setAttribute(Qt::WA_DeleteOnClose);
    controls.setupUi(this);
    auto again = [this] { universe.Frame().Attempt([this] { RunIntegrityCheck(options); }); };
    auto* checkAgain = new QAction("Check &Again", controls.results);
    controls.results->addAction(checkAgain);
    connect(checkAgain, &QAction::triggered, this, again);
    connect(controls.again, &QPushButton::clicked, this, again);
    connect(controls.stop, &QPushButton::clicked, this, &IntegrityReportDialog::Stop);
    connect(controls.print, &QPushButton::clicked, this,
            [this] { universe.Frame().Attempt([this] { Print(); }); });
    connect(controls.results, &QTreeWidget::currentItemChanged, this,
            [this](const QTreeWidgetItem* line) { ShowElements(line, false); });
    onItemOpened(*controls.results, [this] { ShowElements(controls.results->currentItem(), true); });
    ShowButtons();
}

// A run that is still going on isn't waited for here: Abandon() cuts its signals, so none reaches
// the destroyed dialog, and lets it end by itself.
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
    // "Check Again" passes this member itself, which makes the assignment a harmless
    // self-assignment.
    options = wanted;
    // The new run is complete before anything of the old one is touched. If its constructor
    // throws, the old run and its findings stay as they are.
    auto started = std::make_unique<IntegrityRun>(universe.Document(), options);  // may ask for a password
    IntegrityRun::Abandon(std::exchange(run, std::move(started)));
    setWindowTitle("Integrity of " + QString::fromStdString(universe.Document().Name()));
    // clear() deletes the task line together with the findings, so the pointer to it must not
    // survive.
    taskLine = nullptr;
    controls.results->clear();
    summary.clear();
    controls.state->clear();
    // The run emits from a timer, thus from the event loop. Connecting after its construction
    // therefore misses no signal.
    connect(run.get(), &IntegrityRun::progressed, this, &IntegrityReportDialog::ShowTask);
    connect(run.get(), &IntegrityRun::foundMore, this, &IntegrityReportDialog::AddFindings);
    connect(run.get(), &IntegrityRun::finished, this, &IntegrityReportDialog::Finish);
    ShowButtons();
}

// Needs a run: the button is enabled and Esc is passed on here just while one is going on. The
// thread may need some time to end, so the other buttons wait for Finish().
void IntegrityReportDialog::Stop() {
    run->Stop();
    controls.stop->setEnabled(false);
}

void IntegrityReportDialog::ShowTask(const QString& task) {
    // A new item goes to the end of the tree. Groups are later inserted by position, which keeps
    // this line below them.
    if (!taskLine) taskLine = new QTreeWidgetItem(controls.results);
    taskLine->setText(0, task);
}

static QIcon iconOf(const reporting::Universe& universe, const IntegrityResultItem& finding) {
    const ElementKind kind = finding.element.kind;
    // A finding with a loop gets the join icon whatever the kind of its element is.
    if (kind == ElementKind::join || !finding.loop.empty()) return joinIcon();
    if (kind == ElementKind::table) return tableIcon(false);
    if (kind == ElementKind::condition) return conditionIcon();
    const reporting::Object* object = universe.Objects().Find(finding.element.id);
    return object ? objectIcon((*object)->qualification) : QIcon();
}

// A finding with the lines below it. Its data are the elements that it is about.
QTreeWidgetItem* IntegrityReportDialog::LineOf(const IntegrityResultItem& finding) const {
    const QString text = QString::fromStdString(finding.text);
    auto* line = new QTreeWidgetItem({QString(text).replace('\n', ' ')});
    // The line has no room for line breaks, so the tool tip keeps the text as it was.
    line->setToolTip(0, text);
    line->setIcon(0, iconOf(universe.Document().Universe(), finding));
    reporting::Selection elements;
    // Id 0 stands for no element. Group headings are made from a text alone, so their set stays
    // empty and ShowElements() ignores them.
    if (finding.element.id != 0) elements.insert(finding.element);
    for (reporting::ElementId join : finding.loop) elements.insert({ElementKind::join, join});
    line->setData(0, Qt::UserRole, QVariant::fromValue(elements));
    for (const IntegrityResultItem& child : finding.children) line->addChild(LineOf(child));
    return line;
}

// Adds what is new in the report, whose last group grows. Scrolls to the newest findings until the user
// selects one.
void IntegrityReportDialog::AddFindings(const IntegrityReport& untilNow) {
    QTreeWidget& results = *controls.results;
    const std::size_t known = std::size_t(results.topLevelItemCount() - (taskLine ? 1 : 0));
    // Starts at the last group that is shown, as it may have grown: with 3 known groups at index
    // 2, with none at index 0. Without max() the unsigned subtraction would wrap around.
    for (std::size_t i = std::max<std::size_t>(known, 1) - 1; i < untilNow.groups.size(); i++) {
        const IntegrityResultItem& group = untilNow.groups[i];
        // Inserts the heading alone. The loop below adds the findings, for new and old groups
        // alike.
        if (i >= known) results.insertTopLevelItem(int(i), LineOf({.text = group.text}));
        QTreeWidgetItem& shown = *results.topLevelItem(int(i));
        shown.setText(0, QString::fromStdString(group.text));
        // The number of lines shown is also the index of the first new finding: with 4 lines and 6
        // findings, those at 4 and 5 are added.
        for (std::size_t next = std::size_t(shown.childCount()); next < group.children.size(); next++)
            shown.addChild(LineOf(group.children[next]));
        shown.setExpanded(true);
    }
    if (!results.currentItem()) results.scrollToBottom();
}

void IntegrityReportDialog::Finish() {
    const IntegrityReport& report = run->Report();
    QTreeWidget& results = *controls.results;
    // Must come before AddFindings(), which takes the task line off its count of groups as long as
    // the pointer is set.
    delete std::exchange(taskLine, nullptr);
    // The run emits no findings on its last tick, so the final report can hold some that aren't in
    // the tree yet.
    AddFindings(report);
    const QTreeWidgetItem* current = results.currentItem();
    if (options.Count() > 1) results.collapseAll();
    // Selects the first heading, if there is one. As it has no elements, this moves nothing in the
    // other windows.
    if (!current) results.setCurrentItem(results.topLevelItem(0));
    if (current && current->parent()) results.scrollToItem(current);  // this also expands its group
    summary = report.isComplete ? QString::fromStdString(summaryOf("Integrity check", report.count))
                                : "The check isn't complete: see the list.";
    controls.state->setText(summary);
    if (report.hasNoDatabase) universe.Document().AccountWasRefused();
    ShowButtons();
    // Comes last, so that receivers find the tree, the summary and the buttons in their final
    // state.
    Q_EMIT finished();
}

void IntegrityReportDialog::ShowButtons() {
    controls.again->setEnabled(!IsRunning());
    controls.stop->setEnabled(IsRunning());
    // Print() reads the report of the run, which is ready once the run is over. Before the first
    // run the tree is empty, which keeps the button disabled while there is no run.
    controls.print->setEnabled(!IsRunning() && controls.results->topLevelItemCount() > 0);
}

// ---- The elements of the findings

void IntegrityReportDialog::ShowElements(const QTreeWidgetItem* line, bool opensThem) {
    auto elements = line ? line->data(0, Qt::UserRole).value<reporting::Selection>() : reporting::Selection();
    if (elements.empty()) return;
    // The universe can change while the report is open, so elements that were removed since the
    // check are dropped first.
    std::erase_if(elements, [&](auto element) { return !universe.Document().Universe().Exists(element); });
    // Putting back the summary also removes the message that an earlier line may have left.
    controls.state->setText(elements.empty() ? "This element no longer exists." : summary);
    if (elements.empty()) return;
    // A copy, because the set is moved away below while the id is still needed for EditJoin().
    const ElementReference element = *elements.begin();
    const bool isInStructure = element.kind == ElementKind::table || element.kind == ElementKind::join;
    const bool isJoin = element.kind == ElementKind::join && elements.size() == 1;  // several are a loop
    universe.Frame().Attempt([&] {
        if (isInStructure)
            ShowInStructure(std::move(elements));
        else
            ShowInClasses(element);
        if (!opensThem) return;
        if (!isInStructure) universe.Classes().Sheets().Open();
        if (!isJoin) return;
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
    // If this returns false, the tree keeps its mode and its selection.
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
