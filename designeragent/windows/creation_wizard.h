#pragma once

#include <QWizard>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/wizard/universe_draft.h"

class DesignerFrame;
class QTreeWidget;
class QTreeWidgetItem;

// Makes a universe of the tables of a database: its name and connection, classes of tables and columns,
// measures, and in the end the joins. Nothing is written before the user saves the universe.
class CreationWizard : public QWizard {
    Q_OBJECT

public:
    explicit CreationWizard(DesignerFrame& programFrame);

    UniverseDraft draft;
    DesignerFrame& frame;

    // Asks the database for its tables. False: the user knows why there are none.
    bool ReadContents();
    // The tables, whose columns are read when one is opened. Each item is a table or a column of it.
    void FillCatalogue(QTreeWidget& tree) const;
    DraftTable TableOf(QTreeWidgetItem& item);
    void ReadColumns(QTreeWidgetItem& table);

    void reject() override;  // asks first when something would be lost

private:
    DatabaseContents contents;
};
