#pragma once

#include "designeragent/windows/connections/ui_connection_dialog.h"
#include "designeragent/windows/designer_dialog.h"
#include "reporting/connections/connection_edit.h"
#include "reporting/connections/connection_list.h"

namespace reporting {

// Makes a connection of the user, or changes one.
class ConnectionDialog : public DesignerDialog {
    Q_OBJECT

public:
    // Edits a connection of the user, or makes a new one, with the values of a universe's connection if that
    // is given.
    ConnectionDialog(QWidget* parent, ConnectionList& ofConnections, const NamedConnection& present = {});

    QString Name() const;                // trimmed
    void TakeFile(const QString& path);  // of a database, with a driver that reads it
    void accept() override;

private:
    void Offer(const std::string& driver, const std::string& dataSource = "");
    void ShowDriverOf(const ConnectionEdit& edit);
    std::string Driver() const;
    void ShowFieldsOfDriver();
    ConnectionEdit Edited() const;
    void Show(const ConnectionEdit& edit);
    bool ConfirmTrust(const NamedConnection& edited);  // asks about attributes that came with a universe
    bool Store(const NamedConnection& edited);  // false: the user keeps what another program has stored
    void Test();
    void ShowProblem(const std::string& text);

    Ui::ConnectionDialog controls;
    ConnectionList& connections;
    const std::string formerName;  // empty: no connection of the user is replaced
    bool isForeign;                // it came with a universe, and the user hasn't confirmed it yet
    ConnectionEdit opened;
    const std::vector<std::string> drivers;
    std::vector<std::pair<std::string, std::string>> offered;  // a driver or a data source each
};

}  // namespace reporting
