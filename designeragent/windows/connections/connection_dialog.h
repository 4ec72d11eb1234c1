#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"
#include "reporting/connections/connection_edit.h"
#include "reporting/connections/connection_list.h"

namespace Ui {
class ConnectionDialog;
}

namespace reporting {

// Makes a connection of the user, or changes one.
class ConnectionDialog : public DesignerDialog {
    Q_OBJECT

public:
    // Begins with one of the user's, which is replaced at OK, or with one that a universe brings along.
    // Without a name, it is a new one.
    ConnectionDialog(QWidget* parent, ConnectionList& ofConnections, const NamedConnection& present = {});
    ~ConnectionDialog() override;

    QString Name() const;                // without blanks around it
    void TakeFile(const QString& path);  // of a database
    void accept() override;

private:
    void Offer(const std::string& driver, const std::string& dataSource = "");
    void ShowDriverOf(const ConnectionEdit& edit);
    std::string Driver() const;
    void ShowFieldsOfDriver();
    ConnectionEdit Edited() const;
    void Show(const ConnectionEdit& edit);
    bool IsTrusted(const NamedConnection& edited);  // asks about what strangers may have put there
    bool Store(const NamedConnection& edited);      // false: what another program has stored is kept
    void Test();
    void ShowProblem(const std::string& text);

    std::unique_ptr<Ui::ConnectionDialog> controls;
    ConnectionList& connections;
    const std::string formerName;  // empty: the user has none yet that this one replaces
    bool isForeign;  // a universe has brought it along, and nobody has said that it can be trusted
    ConnectionEdit opened;
    const std::vector<std::string> drivers;
    std::vector<std::pair<std::string, std::string>> offered;  // a driver or a data source each
};

}  // namespace reporting
