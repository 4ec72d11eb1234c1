/*
 * Puts the connection list, with all its commands enabled for managing, above a Close button.
 */
#include "designeragent/windows/connections/connection_manager_dialog.h"

#include <QDialogButtonBox>
#include <QVBoxLayout>

#include "designeragent/windows/connections/connection_choice.h"

namespace reporting {

ConnectionManagerDialog::ConnectionManagerDialog(QWidget* parent, ConnectionManager& manager,
                                                 const NamedConnection* selected)
    : DesignerDialog(parent, "Dsgn Connections") {
    setWindowTitle("Connections");
    // Created without a parent: adding it to the dialog's layout makes the dialog its owner, which
    // deletes it.
    auto* choice = new ConnectionChoice(manager, selected);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(choice);
    choice->ManageAll();
    rows->addWidget(new QDialogButtonBox(QDialogButtonBox::Close));
    resize(480, 320);
}

}  // namespace reporting
