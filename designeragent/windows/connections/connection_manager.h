#pragma once

#include <optional>

#include "reporting/application/module_object.h"
#include "reporting/connections/connection_list.h"

class QWidget;

namespace reporting {

// What the module "DAC" gives to those who choose or change connections.
class ConnectionManager : public ModuleObject {
public:
    ConnectionList connections;

    void Run(QWidget* parent);  // the list, with all that can be done to it
    // A window for one connection. They give the name that it has then; nothing: cancelled.
    std::optional<std::string> New(QWidget* parent);
    std::optional<std::string> Edit(QWidget* parent, const std::string& name);
};

}  // namespace reporting
