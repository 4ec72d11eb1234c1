/*
 * Runs the integrity check in a worker thread and lists its findings in a tree that leads to their
 * elements. Start gives the worker a snapshot and a connection, and the report comes back through
 * the event loop to Show, which runs in the pane's thread. Both threads share `isStopped`, which
 * the check asks through `goesOn`, and `connection`, which Cancel interrupts. The worker must be
 * joined before the connection is closed or the pane is destroyed.
 */
#include "designeragent/windows/integrity_pane.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "designeragent/windows/universe_windows.h"

namespace {

// The elements of a finding, as the data of its item: kind and id in turn.
QVariantList elementsOf(const Finding& finding) {
    // A finding on table 7 with a loop of joins 3 and 4 gives six entries: table, 7, join, 3,
    // join, 4. Id 0 means that the finding has no element of its own.
    QVariantList elements;
    if (finding.element.id != 0) elements << int(finding.element.kind) << finding.element.id;
    for (mavik::ElementId join : finding.loop) elements << int(mavik::ElementKind::join) << join;
    return elements;
}

mavik::Selection selectionOf(const QTreeWidgetItem& item) {
    mavik::Selection selection;
    QVariantList elements = item.data(0, Qt::UserRole).toList();
    // Reads the pairs that elementsOf wrote. An item without data gives an empty selection.
    for (int i = 0; i + 1 < elements.size(); i += 2)
        selection.insert({mavik::ElementKind(elements[i].toInt()), elements[i + 1].toUInt()});
    return selection;
}

}  // namespace

IntegrityPane::IntegrityPane(UniverseWindows& ofUniverse)
    : DesignerPane(ofUniverse),
      results(new QTreeWidget),
      state(new QLabel),
      again(new QPushButton("Check &Again")),
      stop(new QPushButton("S&top")) {
    results->setHeaderHidden(true);
    results->setUniformRowHeights(true);
    results->setAccessibleName("Findings");
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(again);
    buttons->addWidget(stop);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(results);
    layout->addWidget(state);
    layout->addLayout(buttons);
    setFocusProxy(results);
    setMinimumSize(260, 200);
    connect(again, &QPushButton::clicked, this, [this] { universe.Frame().Attempt([this] { Start(); }); });
    // Only asks the worker to end and doesn't wait, so the window stays responsive. The report
    // still arrives, and Show joins the thread and resets the buttons.
    connect(stop, &QPushButton::clicked, this, [this] {
        isStopped = true;
        connection->Cancel();
    });
    connect(results, &QTreeWidget::currentItemChanged, this, &IntegrityPane::SelectElementOf);
    connect(results, &QTreeWidget::itemActivated, this, &IntegrityPane::ShowElementOf);
}

IntegrityPane::~IntegrityPane() {
    // Destroying a thread that is still joinable would end the program.
    Stop();
}

void IntegrityPane::SetActive(bool) {}

void IntegrityPane::Stop() {
    if (!worker.joinable()) return;
    // The flag is set before Cancel, so that the check already finds it when the interrupted call
    // returns.
    isStopped = true;
    connection->Cancel();
    worker.join();
}

void IntegrityPane::Start() {
    Stop();
    isStopped = false;
    results->clear();
    state->setText("Checking...");
    again->setEnabled(false);
    stop->setEnabled(true);
    const UniverseDocument& document = universe.Document();
    connection = document.Connect();
    // The snapshot is taken in the capture, still in the calling thread. The worker then checks
    // its own copy, so the user can go on editing the universe.
    worker = std::thread([this, snapshot = document.Universe().TakeSnapshot()] {
        mavik::Universe copy;
        copy.Restore(snapshot);
        auto goesOn = [this](const std::string&) { return !isStopped; };
        IntegrityReport report = checkIntegrity(copy, *connection, {}, goesOn);
        QMetaObject::invokeMethod(this, [this, report = std::move(report)] { Show(report); });
    });
}

void IntegrityPane::Show(const IntegrityReport& report) {
    // Posting the report is the worker's last step, so this wait is short. The connection may be
    // closed only after it.
    worker.join();
    connection->Close();
    AddItems(results->invisibleRootItem(), report.groups);
    results->expandAll();
    std::string summary = summaryOf("Integrity check", report.count);
    if (!report.isComplete) summary = "The check isn't complete: see the list.";
    state->setText(QString::fromStdString(summary));
    again->setEnabled(true);
    stop->setEnabled(false);
    Q_EMIT finished();
}

void IntegrityPane::AddItems(QTreeWidgetItem* parent, const std::vector<Finding>& findings) {
    for (const Finding& finding : findings) {
        auto* item = new QTreeWidgetItem(parent, {QString::fromStdString(finding.text)});
        item->setData(0, Qt::UserRole, elementsOf(finding));
        AddItems(item, finding.children);
    }
}

void IntegrityPane::SelectElementOf(QTreeWidgetItem* item) {
    // Qt reports a null item when the list is cleared, as Start does.
    if (!item) return;
    mavik::Selection selection = selectionOf(*item);
    if (selection.empty()) return;
    // Elements may have been deleted since the snapshot. Of a loop of three joins with one
    // deleted, the other two are selected.
    std::erase_if(selection, [&](auto element) { return !universe.Document().Universe().Exists(element); });
    state->setText(selection.empty() ? "This element no longer exists." : "");
    if (!selection.empty()) universe.Document().Select(std::move(selection));
}

void IntegrityPane::ShowElementOf(QTreeWidgetItem* item) {
    mavik::Selection selection = selectionOf(*item);
    if (selection.empty()) return;
    // The first element decides for all. Nothing is selected here, as SelectElementOf did that
    // when the item became current.
    mavik::ElementKind kind = selection.begin()->kind;
    if (kind == mavik::ElementKind::table || kind == mavik::ElementKind::join) {
        universe.commands.Execute(DesignerCommand::showStructure);
    } else {
        universe.Show();
    }
}
