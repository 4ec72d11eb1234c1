/*
 * Sets up the wizard and supplies its pages with the tables and columns of the database.
 * ReadContents fetches the tables, FillCatalogue shows them in a tree, and ReadColumns adds the
 * columns of one table when they are first needed. Table items hold an index into contents.tables,
 * so a tree has to be filled again after ReadContents. Questions to the database run inside
 * Attempt, which shows their errors.
 */
#include "designeragent/windows/creation_wizard.h"

#include <QMainWindow>
#include <QTreeWidget>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/creation_pages.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_icons.h"

using namespace mavik;

static constexpr int tableRole = Qt::UserRole;  // the place of a table among those of the database

CreationWizard::CreationWizard(DesignerFrame& programFrame)
    : QWizard(&programFrame.Window()), frame(programFrame) {
    setWindowTitle("New Universe");
    setWizardStyle(ModernStyle);
    setMinimumSize(620, 460);
    // QWizard goes through the pages in the order in which they are added.
    addPage(new ConnectionPage(*this));
    addPage(new ClassesPage(*this));
    addPage(new MeasuresPage(*this));
    addPage(new SummaryPage(*this));
}

bool CreationWizard::ReadContents() {
    DatabaseContents read;
    bool isAnswered = false;
    // If the question throws, the move is skipped: contents stays as it was and isAnswered stays
    // false. A stop by the user gives false as well.
    frame.Attempt([&] {
        isAnswered = askDatabase(
            draft.Document(), "Reading the tables of the database...",
            [&](const Universe& copy, Connection& connection) { read = DatabaseContents(copy, connection); });
        contents = std::move(read);
    });
    return isAnswered;
}

void CreationWizard::FillCatalogue(QTreeWidget& tree) const {
    tree.clear();
    for (std::size_t i = 0; i < contents.tables.size(); i++) {
        auto* item =
            new QTreeWidgetItem(&tree, {QString::fromStdString(contents.NameOf(contents.tables[i]))});
        item->setData(0, tableRole, qulonglong(i));
        // The item has no children yet. The indicator is shown all the same, so that the user can
        // open the table.
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    }
    // The wizard gives the keyboard to a button of its own when it shows a page.
    QMetaObject::invokeMethod(
        &tree, [&tree] { tree.setFocus(); }, Qt::QueuedConnection);
}

static constexpr int columnTypeRole = Qt::UserRole + 1, columnKeyRole = Qt::UserRole + 2;

void CreationWizard::ReadColumns(QTreeWidgetItem& table) {
    // Columns have a parent and are passed over, as are tables that were read before. A table
    // still without children, for instance after a failure, is asked for again next time.
    if (table.parent() || table.childCount() > 0) return;
    const CatalogueTable& read = contents.tables[table.data(0, tableRole).toULongLong()];
    std::vector<TableColumn> columns;
    frame.Attempt([&] {
        askDatabase(
            draft.Document(), "Reading the columns of " + table.text(0) + "...",
            [&](const Universe&, Connection& connection) { columns = contents.ColumnsOf(read, connection); });
    });
    for (const TableColumn& column : columns) {
        auto* item = new QTreeWidgetItem(&table, {QString::fromStdString(column.name)});
        item->setData(0, columnTypeRole, int(column.type));
        item->setData(0, columnKeyRole, int(column.key));
        item->setIcon(0, columnIcon(column.key));
    }
}

DraftTable CreationWizard::TableOf(QTreeWidgetItem& item) {
    // A column stands for its whole table: the item of one column in "Orders" gives "Orders" with
    // all columns that were read.
    QTreeWidgetItem& table = item.parent() ? *item.parent() : item;
    ReadColumns(table);
    DraftTable result{table.text(0).toStdString(), {}};
    for (int i = 0; i < table.childCount(); i++) {
        const QTreeWidgetItem& column = *table.child(i);
        // The type and the key come back from the numbers that ReadColumns stored under the two
        // roles.
        result.columns.push_back({column.text(0).toStdString(),
                                  ColumnType(column.data(0, columnTypeRole).toInt()),
                                  ColumnKey(column.data(0, columnKeyRole).toInt())});
    }
    return result;
}

void CreationWizard::reject() {
    // The user is asked only when the draft has classes; a name and a connection alone are dropped
    // without a question.
    bool losesWork = draft.Universe().Classes().Count() > 0;
    if (!losesWork || frame.Ask().Confirm("Leave the wizard? What was made so far is lost.", "Leave"))
        QWizard::reject();
}
