#pragma once

#include <memory>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"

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

    // Reads the tables. Returns false if that fails or the user stops it.
    bool Load();
    void Insert();
    void Drag();

private:
    void MarkKnownTables();
    void ShowMenu(const QPoint& place);

    std::unique_ptr<Ui::TableBrowserDialog> controls;
    UniverseWindows& universe;
    Subscription subscription;
};
