#pragma once

#include <QWidget>

#include "designeragent/windows/connections/connection_manager.h"
#include "reporting/application/rights.h"

class QLabel;
class QListWidget;
class QPushButton;

namespace reporting {

QString shownName(const NamedConnection& connection);  // tells where those come from that aren't the user's
// How to begin, or to go on with the selected one, if there is one. Empty: there is nothing to say.
QString adviceAbout(const ConnectionList& connections, const NamedConnection* selected);
bool canBeEdited(const NamedConnection* selected);

// The list of connections with buttons to make, edit and test one.
class ConnectionChoice : public QWidget {
    Q_OBJECT

public:
    // One of the manager's connections is selected at first; null: none.
    ConnectionChoice(ConnectionManager& ofConnections, const NamedConnection* selected);

    const NamedConnection* Selected() const;  // null: none
    void LimitChanges(RightLevel level);      // to what the user may do with the list

Q_SIGNALS:
    void chosen(const NamedConnection& connection);  // by the user, or changed by him

private:
    void Show(const NamedConnection* selected);
    void SelectionChanged();
    void Take(const std::optional<std::string>& made);

    ConnectionManager& manager;
    RightLevel changes = RightLevel::usable;
    QListWidget* list;
    QPushButton* create;
    QPushButton* edit;
    QPushButton* test;
    QLabel* outcome;
};

}  // namespace reporting
