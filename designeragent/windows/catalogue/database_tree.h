#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/tables/database_values.h"
#include "designeragent/windows/draggable_tree.h"

class EditedUniverse;

// The tables of a database below their owners. The columns of a table are read when somebody looks into it.
class DatabaseTree : public DraggableTree {
    Q_OBJECT

public:
    explicit DatabaseTree(QWidget* parent = nullptr);

    using Columns = std::vector<reporting::TableColumn>;
    // Asks the database for the columns of tables. Those that can't be read are missing in the answer.
    std::function<std::map<reporting::CatalogueTable, Columns>(const std::vector<reporting::CatalogueTable>&)>
        read;

    void Show(DatabaseContents shown);
    const DatabaseContents& Contents() const { return contents; }
    void MarkTables(const std::function<bool(const std::string& name)>& isKnown);

    bool takesAllOwners = false;  // of a selected qualifier, which else stands for no tables
    struct Choice {
        reporting::CatalogueTable table{};
        std::set<std::size_t> columns{};  // by their places; none: the table as a whole
    };
    // An owner stands for all of his tables.
    std::vector<Choice> Chosen() const;
    std::vector<reporting::CatalogueTable> ChosenTables() const;  // as a whole
    std::vector<Choice> ChosenColumns() const;  // one by one, also when their table is selected as well
    // The only selected table or column; nothing: there is none, or there are more.
    std::optional<ValuesSource> ChosenValues() const;

    // Reads what isn't known yet.
    void ReadColumns(const std::vector<reporting::CatalogueTable>& tables);
    const Columns* ColumnsOf(const reporting::CatalogueTable& table) const;  // null: they aren't read

private:
    QTreeWidgetItem* AddItem(QTreeWidgetItem* parent, const std::string& name, const QIcon& icon);
    QTreeWidgetItem* ParentOf(const reporting::CatalogueTable& table);
    void ShowColumns(QTreeWidgetItem& ofTable);

    DatabaseContents contents;
    std::vector<QTreeWidgetItem*> tableItems;                                // in the order of the contents
    std::map<std::pair<std::string, std::string>, QTreeWidgetItem*> groups;  // qualifiers and their owners
    std::map<reporting::CatalogueTable, Columns> known;
};

// For DatabaseTree::read. When it fails, the user knows why.
std::map<reporting::CatalogueTable, DatabaseTree::Columns> readColumns(
    EditedUniverse& universe, const DatabaseContents& contents,
    const std::vector<reporting::CatalogueTable>& tables);

void showChosenValues(EditedUniverse& universe, const DatabaseTree& tree);
