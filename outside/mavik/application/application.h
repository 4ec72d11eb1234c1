#pragma once

#include <memory>
#include <string>

#include "outside/mavik/application/file_dialogs.h"
#include "outside/mavik/application/log.h"
#include "outside/mavik/application/login_service.h"
#include "outside/mavik/application/module_object.h"
#include "outside/mavik/application/modules.h"
#include "outside/mavik/application/rights.h"
#include "outside/mavik/application/variables.h"
#include "outside/mavik/files/directories.h"

namespace mavik {

// What a program of the suite is to its agents and scripts. A program has one at a time, from its start to
// its end. Everything here is used on its main thread.
class Application : public ModuleObject {
public:
    explicit Application(std::string applicationName);
    ~Application() override;

    static Application* Current();  // null: there is none

    const std::string& Name() const { return name; }

    // False: nobody knows the user, or there is nobody to ask.
    bool Login(const std::string& user, const std::string& password, int kind);

    Directories directories;
    Log log;
    Rights rights;
    Variables variables;
    Modules modules;
    bool isInteractive = true;  // false: nothing may wait for an answer of the user
    std::unique_ptr<FileDialogs> fileDialogs = std::make_unique<FileDialogs>();
    std::unique_ptr<LoginService> loginService;

private:
    std::string name;
};

}  // namespace mavik
