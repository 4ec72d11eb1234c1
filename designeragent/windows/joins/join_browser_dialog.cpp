/*
 * Looks up possible joins between a set of tables in the database, lists them and adds the
 * selected ones to the universe. Load fills the joins, and a row of the list stands for the join
 * with the same index, so ListJoins has to follow each change of that vector. The selected rows go
 * through ShowSelected to the structure's canvas as a proposal. Insert doesn't touch the list of
 * joins itself: the document reports the change, and UniverseChanged drops what has become known.
 */
#include "designeragent/windows/joins/join_browser_dialog.h"

#include <QAction>
#include <QMainWindow>

#include "designeragent/joins/join_detection.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/structure/structure_pane.h"

using namespace reporting;

JoinBrowserDialog::JoinBrowserDialog(UniverseWindows& ofUniverse, std::vector<ElementId> searchedTables)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Join Browser"),
      universe(ofUniverse),
      tables(std::move(searchedTables)),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) UniverseChanged();
      })) {
    controls.setupUi(this);
    auto* insert = new QAction("&Insert", this);
    controls.joins->addAction(insert);
    connect(insert, &QAction::triggered, this, &JoinBrowserDialog::Insert);
    connect(controls.insert, &QPushButton::clicked, this, &JoinBrowserDialog::Insert);
    connect(controls.joins, &QTreeWidget::itemDoubleClicked, this, &JoinBrowserDialog::Insert);
    connect(controls.joins, &QTreeWidget::itemSelectionChanged, this, &JoinBrowserDialog::ShowSelected);
    connect(controls.refresh, &QPushButton::clicked, this, &JoinBrowserDialog::Load);
}

// Takes the proposal off the canvas, where it would otherwise outlast the dialog. The structure
// may be closed by then, so its pane can be null.
JoinBrowserDialog::~JoinBrowserDialog() {
    if (StructurePane* pane = universe.Structure()) pane->Canvas().Propose({});
}

bool JoinBrowserDialog::Load() {
    std::vector<JoinValues> found;
    // Refresh may come long after the dialog was opened, and tables can have been deleted
    // meanwhile.
    std::erase_if(tables, [&](ElementId id) { return !universe.Document().Universe().Tables().Find(id); });
    auto detect = [&](const Universe& copy, Connection& connection) {
        found = detectJoins(copy, connection, tables);
    };
    // The search fills a local vector, so a failed or stopped one leaves the former joins and
    // their rows as they were.
    if (!tryToAskDatabase(universe, "Looking for joins...", detect)) return false;
    auto isAmongThem = [this](const JoinEnd& end) { return std::ranges::count(tables, end.table) > 0; };
    // Among tables A and B a join A-B stays and A-C goes. A single table A keeps A-C, because
    // otherwise only joins of A with itself would be left.
    if (tables.size() > 1)
        std::erase_if(found,
                      [&](const JoinValues& join) { return !std::ranges::all_of(join.ends, isAmongThem); });
    joins = std::move(found);
    ListJoins();
    std::vector<std::size_t> selected;
    for (std::size_t row = 0; row < joins.size(); ++row) {
        if (!repeatsRows(joins[row])) selected.push_back(row);
    }
    selectRows(*controls.joins, selected);
    ShowSelected();
    return true;
}

void JoinBrowserDialog::ListJoins() {
    controls.joins->clear();
    QList<QTreeWidgetItem*> items;
    for (const JoinValues& join : joins) {
        std::string text = join.text;
        if (refersToOwnTable(join)) text += ", with an alias of the table";
        if (repeatsRows(join)) text += ", which repeats rows";
        items << new QTreeWidgetItem({QString::fromStdString(text)});
    }
    controls.joins->addTopLevelItems(items);
    controls.joinsLabel->setText(joins.empty() ? "The tables suggest no further joins."
                                               : "&Joins that the tables suggest:");
}

void JoinBrowserDialog::UniverseChanged() {
    std::size_t count = joins.size();
    leaveOutKnownJoins(universe.Document().Universe(), joins);
    // An unchanged count is taken as nothing removed. The list then isn't rebuilt, and the user's
    // selection survives unrelated edits.
    if (joins.size() == count) return;
    ListJoins();
    ShowSelected();
}

void JoinBrowserDialog::ShowSelected() {
    std::vector<JoinValues> selected;
    for (std::size_t row : selectedRows(*controls.joins)) selected.push_back(joins[row]);
    controls.insert->setEnabled(!selected.empty() && !universe.Document().isReadOnly);
    if (StructurePane* pane = universe.Structure()) pane->Canvas().Propose(std::move(selected));
}

void JoinBrowserDialog::Insert() {
    std::vector<std::size_t> rows = selectedRows(*controls.joins);
    if (rows.empty()) return;
    // Copied before the command runs, because its change notice can shorten the joins and make
    // these row numbers stale.
    std::vector<JoinValues> inserted;
    for (std::size_t row : rows) inserted.push_back(joins[row]);
    bool isInserted =
        universe.Run("Insert Joins", [&](Universe& changed) { changed.Select(addJoins(changed, inserted)); });
    // The inserted joins aren't listed any more.
    if (!isInserted) return;
    // Selects the row above the first inserted one: rows 3 and 5 lead to row 2, and row 0 stays 0.
    // The cast comes before the subtraction, since an unsigned 0 would wrap around.
    int before = std::max(int(rows.front()) - 1, 0);
    controls.joins->setCurrentItem(controls.joins->topLevelItem(before));
}
