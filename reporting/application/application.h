#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "reporting/application/file_dialogs.h"
#include "reporting/application/log.h"
#include "reporting/application/login_service.h"
#include "reporting/application/module_object.h"
#include "reporting/application/modules.h"
#include "reporting/application/progress.h"
#include "reporting/application/rights.h"
#include "reporting/application/toolbars.h"
#include "reporting/application/universes.h"
#include "reporting/application/variables.h"
#include "reporting/databases/query/comparison.h"
#include "reporting/databases/value_formatter.h"
#include "reporting/documents/documents.h"
#include "reporting/documents/program_window.h"
#include "reporting/files/directories.h"

namespace reporting {

// Moments for which the user may have macros.
enum class ApplicationEvent : int { start = 0, quit = 1, beforeRefresh = 2, afterRefresh = 3 };

// Other programs of a suite, by the numbers that commands have for them.
enum class ProgramKind : int { reporting = 1, administration = 2 };

// With which a universe's database is asked.
struct Account {
    std::string user, password;
};

// What a program of the suite is to its agents and scripts. A program has one at a time, from its start to
// its end. Everything here is used on its main thread.
class Application : public ModuleObject {
public:
    explicit Application(std::string applicationName);
    ~Application() override;

    static Application* Current();  // null: there is none

    const std::string& Name() const { return name; }

    // False: the user is unknown, or no service for logins is there.
    bool Login(const std::string& user, const std::string& password, int kind);

    LoginState LoggedIn() const { return loginService ? loginService->State() : LoginState(); }

    // Calls onEvent. Events that it causes itself are dropped, so that a refresh by such a macro doesn't
    // start the next one.
    void Tell(ApplicationEvent event);
    // The same, with the document that the event is about as the active one.
    void TellOf(const std::shared_ptr<Document>& document, ApplicationEvent event);

    void TellOfFile(const std::string& path) const {
        if (onFileWritten) onFileWritten(path);
    }

    // Throws a FileError when there is none or it can't be opened.
    std::shared_ptr<const UniverseFile> UniverseOf(DataProvider& provider);

    Directories directories;
    Universes universes{directories};
    Documents documents;
    Log log;
    Rights rights;
    Variables variables;
    Modules modules;
    bool isInteractive = true;  // false: nothing may wait for an answer of the user
    bool isRecording = false;   // the script agent records what the user does
    std::unique_ptr<FileDialogs> fileDialogs = std::make_unique<FileDialogs>();
    std::unique_ptr<LoginService> loginService;
    std::map<ProgramKind, std::string> otherPrograms;  // paths of the programs that were added

    ProgramWindow window;
    ScreenSize screen;
    Toolbars toolbars;
    Progress progress;

    std::function<void(ApplicationEvent)> onEvent;
    std::function<void(const std::string& path)> onFileWritten;  // of a report or its rows
    std::function<bool(int id)> onCommand;  // runs a menu command; false: the program doesn't have it
    ValueFormatter formatter;               // formats values by the universe and the user's settings
    ValueReaders readers;                   // read dates and numbers as the user's settings have them
    std::function<Account(const UniverseDefinition&)> accountOf;  // for the database of a universe
    std::function<void(const UniverseDefinition&)>
        onAccountRefused;  // called when no connection was possible with the account

private:
    std::string name;
    bool isTelling = false;
};

}  // namespace reporting
