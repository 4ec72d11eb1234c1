/*
 * Gives the designer its commands for logging in, for exchanging universes with the repository and
 * for starting the other programs. Each command is registered with an action and a function that
 * works out its state from the login and the known programs. The actions don't check for a login
 * service or a program themselves; they rely on that state.
 */
#include "designer/suite_commands.h"

#include <stdexcept>

#include "designer/main_frame.h"
#include "platform/process.h"
#include "reporting/application/module_use.h"
#include "reporting/application/universe_exchange.h"

using reporting::ProgramKind;
using enum DesignerCommand;

// The password goes to the standard input, as all users can see the arguments of a program.
static void startOtherProgram(const DesignerApplication& application, ProgramKind kind, const char* mode) {
    // at() throws for a kind that isn't in the map, so the commands are enabled only for kinds
    // that it contains.
    const std::string& path = application.otherPrograms.at(kind);
    const reporting::LoginState login = application.LoggedIn();
    // Without a user, only the path is passed and mode has no effect.
    platform::StartedProgram started =
        login.user.empty()
            ? platform::startProgram({path})
            : platform::startProgram({path, "-user", login.user, "-pass", "-", mode}, login.password + '\n');
    if (started.failure != platform::StartFailure::none)
        throw std::runtime_error(path + " can't be started.");
}

using Exchange = reporting::ModuleUse<reporting::UniverseExchange>;

// Has to come before the first use of an exchange, which is empty if its module is missing.
static void checkReached(const Exchange& exchange) {
    if (!exchange) throw std::runtime_error("The repository can't be reached: its module UX is missing.");
}

static std::vector<std::string> filesFromRepository(DesignerApplication& application) {
    Exchange exchange(application, "UX");
    checkReached(exchange);
    return exchange->Import(application.progress);
}

static void importFromRepository(DesignerMainFrame& frame) {
    std::vector<std::string> files = filesFromRepository(frame.Application());
    // Goes backwards: of the files A, B and C, C is opened first and A last.
    for (auto path = files.rbegin(); path != files.rend(); ++path)
        frame.OpenUniverse(QString::fromStdString(*path));
}

// Works in stages. The sheets of all universes are applied first, and a single refusal ends the
// export before anything is sent. The module is checked next, so that its absence leaves the
// recent files as they are.
static void exportToRepository(DesignerMainFrame& frame) {
    DesignerApplication& application = frame.Application();
    std::vector<UniverseDocument*> documents;
    for (UniverseWindows* universe : frame.Universes().All()) {
        if (!universe->MaybeApplySheets()) return;
        documents.push_back(&universe->Document());
    }
    Exchange exchange(application, "UX");
    checkReached(exchange);
    std::vector<reporting::UniverseFile*> files;
    for (UniverseDocument* document : documents) {
        files.push_back(&document->FileToExport());
        application.recentFiles.Remove(document->Path());
    }
    exchange->Export(files, application.progress);
    // The path is read only after Exported, so the recent files get the one that the document has
    // now, in place of the one removed above.
    for (UniverseDocument* document : documents) {
        document->Exported();
        if (!document->Path().empty()) frame.RememberFile(QString::fromStdString(document->Path()));
    }
}

// The functions hold references to the frame and its application, so both must outlive the
// commands.
void addSuiteCommands(DesignerMainFrame& frame, CommandTarget& commands) {
    DesignerApplication& application = frame.Application();
    auto hasLogin = [&application] { return application.loginService != nullptr; };
    // With a login service but offline, these commands are visible and disabled.
    auto whenOnline = [&application, hasLogin] {
        return CommandState{.isEnabled = application.LoggedIn().isOnline, .isShown = hasLogin()};
    };
    commands.Add(
        logInAs, [&application] { application.loginService->AskForUser(); },
        [hasLogin] { return CommandState{.isEnabled = hasLogin(), .isShown = hasLogin()}; });
    for (DesignerCommand command : {changeLoginPassword, changeLoginPasswordToo})
        commands.Add(
            command, [&application] { application.loginService->ChangePassword(); }, whenOnline);
    commands.Add(
        importUniverses, [&frame] { importFromRepository(frame); }, whenOnline);
    commands.Add(
        exportUniverses, [&frame] { exportToRepository(frame); }, whenOnline);

    auto hasProgram = [&application](ProgramKind kind) { return application.otherPrograms.contains(kind); };
    commands.Add(
        startReporting,
        [&application] {
            const char* mode = application.LoggedIn().isOnline ? "-online" : "-offline";
            startOtherProgram(application, ProgramKind::reporting, mode);
        },
        [hasProgram] {
            bool isThere = hasProgram(ProgramKind::reporting);
            return CommandState{.isEnabled = isThere, .isShown = isThere};
        });
    commands.Add(
        startAdministration,
        [&application] { startOtherProgram(application, ProgramKind::administration, "-online"); },
        [&application, hasProgram] {
            bool isThere = hasProgram(ProgramKind::administration);
            // Reporting can also start offline, administration can't: without mayStartOnline it is
            // shown but disabled.
            return CommandState{.isEnabled = isThere && application.LoggedIn().mayStartOnline,
                                .isShown = isThere};
        });
}
