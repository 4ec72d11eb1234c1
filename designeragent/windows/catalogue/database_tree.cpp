/*
 * Shows the tables of a database in a tree below their qualifiers and owners, and tells what is
 * selected in it. Show builds the items from the contents and gives each table item its index
 * there, by which expanding, dragging and the selection find the table again. Columns come late:
 * expanding a table calls the read function, which must be set before, and the answer is kept
 * until Show runs again. The two functions at the end tie the tree to a universe: one asks its
 * database for columns, the other shows the values of what is selected.
 */
#include "designeragent/windows/catalogue/database_tree.h"

#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/tables/view_values_dialog.h"

using namespace reporting;

static constexpr int tableRole = Qt::UserRole;  // the index of a table in the contents; only tables have it

static bool isTable(const QTreeWidgetItem& item) {
    return item.data(0, tableRole).isValid();
}

DatabaseTree::DatabaseTree(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // a double-click inserts
    setDragEnabled(true);
    connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) { ShowColumns(*item); });
}

// ---- What it shows

void DatabaseTree::Show(DatabaseContents shown) {
    // Clearing the tree deletes its items, so the pointers kept to them have to go too. Known
    // columns go as well, as the new contents may come from a changed database.
    clear();
    tableItems.clear();
    groups.clear();
    known.clear();
    contents = std::move(shown);
    for (std::size_t i = 0; i < contents.tables.size(); i++) {
        const CatalogueTable& table = contents.tables[i];
        QTreeWidgetItem* item = AddItem(ParentOf(table), contents.LabelOf(table), tableIcon(false));
        item->setData(0, tableRole, qulonglong(i));
        // A table has no child items until its columns are read, so it needs the indicator to be
        // expandable at all.
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
        tableItems.push_back(item);
    }
    // Expands the owner that the connection uses, or the only one. Others may hold the server's system
    // tables.
    const bool isSingle = topLevelItemCount() == 1 && groups.size() < 3;
    for (const auto& [names, item] : groups) {
        // An empty name fits any connection. With the qualifier "sales" and the schema "dbo" in
        // use, the groups (sales, "") and (sales, dbo) are expanded, but (sales, guest) isn't.
        bool isUsed = (names.first.empty() || names.first == contents.qualifier) &&
                      (names.second.empty() || names.second == contents.schema);
        item->setExpanded(isUsed || isSingle);
    }
}

QTreeWidgetItem* DatabaseTree::AddItem(QTreeWidgetItem* parent, const std::string& name, const QIcon& icon) {
    auto* item = new QTreeWidgetItem(parent ? parent : invisibleRootItem(), {QString::fromStdString(name)});
    item->setIcon(0, icon);
    return item;
}

// The item of the table's owner, or of its qualifier if it has no owner. Null: it has neither.
QTreeWidgetItem* DatabaseTree::ParentOf(const CatalogueTable& table) {
    QTreeWidgetItem* parent = nullptr;
    if (!table.qualifier.empty()) {
        // The empty owner makes this the key of the qualifier itself. A new entry starts as null,
        // so the first table of a group creates its item and later ones share it.
        QTreeWidgetItem*& group = groups[{table.qualifier, ""}];
        if (!group) group = AddItem(nullptr, table.qualifier, ownerIcon());
        parent = group;
    }
    if (table.owner.empty()) return parent;
    QTreeWidgetItem*& group = groups[{table.qualifier, table.owner}];
    if (!group) group = AddItem(parent, table.owner, ownerIcon());
    return group;
}

void DatabaseTree::MarkTables(const std::function<bool(const std::string& name)>& isKnown) {
    for (std::size_t i = 0; i < tableItems.size(); i++) {
        QIcon icon = tableIcon(isKnown(contents.NameOf(contents.tables[i])));
        if (tableItems[i]->icon(0).cacheKey() != icon.cacheKey()) tableItems[i]->setIcon(0, icon);
    }
}

// The dragged items are ignored in favour of the selection, as a selected owner stands for its
// tables and single columns are left out.
QMimeData* DatabaseTree::mimeData(const QList<QTreeWidgetItem*>&) const {
    return new TableData(contents, ChosenTables());
}

// ---- Columns

void DatabaseTree::ReadColumns(const std::vector<CatalogueTable>& tables) {
    std::vector<CatalogueTable> unknown;
    for (const CatalogueTable& table : tables) {
        if (!known.contains(table)) unknown.push_back(table);
    }
    // Tables that couldn't be read don't get among the known ones, so the next call asks for them
    // again.
    if (!unknown.empty()) known.merge(read(unknown));
}

// The pointer leads into the known columns and holds until Show clears them; reading more columns
// doesn't move it.
const DatabaseTree::Columns* DatabaseTree::ColumnsOf(const CatalogueTable& table) const {
    auto found = known.find(table);
    return found == known.end() ? nullptr : &found->second;
}

void DatabaseTree::ShowColumns(QTreeWidgetItem& ofTable) {
    if (!isTable(ofTable) || ofTable.childCount() > 0) return;
    const CatalogueTable& table = contents.tables[ofTable.data(0, tableRole).toULongLong()];
    ReadColumns({table});
    if (const Columns* columns = ColumnsOf(table)) {
        for (const TableColumn& column : *columns) AddItem(&ofTable, column.name, columnIcon(column.key));
    }
    // Without columns the item closes again, so that expanding it once more repeats the attempt.
    if (ofTable.childCount() == 0) ofTable.setExpanded(false);
}

// ---- What is selected

std::vector<DatabaseTree::Choice> DatabaseTree::Chosen() const {
    std::map<std::size_t, std::set<std::size_t>> columnsOf;  // by the index of their table
    std::set<std::size_t> whole;
    std::function<void(QTreeWidgetItem&)> add = [&](QTreeWidgetItem& item) {
        if (isTable(item)) {
            whole.insert(item.data(0, tableRole).toULongLong());
        } else if (item.parent() && isTable(*item.parent())) {
            columnsOf[item.parent()->data(0, tableRole).toULongLong()].insert(
                std::size_t(item.parent()->indexOfChild(&item)));
        } else if (takesAllOwners || (item.childCount() > 0 && isTable(*item.child(0)))) {
            // An item whose first child is an owner gets here only if takesAllOwners is set.
            for (int i = 0; i < item.childCount(); i++) add(*item.child(i));
        }
    };
    for (QTreeWidgetItem* item : selectedItems()) add(*item);
    // An empty set means the whole table, so a selected table overrides its selected columns:
    // table 2 with its column 0 gives {2: {}}.
    for (std::size_t table : whole) columnsOf[table].clear();
    std::vector<Choice> chosen;
    for (auto& [table, columns] : columnsOf) chosen.push_back({contents.tables[table], std::move(columns)});
    return chosen;
}

std::vector<CatalogueTable> DatabaseTree::ChosenTables() const {
    std::vector<CatalogueTable> tables;
    for (Choice& choice : Chosen()) {
        if (choice.columns.empty()) tables.push_back(std::move(choice.table));
    }
    return tables;
}

std::vector<DatabaseTree::Choice> DatabaseTree::ChosenColumns() const {
    std::map<std::size_t, std::set<std::size_t>> columnsOf;  // by the index of their table
    for (QTreeWidgetItem* item : selectedItems()) {
        QTreeWidgetItem* parent = item->parent();
        if (parent && isTable(*parent))
            columnsOf[parent->data(0, tableRole).toULongLong()].insert(
                std::size_t(parent->indexOfChild(item)));
    }
    std::vector<Choice> chosen;
    for (auto& [table, columns] : columnsOf) chosen.push_back({contents.tables[table], std::move(columns)});
    return chosen;
}

std::optional<ValuesSource> DatabaseTree::ChosenValues() const {
    std::vector<Choice> chosen = Chosen();
    // Both counts are needed: two columns of one table make one choice from two items, and one
    // owner can make many choices from one item.
    if (selectedItems().size() != 1 || chosen.size() != 1) return std::nullopt;
    const QTreeWidgetItem& item = *selectedItems()[0];
    if (!isTable(item) && chosen[0].columns.empty()) return std::nullopt;  // an owner with one table
    return ValuesSource{.table = contents.NameOf(chosen[0].table),
                        .column = isTable(item) ? "" : item.text(0).toStdString()};
}

std::map<CatalogueTable, DatabaseTree::Columns> readColumns(EditedUniverse& universe,
                                                            const DatabaseContents& contents,
                                                            const std::vector<CatalogueTable>& tables) {
    std::vector<DatabaseTree::Columns> read;
    std::vector<std::string> faults;
    auto readAll = [&](const Universe&, Connection& connection) {
        read = contents.ColumnsOfEach(tables, connection, &faults);
    };
    if (!tryToAskDatabase(universe, "Reading columns...", readAll)) return {};
    if (!faults.empty()) universe.Frame().Ask().ShowMessage(textAboutFaults(faults));
    std::map<CatalogueTable, DatabaseTree::Columns> columns;
    // The answers are in the order of the tables asked for. A table with an empty answer is left
    // out, which the tree takes as not read.
    for (std::size_t i = 0; i < read.size(); i++) {
        if (!read[i].empty()) columns[tables[i]] = std::move(read[i]);
    }
    return columns;
}

void showChosenValues(EditedUniverse& universe, const DatabaseTree& tree) {
    std::optional<ValuesSource> source = tree.ChosenValues();
    if (!source) return;
    source->names = universe.Document().databaseCan.names;
    ViewValuesDialog values(universe, *source);
    if (values.Load()) values.exec();
}
