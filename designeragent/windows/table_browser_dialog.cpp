/*
 * Fills a tree with the qualifiers, owners and tables read from the database and hands the
 * selected tables on for insertion. Load reads the contents and FillTree builds the items from
 * them; the columns of a table are read later, when its item is opened. A table item carries its
 * index into contents.tables, by which the other methods get back from the item to the table, so
 * the contents and the tree have to be replaced together. Button, double click, menu and drag all
 * end in the same InsertTables call. When the contents of the document change, the table icons are
 * brought up to date.
 */
#include "designeragent/windows/table_browser_dialog.h"

#include <QMainWindow>
#include <QMenu>
#include <set>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/structure_pane.h"
#include "designeragent/windows/table_drop.h"
#include "designeragent/windows/ui_table_browser_dialog.h"
#include "designeragent/windows/view_values_dialog.h"

using namespace mavik;

TableBrowserDialog::TableBrowserDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Table Browser"),
      controls(std::make_unique<Ui::TableBrowserDialog>()),
      universe(ofUniverse),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) MarkKnownTables();
      })) {
    controls->setupUi(this);
    DraggableTree& tree = *controls->tables;
    tree.setContextMenuPolicy(Qt::CustomContextMenu);
    controls->insert->setEnabled(false);
    connect(&tree, &QTreeWidget::itemSelectionChanged, this,
            [this] { controls->insert->setEnabled(!SelectedTables().empty()); });
    connect(&tree, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) { LoadColumns(*item); });
    connect(&tree, &QTreeWidget::itemDoubleClicked, this, &TableBrowserDialog::Insert);
    connect(&tree, &QTreeWidget::customContextMenuRequested, this, &TableBrowserDialog::ShowMenu);
    connect(&tree, &DraggableTree::dragStarted, this, &TableBrowserDialog::DragToStructure);
    connect(controls->insert, &QPushButton::clicked, this, &TableBrowserDialog::Insert);
    connect(controls->refresh, &QPushButton::clicked, this, &TableBrowserDialog::Load);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &TableBrowserDialog::reject);
}

TableBrowserDialog::~TableBrowserDialog() = default;

// ---- The tree

bool TableBrowserDialog::Load() {
    // Reads into a local first: if the question fails or is stopped, the old contents stay, and
    // with them the indices that the items of the present tree hold.
    DatabaseContents read;
    bool isAnswered = false;
    bool isAllowed = universe.Frame().Attempt([&] {
        isAnswered = askDatabase(
            universe, "Reading the tables of the database...",
            [&](const Universe& copy, Connection& connection) { read = DatabaseContents(copy, connection); });
    });
    if (!isAllowed || !isAnswered) return false;
    contents = std::move(read);
    FillTree();
    return true;
}

void TableBrowserDialog::FillTree() {
    // Clearing the tree deletes its items, so the pointers in tableItems and groups have to go as
    // well. Otherwise ParentOf would find a deleted item and hang new tables below it.
    controls->tables->clear();
    tableItems.clear();
    groups.clear();
    for (std::size_t i = 0; i < contents.tables.size(); i++) {
        QTreeWidgetItem* item =
            AddItem(ParentOf(contents.tables[i]), table, contents.LabelOf(contents.tables[i]));
        item->setData(0, tableRole, qulonglong(i));
        // A new table item has no children yet. The forced indicator lets the user open it, which
        // is what makes LoadColumns run.
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
        tableItems.push_back(item);
    }
    // What the connection uses, or all there is, lies open.
    for (const auto& [names, item] : groups) {
        // With an owner SALES in the contents, the group of SALES opens and that of HR stays
        // closed, unless there are only one or two groups, which all open. Qualifiers count as
        // groups, too: one qualifier with two owners makes three.
        bool isUsed = names.second.empty() || names.second == contents.owner;
        item->setExpanded(isUsed || groups.size() < 3);
    }
    MarkKnownTables();
}

QTreeWidgetItem* TableBrowserDialog::AddItem(QTreeWidgetItem* parent, Kind kind, const std::string& name) {
    auto* item = new QTreeWidgetItem(parent ? parent : controls->tables->invisibleRootItem());
    item->setText(0, QString::fromStdString(name));
    item->setData(0, kindRole, kind);
    if (kind == qualifier || kind == owner) item->setIcon(0, ownerIcon());
    return item;
}

// The owner, the qualifier where there are no owners, or null.
QTreeWidgetItem* TableBrowserDialog::ParentOf(const CatalogueTable& listed) {
    QTreeWidgetItem* parent = nullptr;
    if (!listed.qualifier.empty()) {
        // Looking up a new key puts a null pointer into the map. As known is a reference to that
        // entry, the assignment below stores the new item, and the next table with the same names
        // finds it instead of making a second group.
        QTreeWidgetItem*& known = groups[{listed.qualifier, ""}];
        if (!known) known = AddItem(nullptr, qualifier, listed.qualifier);
        parent = known;
    }
    // A table with neither owner nor qualifier gets null here, which AddItem turns into a place at
    // the top level.
    if (listed.owner.empty()) return parent;
    QTreeWidgetItem*& known = groups[{listed.qualifier, listed.owner}];
    if (!known) known = AddItem(parent, owner, listed.owner);
    return known;
}

void TableBrowserDialog::LoadColumns(QTreeWidgetItem& ofTable) {
    // Groups emit itemExpanded as well but have no columns to read. A table that has children was
    // read before and isn't asked for again until Load builds a new tree.
    if (ofTable.data(0, kindRole).toInt() != table || ofTable.childCount() > 0) return;
    const CatalogueTable listed = contents.tables[ofTable.data(0, tableRole).toULongLong()];
    std::vector<TableColumn> columns;
    universe.Frame().Attempt([&] {
        askDatabase(universe, "Reading the columns of " + ofTable.text(0) + "...",
                    [&](const Universe&, Connection& connection) {
                        columns = contents.ColumnsOf(listed, connection);
                    });
    });
    for (const TableColumn& read : columns)
        AddItem(&ofTable, column, read.name)->setIcon(0, columnIcon(read.key));
    // Closes the item when nothing was read, so that opening it again emits itemExpanded and
    // repeats the question.
    if (columns.empty()) ofTable.setExpanded(false);
}

void TableBrowserDialog::MarkKnownTables() {
    for (std::size_t i = 0; i < tableItems.size(); i++) {
        bool isKnown = universe.Document().Universe().FindTable(contents.NameOf(contents.tables[i]));
        // Sets an icon only where its key differs, which spares the unchanged items an update
        // after each change of the document.
        if (tableItems[i]->icon(0).cacheKey() != tableIcon(isKnown).cacheKey())
            tableItems[i]->setIcon(0, tableIcon(isKnown));
    }
}

// ---- What is selected

std::vector<CatalogueTable> TableBrowserDialog::SelectedTables() const {
    // The set drops duplicates and sorts by place. If an owner with the tables 4 and 5 is selected
    // together with table 5, the result is 4, 5, in the order of the contents.
    std::set<std::size_t> places;
    std::function<void(const QTreeWidgetItem&)> add = [&](const QTreeWidgetItem& item) {
        int kind = item.data(0, kindRole).toInt();
        if (kind == table) places.insert(item.data(0, tableRole).toULongLong());
        // A qualifier that holds owners adds nothing, as selecting it would otherwise take in the
        // tables of all its owners. A qualifier with tables directly below it stands for those
        // tables. A selected column adds nothing either, so it doesn't enable the insert button.
        bool holdsOwners = item.childCount() > 0 && item.child(0)->data(0, kindRole).toInt() == owner;
        if (kind == table || kind == column || holdsOwners) return;
        for (int i = 0; i < item.childCount(); i++) add(*item.child(i));
    };
    for (const QTreeWidgetItem* item : controls->tables->selectedItems()) add(*item);
    std::vector<CatalogueTable> tables;
    for (std::size_t place : places) tables.push_back(contents.tables[place]);
    return tables;
}

void TableBrowserDialog::Insert() {
    universe.Dialogs().InsertTables(contents, SelectedTables(), std::nullopt);
}

void TableBrowserDialog::DragToStructure() {
    StructurePane* pane = universe.Structure();
    std::vector<CatalogueTable> tables = SelectedTables();
    // A drag of columns alone yields no tables and ends here, as does a drag while there is no
    // structure pane to drop on.
    if (!pane || tables.empty()) return;
    QStringList names;
    for (const CatalogueTable& dragged : tables) names << QString::fromStdString(contents.NameOf(dragged));
    std::optional<GridPoint> place = TableDrop(pane).Run(names.join(", "));
    if (place) universe.Dialogs().InsertTables(contents, tables, place);
}

void TableBrowserDialog::ShowMenu(const QPoint& place) {
    QTreeWidgetItem* item = controls->tables->itemAt(place);
    if (!item) return;
    int kind = item->data(0, kindRole).toInt();
    QMenu menu(this);
    bool isOne = (kind == table || kind == column) && controls->tables->selectedItems().size() == 1;
    // A hidden right leaves the command out altogether; one that is neither hidden nor usable
    // shows it disabled.
    if (isOne && rightToSeeValues() != RightLevel::hidden) {
        QAction* values = menu.addAction("Show &Values");
        values->setEnabled(rightToSeeValues() == RightLevel::usable);
        connect(values, &QAction::triggered, this, [this, item] { ShowValues(*item); });
    }
    QAction* insert = menu.addAction("&Insert");
    // The button already follows the selection through itemSelectionChanged, so its state also
    // tells whether there is a table to insert.
    insert->setEnabled(controls->insert->isEnabled());
    connect(insert, &QAction::triggered, this, &TableBrowserDialog::Insert);
    menu.exec(controls->tables->viewport()->mapToGlobal(place));
}

void TableBrowserDialog::ShowValues(const QTreeWidgetItem& item) {
    bool isColumn = item.data(0, kindRole).toInt() == column;
    // Only table items carry an index into the contents. Columns lie directly below their table,
    // so the parent of a column supplies it.
    const QTreeWidgetItem& ofTable = isColumn ? *item.parent() : item;
    std::string name = contents.NameOf(contents.tables[ofTable.data(0, tableRole).toULongLong()]);
    ViewValuesDialog values(universe, {name, isColumn ? item.text(0).toStdString() : ""});
    if (values.Load()) values.exec();
}
