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

// What the module "DAC" gives to those who choose or change connections.
class ConnectionManager : public ModuleObject {
public:
    ConnectionList connections;
    std::vector<ChangedConnection> changes;  // in their order, for universes that use one of these

    // The list, with all that can be done to it. One of them is selected at first; null: any.
    void Run(QWidget* parent, const NamedConnection* selected = nullptr);
    // A window for one connection. They give the name that it has then; nothing: cancelled. One that a
    // universe brings along becomes the user's own.
    std::optional<std::string> New(QWidget* parent);
    std::optional<std::string> Edit(QWidget* parent, NamedConnection edited);
};

}  // namespace reporting
