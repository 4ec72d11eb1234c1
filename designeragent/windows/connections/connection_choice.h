#pragma once

#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/connections/ui_connection_choice.h"
#include "reporting/application/rights.h"

namespace reporting {

// The list of connections with buttons to make, edit and test one.
class ConnectionChoice : public QWidget {
    Q_OBJECT

public:
    // Begins with this connection of the manager selected; null: none.
    ConnectionChoice(ConnectionManager& ofConnections, const NamedConnection* selected);

    const NamedConnection* Selected() const;  // null: none
    void LimitChanges(RightLevel level);      // as the user's rights allow
    void ManageAll();                         // offers Delete, and Return edits the selected connection

Q_SIGNALS:
    void chosen(const NamedConnection& connection);  // selected or edited by the user

private:
    void Show(const NamedConnection* selected);
    void ShowButtons();
    void ShowChanged(const std::optional<std::string>& made);
    void Edit();
    void Remove();

    Ui::ConnectionChoice controls;
    ConnectionManager& manager;
    RightLevel changes = RightLevel::usable;
};

}  // namespace reporting
