#pragma once

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/ui_view_values_dialog.h"
#include "designeragent/windows/tables/values_model.h"

class EditedUniverse;

// Shows the first rows of a table or of one of its columns. It stays open beside the structure, and closes
// when the table is deleted.
class ViewValuesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ViewValuesDialog(EditedUniverse& ofUniverse, ValuesSource shownSource);  // the universe may lack it
    ViewValuesDialog(EditedUniverse& ofUniverse, reporting::ElementId shownTable, const std::string& column);

    // Reads the values. Returns false if that fails or the user stops it.
    bool Load();
    bool Show(const std::string& column);  // of the same table; empty: all columns

private:
    void UniverseChanged();
    void ShowTitle();
    void FitColumns();

    Ui::ViewValuesDialog controls;
    EditedUniverse& universe;
    ValuesSource source;
    reporting::ElementId table = 0;  // 0: shown from the database alone
    ValuesModel model;
    Subscription subscription;
};
