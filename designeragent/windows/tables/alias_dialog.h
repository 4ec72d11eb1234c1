#pragma once

#include "designeragent/document/universe_document.h"
#include "designeragent/tables/alias_name.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/ui_alias_dialog.h"

// Asks for an alias for a table that the structure has already.
class AliasDialog : public DesignerDialog {
    Q_OBJECT

public:
    AliasDialog(QWidget* parent, const UniverseDocument& ofDocument, const QString& table,
                bool moreTablesFollow);

    void accept() override;

    AliasAnswer answer;

private:
    Ui::AliasDialog controls;
    const UniverseDocument& document;
};
