#include "designeragent/windows/connections/connection_manager.h"

#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/connections/connection_manager_dialog.h"

namespace reporting {

void ConnectionManager::Run(QWidget* parent) {
    connections.Refresh();
    ConnectionManagerDialog(parent, *this).exec();
}

std::optional<std::string> ConnectionManager::New(QWidget* parent) {
    return Edit(parent, "");
}

std::optional<std::string> ConnectionManager::Edit(QWidget* parent, const std::string& name) {
    const QString edited = QString::fromStdString(name);  // which may stand in the list
    connections.Refresh();
    ConnectionDialog dialog(parent, connections, edited);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return dialog.Name().toStdString();
}

}  // namespace reporting
