#pragma once

#include <memory>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/values_model.h"

class EditedUniverse;
namespace Ui {
class ViewValuesDialog;
}

// Shows the first rows of a table or of one of its columns. It stays open beside the structure while the
// universe has the table.
class ViewValuesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ViewValuesDialog(EditedUniverse& ofUniverse, ValuesSource shownSource);  // of the database
    ViewValuesDialog(EditedUniverse& ofUniverse, reporting::ElementId shownTable, const std::string& column);
    ~ViewValuesDialog() override;

    // Asks the database. False: it refused, and the user knows why, or the user stopped it.
    bool Load();
    bool Show(const std::string& column);  // another one of the same table

private:
    void FollowTable();
    void ShowTitle();
    void FitColumns();

    std::unique_ptr<Ui::ViewValuesDialog> controls;
    EditedUniverse& universe;
    ValuesSource source;
    reporting::ElementId table = 0;  // 0: of the database alone
    ValuesModel model;
    Subscription subscription;
};
