#pragma once

#include <memory>
#include <vector>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"

class QTreeWidgetItem;
class UniverseWindows;
namespace Ui {
class TableBrowserDialog;
}

// Shows the tables of the database, from which they are inserted into the structure beside it.
class TableBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit TableBrowserDialog(UniverseWindows& ofUniverse);
    ~TableBrowserDialog() override;

    // Asks the database. False: it can't be read, and the user knows why, or the user stopped it.
    bool Load();
    std::vector<mavik::CatalogueTable> SelectedTables() const;  // each once; an owner stands for all of his
    void Insert();
    void DragToStructure();

private:
    enum Kind { qualifier, owner, table, column };
    static constexpr int kindRole = Qt::UserRole, tableRole = Qt::UserRole + 1;

    void FillTree();
    QTreeWidgetItem* AddItem(QTreeWidgetItem* parent, Kind kind, const std::string& name);
    QTreeWidgetItem* ParentOf(const mavik::CatalogueTable& listed);
    void LoadColumns(QTreeWidgetItem& ofTable);
    void MarkKnownTables();
    void ShowMenu(const QPoint& place);
    void ShowValues(const QTreeWidgetItem& item);

    std::unique_ptr<Ui::TableBrowserDialog> controls;
    UniverseWindows& universe;
    DatabaseContents contents;
    std::vector<QTreeWidgetItem*> tableItems;                                // in the order of the contents
    std::map<std::pair<std::string, std::string>, QTreeWidgetItem*> groups;  // qualifiers and their owners
    Subscription subscription;
};
