#pragma once

#include <memory>

#include "designeragent/document/universe_document.h"
#include "designeragent/tables/alias_name.h"
#include "designeragent/windows/designer_dialog.h"

namespace Ui {
class AliasDialog;
}

// Asks for an alias for a table that the structure has already.
class AliasDialog : public DesignerDialog {
    Q_OBJECT

public:
    AliasDialog(QWidget* parent, const UniverseDocument& ofDocument, const QString& table,
                bool moreTablesFollow);
    ~AliasDialog() override;

    void accept() override;

    AliasAnswer answer;

private:
    std::unique_ptr<Ui::AliasDialog> controls;
    const UniverseDocument& document;
};
