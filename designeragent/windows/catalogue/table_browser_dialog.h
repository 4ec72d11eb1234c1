#pragma once

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/catalogue/ui_table_browser_dialog.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;

// Shows the tables of the database, from which they are inserted into the structure beside it.
class TableBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit TableBrowserDialog(UniverseWindows& ofUniverse);

    // Reads the tables. Returns false if that fails or the user stops it.
    bool Load();
    void Insert();

private:
    void MarkKnownTables();
    void ShowMenu(const QPoint& place);

    Ui::TableBrowserDialog controls;
    UniverseWindows& universe;
    Subscription subscription;
};
