/*
 * Lets the user browse the tables of the database in a tree and insert the selected ones into the
 * structure. Load fills the tree and runs again for the refresh button; between these runs, a
 * change of the document's contents renews the marks of tables that the structure has. The button,
 * a double-click and the menu lead to the same insertion.
 */
#include "designeragent/windows/catalogue/table_browser_dialog.h"

#include <QMainWindow>
#include <QMenu>

#include "designeragent/windows/catalogue/catalogue_insertion.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

TableBrowserDialog::TableBrowserDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Table Browser"),
      universe(ofUniverse),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) MarkKnownTables();
      })) {
    controls.setupUi(this);
    DatabaseTree& tree = *controls.tables;
    // Asks the tree for its contents at each call, as Load replaces them.
    tree.read = [this](const std::vector<CatalogueTable>& tables) {
        return readColumns(universe, controls.tables->Contents(), tables);
    };
    tree.setContextMenuPolicy(Qt::CustomContextMenu);
    controls.insert->setEnabled(false);
    // Selected columns alone don't enable the button, since only whole tables are inserted.
    connect(&tree, &QTreeWidget::itemSelectionChanged, this,
            [this] { controls.insert->setEnabled(!controls.tables->ChosenTables().empty()); });
    connect(&tree, &QTreeWidget::itemDoubleClicked, this, &TableBrowserDialog::Insert);
    connect(&tree, &QTreeWidget::customContextMenuRequested, this, &TableBrowserDialog::ShowMenu);
    connect(controls.insert, &QPushButton::clicked, this, &TableBrowserDialog::Insert);
    connect(controls.refresh, &QPushButton::clicked, this, &TableBrowserDialog::Load);
}

bool TableBrowserDialog::Load() {
    DatabaseContents read;
    auto readTables = [&](const Universe& copy, Connection& connection) {
        read = DatabaseContents(copy, connection);
    };
    if (!tryToAskDatabase(universe, "Reading the tables of the database...", readTables)) return false;
    // The tree changes only after a successful read, so a failed refresh keeps the former tables.
    // Show gives every table the unmarked icon, so the marks have to come after it.
    controls.tables->Show(std::move(read));
    MarkKnownTables();
    if (controls.tables->Contents().tables.empty()) universe.Frame().Ask().ShowMessage(textAboutNoTables);
    return true;
}

void TableBrowserDialog::MarkKnownTables() {
    controls.tables->MarkTables([this](const std::string& name) {
        const Table* known = findSameTable(universe.Document().Universe(), name);
        // A name that leads to an alias leaves the table unmarked.
        return known && !(*known)->IsAlias();
    });
}

void TableBrowserDialog::Insert() {
    insertCatalogueTables(universe, controls.tables->Contents(), controls.tables->ChosenTables(), {});
}

void TableBrowserDialog::ShowMenu(const QPoint& place) {
    if (!controls.tables->itemAt(place)) return;
    QMenu menu(this);
    // A right that is neither hidden nor usable shows the entry, but disabled.
    if (controls.tables->ChosenValues() && rightToSeeValues() != RightLevel::hidden) {
        QAction* values = menu.addAction("Show &Values");
        values->setEnabled(rightToSeeValues() == RightLevel::usable);
        connect(values, &QAction::triggered, this, [this] { showChosenValues(universe, *controls.tables); });
    }
    QAction* insert = menu.addAction("&Insert");
    insert->setEnabled(controls.insert->isEnabled());
    connect(insert, &QAction::triggered, this, &TableBrowserDialog::Insert);
    // The place is relative to the viewport, not to the whole tree.
    menu.exec(controls.tables->viewport()->mapToGlobal(place));
}
