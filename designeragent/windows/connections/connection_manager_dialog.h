#pragma once

#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/designer_dialog.h"

namespace reporting {

// The list of all connections. Those of the machine can be tested, but not changed.
class ConnectionManagerDialog : public DesignerDialog {
    Q_OBJECT

public:
    ConnectionManagerDialog(QWidget* parent, ConnectionManager& manager,
                            const NamedConnection* selected = nullptr);
};

}  // namespace reporting
