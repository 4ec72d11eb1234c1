#include "designer/designer_application.h"

#include <QStandardPaths>
#include <stdexcept>

#include "designer/log_file.h"
#include "designeragent/agent/designer_agent.h"
#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/dialog_habits.h"
#include "platform/libraries.h"
#include "reporting/application/settings.h"
#include "reporting/connections/connection_passwords.h"
#include "scriptagent/values/formatted_value.h"

static const char* const foldersSection = "folders";
static const char* const universesKey = "universes";

// Whoever asks gets a connection manager, and gives it back.
static bool answerConnectionMessage(mavik::AgentMessage& message) {
    if (message.kind == mavik::MessageKind::create) message.result = new dac::ConnectionManager;
    if (message.kind == mavik::MessageKind::destroy) delete std::exchange(message.result, nullptr);
    return true;
}

// A missing one costs the log some lines, and no user the program.
static void prepareFaultReports() {
    void* library = mavik::openSuiteLibrary("libquenby.so");
    if (!library) return;
    if (platform::Function initialize = platform::findFunction(library, "QUENBY_Initialize")) initialize();
}

DesignerApplication::DesignerApplication() : Application("plinth") {
    keepInFile(log);
    settings.Load();
    recentFiles.count = settings.recentFileCount;
    std::string folder = mavik::Settings(foldersSection).Text(universesKey).value_or("");
    if (folder.empty())
        folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString();
    directories.Set(mavik::Directory::universes, folder);

    // The list of universes and the lists of values, which this program has itself.
    auto answerNothing = [](mavik::AgentMessage&) { return false; };
    modules.Add("hollet", answerNothing);
    modules.Add("yeb", answerNothing);
    modules.Add("quarl", answerNothing);
    modules.Add("UNVDESIGNER", answerDesignerMessage);
    modules.Add("DAC", answerConnectionMessage);
    dac::ConnectionManager::onNewDialog = [](QDialog& dialog, const char* name) {
        new DialogHabits(dialog, QString("Dsgn ") + name);
    };
    formatValue = formattedValue;
    accountOf = [this](const mavik::UniverseDefinition& universe) { return AccountFor(universe); };
    onAccountRefused = [this](const mavik::UniverseDefinition& universe) {
        dac::givenPasswords().erase(universe.connectionText);
    };
}

mavik::Account DesignerApplication::AccountFor(const mavik::UniverseDefinition& universe) {
    std::optional<std::string> password =
        dac::passwordFor(universe, [&] { return askForPassword ? askForPassword(universe) : std::nullopt; });
    if (!password) throw std::runtime_error("Without a password, the database can't be asked.");
    return {"", *password};
}

void DesignerApplication::StartModules() {
    mavik::AgentMessage start{.module = "UNVDESIGNER", .kind = mavik::MessageKind::start};
    if (!modules.Send(start)) throw std::runtime_error("The universe designer's agent can't be started.");
    prepareFaultReports();
    for (const char* component : {"hollet", "yeb"}) {
        if (!modules.IsAvailable(component))
            throw std::runtime_error(std::string("The component ") + component + " can't be started.");
    }
}

void DesignerApplication::SetUniversesFolder(const std::string& path) {
    directories.Set(mavik::Directory::universes, path);
    mavik::Settings folders(foldersSection);
    folders.Set(universesKey, directories.Path(mavik::Directory::universes));
    // The folder holds for this run also when it can't be kept.
    (void)folders.Save();
}

std::error_code DesignerApplication::SaveSettings() {
    recentFiles.count = settings.recentFileCount;
    return settings.Save();
}
