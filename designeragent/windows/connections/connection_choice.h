#pragma once

#include <QWidget>

#include "designeragent/windows/connections/connection_manager.h"
#include "reporting/application/rights.h"

class QLabel;
class QListWidget;
class QPushButton;

namespace reporting {

QString shownName(const NamedConnection& connection);  // with its origin, if it isn't the user's own
// Tells the user how to begin, or what to do with the selected connection. May be empty.
QString adviceAbout(const ConnectionList& connections, const NamedConnection* selected);
bool canBeEdited(const NamedConnection* selected);

// The list of connections with buttons to make, edit and test one.
class ConnectionChoice : public QWidget {
    Q_OBJECT

public:
    // Begins with this connection of the manager selected; null: none.
    ConnectionChoice(ConnectionManager& ofConnections, const NamedConnection* selected);

    const NamedConnection* Selected() const;  // null: none
    void LimitChanges(RightLevel level);      // as the user's rights allow

Q_SIGNALS:
    void chosen(const NamedConnection& connection);  // selected or edited by the user

private:
    void Show(const NamedConnection* selected);
    void SelectionChanged();
    void ShowChanged(const std::optional<std::string>& made);

    ConnectionManager& manager;
    RightLevel changes = RightLevel::usable;
    QListWidget* list;
    QPushButton* create;
    QPushButton* edit;
    QPushButton* test;
    QLabel* outcome;
};

}  // namespace reporting
