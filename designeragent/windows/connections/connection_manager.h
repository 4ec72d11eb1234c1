#pragma once

#include <optional>
#include <vector>

#include "reporting/application/modules.h"
#include "reporting/connections/connection_list.h"

class QWidget;

namespace reporting {

struct ChangedConnection {
    NamedConnection former, later;
};

// The module "DAC": lists connections, makes new ones and changes them.
class ConnectionManager : public ModuleObject {
public:
    ConnectionList connections;
    std::vector<ChangedConnection> changes;  // in order, for universes that use these connections

    // Shows the list of connections, with all commands for them. Null: the first one is selected.
    void Run(QWidget* parent, const NamedConnection* selected = nullptr);
    // Open the dialog for one connection. They return the name that it was stored with, or nothing if it was
    // cancelled. A connection from a universe becomes the user's own.
    std::optional<std::string> New(QWidget* parent);
    std::optional<std::string> Edit(QWidget* parent, NamedConnection edited);
};

}  // namespace reporting
