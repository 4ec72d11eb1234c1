#pragma once

#include <QTreeWidget>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/tables/database_values.h"

class EditedUniverse;

// The tables of a database below their owners. The columns of a table are read when it is expanded.
class DatabaseTree : public QTreeWidget {
    Q_OBJECT

public:
    explicit DatabaseTree(QWidget* parent = nullptr);

    using Columns = std::vector<reporting::TableColumn>;
    // Reads the columns of tables from the database. Tables that can't be read are missing in the result.
    std::function<std::map<reporting::CatalogueTable, Columns>(const std::vector<reporting::CatalogueTable>&)>
        read;

    void Show(DatabaseContents shown);
    const DatabaseContents& Contents() const { return contents; }
    void MarkTables(const std::function<bool(const std::string& name)>& isKnown);

    bool takesAllOwners = false;  // a selected qualifier stands for all of its tables
    struct Choice {
        reporting::CatalogueTable table{};
        std::set<std::size_t> columns{};  // by index; empty: the whole table
    };
    // A selected owner stands for all of its tables.
    std::vector<Choice> Chosen() const;
    std::vector<reporting::CatalogueTable> ChosenTables() const;  // whole tables alone
    std::vector<Choice> ChosenColumns() const;  // also of tables that are selected themselves
    // The selected table or column; nothing: none is selected, or several are.
    std::optional<ValuesSource> ChosenValues() const;

    // Reads the columns that aren't known yet.
    void ReadColumns(const std::vector<reporting::CatalogueTable>& tables);
    const Columns* ColumnsOf(const reporting::CatalogueTable& table) const;  // null: not read yet

protected:
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction; }
    QMimeData* mimeData(const QList<QTreeWidgetItem*>& dragged) const override;  // whole tables

private:
    QTreeWidgetItem* AddItem(QTreeWidgetItem* parent, const std::string& name, const QIcon& icon);
    QTreeWidgetItem* ParentOf(const reporting::CatalogueTable& table);
    void ShowColumns(QTreeWidgetItem& ofTable);

    DatabaseContents contents;
    std::vector<QTreeWidgetItem*> tableItems;                                // in the order of the contents
    std::map<std::pair<std::string, std::string>, QTreeWidgetItem*> groups;  // qualifiers and their owners
    std::map<reporting::CatalogueTable, Columns> known;
};

// For DatabaseTree::read. Shows a message about tables that can't be read.
std::map<reporting::CatalogueTable, DatabaseTree::Columns> readColumns(
    EditedUniverse& universe, const DatabaseContents& contents,
    const std::vector<reporting::CatalogueTable>& tables);

void showChosenValues(EditedUniverse& universe, const DatabaseTree& tree);
