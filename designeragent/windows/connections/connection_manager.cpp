/*
 * Opens the dialogs for the user's connections and refreshes the list before each edit, so that
 * the dialog starts from its present state. Completed edits are recorded as pairs of former and
 * later connection; new connections aren't.
 */
#include "designeragent/windows/connections/connection_manager.h"

#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/connections/connection_manager_dialog.h"

namespace reporting {

void ConnectionManager::Run(QWidget* parent, const NamedConnection* selected) {
    ConnectionManagerDialog(parent, *this, selected).exec();
}

std::optional<std::string> ConnectionManager::New(QWidget* parent) {
    connections.Refresh();
    ConnectionDialog dialog(parent, connections);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return dialog.Name().toStdString();
}

// Takes the connection by value, as the caller's may lie in the very list that is refreshed here.
std::optional<std::string> ConnectionManager::Edit(QWidget* parent, NamedConnection edited) {
    connections.Refresh();
    if (edited.kind == ConnectionKind::own) edited = *connections.Find(edited.name);
    ConnectionDialog dialog(parent, connections, edited);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    const std::string name = dialog.Name().toStdString();
    if (edited.kind == ConnectionKind::universe) connections.LeaveOut(edited);
    // The later connection is looked up by the dialog's name, as the user may have renamed it.
    changes.push_back({edited, *connections.Find(name)});
    return name;
}

}  // namespace reporting
