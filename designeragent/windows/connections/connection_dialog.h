#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"
#include "reporting/connections/connection_edit.h"
#include "reporting/connections/connection_list.h"

namespace Ui {
class ConnectionDialog;
}

namespace reporting {

// Makes a connection, or changes one of the user's.
class ConnectionDialog : public DesignerDialog {
    Q_OBJECT

public:
    // An empty name: a new one. It is stored in the list at OK.
    ConnectionDialog(QWidget* parent, ConnectionList& ofConnections, const QString& connectionName = "");
    ~ConnectionDialog() override;

    QString Name() const;                // as it was typed
    void TakeFile(const QString& path);  // of a database
    void accept() override;

private:
    void Offer(const std::string& driver, const std::string& dataSource = "");
    void ShowDriverOf(const ConnectionEdit& edit);
    std::string Driver() const;
    void ShowFieldsOfDriver();
    ConnectionEdit Edited() const;
    bool Store(const NamedConnection& edited);  // false: what another program has stored is kept
    void Test();
    void ShowProblem(const std::string& text);

    std::unique_ptr<Ui::ConnectionDialog> controls;
    ConnectionList& connections;
    const std::string formerName;
    ConnectionEdit opened;
    const std::vector<std::string> drivers;
    std::vector<std::pair<std::string, std::string>> offered;  // a driver or a data source each
};

}  // namespace reporting
