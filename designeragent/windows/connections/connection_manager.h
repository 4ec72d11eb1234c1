#pragma once

#include <QDialog>
#include <functional>
#include <optional>

#include "reporting/application/module_object.h"
#include "reporting/connections/connection_list.h"

namespace reporting {

// What the module "DAC" gives to those who choose or change connections.
class ConnectionManager : public ModuleObject {
public:
    // Gets each dialog with its name, so that a program can add what its own dialogs have, such as help.
    static inline std::function<void(QDialog& dialog, const char* name)> onNewDialog;

    ConnectionList connections;

    void Run(QWidget* parent);  // the list, with all that can be done to it
    // A window for one connection. They give the name that it has then; nothing: cancelled.
    std::optional<std::string> New(QWidget* parent);
    std::optional<std::string> Edit(QWidget* parent, const std::string& name);
};

}  // namespace reporting
