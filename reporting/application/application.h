#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "reporting/application/file_dialogs.h"
#include "reporting/application/log.h"
#include "reporting/application/login_service.h"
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

// The database login for a universe.
struct Account {
    std::string user, password;
};

// The application as its agents and scripts see it. A program has one instance at a time, and uses it on its
// main thread only.
class Application : public ModuleObject {
public:
    explicit Application(std::string applicationName);
    ~Application() override;

    static Application* Current();  // null: there is none

    const std::string& Name() const { return name; }

    // Returns false when the user is unknown or the program has no login service.
    bool Login(const std::string& user, const std::string& password, int kind);

    LoginState LoggedIn() const { return loginService ? loginService->State() : LoginState(); }

    // Calls onEvent. Events during that call are dropped, so that a macro that refreshes documents on refresh
    // events doesn't start itself again.
    void RaiseEvent(ApplicationEvent event);
    // The same, with `document` as the active document during the call.
    void RaiseEventFor(const std::shared_ptr<Document>& document, ApplicationEvent event);

    void NotifyFileWritten(const std::string& path) const {
        if (onFileWritten) onFileWritten(path);
    }

    // The universe of a data provider. Throws a FileError when it is missing or can't be opened.
    std::shared_ptr<const UniverseFile> UniverseOf(DataProvider& provider);

    Directories directories;
    Universes universes{directories};
    Documents documents;
    Log log;
    Rights rights;
    Variables variables;
    Modules modules;
    bool isInteractive = true;  // false: no user is there to answer questions
    bool isRecording = false;   // the script agent records what the user does
    std::unique_ptr<FileDialogs> fileDialogs = std::make_unique<FileDialogs>();
    std::unique_ptr<LoginService> loginService;
    std::map<ProgramKind, std::string> otherPrograms;  // paths of the programs that were added

    ProgramWindow window;
    ScreenSize screen;
    Toolbars toolbars;
    Progress progress;

    std::function<void(ApplicationEvent)> onEvent;
    std::function<void(const std::string& path)> onFileWritten;  // called for each exported report or result
    std::function<bool(int id)> onCommand;  // runs a menu command; false: the program doesn't have it
    ValueFormatter formatter;               // formats values by the universe and the user's settings
    ValueReaders readers;                   // parse dates and numbers by the user's settings
    std::function<Account(const UniverseDefinition&)> accountOf;  // the login for a universe's database
    std::function<void(const UniverseDefinition&)>
        onAccountRefused;  // called when no connection was possible with the account

private:
    std::string name;
    bool isRaisingEvent = false;
};

}  // namespace reporting
