#pragma once

#include <memory>

#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/designer_dialog.h"

namespace Ui {
class ConnectionManagerDialog;
}

namespace reporting {

// The list of all connections. Those of the machine can be tested, but not changed.
class ConnectionManagerDialog : public DesignerDialog {
    Q_OBJECT

public:
    ConnectionManagerDialog(QWidget* parent, ConnectionManager& ofConnections,
                            const NamedConnection* selected = nullptr);
    ~ConnectionManagerDialog() override;

private:
    const NamedConnection* Selected() const;
    void ShowConnections(const NamedConnection* selected);
    void ShowButtons();
    void Edit();
    void Remove();
    void Test();

    std::unique_ptr<Ui::ConnectionManagerDialog> controls;
    ConnectionManager& manager;
};

}  // namespace reporting
