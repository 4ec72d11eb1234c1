/*
 * Sets up what the designer shares with the rest of the suite: the log, the settings, the folders,
 * the modules that answer messages, and the callbacks for passwords. The constructor registers the
 * modules, and StartModules then sends the first message to one of them and checks that others are
 * available. When an account is needed, the callback set here leads to AccountFor, and a refused
 * account has its password forgotten.
 */
#include "designer/designer_application.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <stdexcept>

#include "designeragent/agent/designer_agent.h"
#include "designeragent/windows/connections/connection_manager.h"
#include "platform/libraries.h"
#include "platform/terminal.h"
#include "reporting/application/settings.h"
#include "reporting/connections/connection_passwords.h"
#include "scriptagent/values/formatted_value.h"

static const char* const foldersSection = "folders";
static const char* const universesKey = "universes";

// Creates connection managers for other parts of the suite, and deletes them.
static bool answerConnectionMessage(reporting::AgentMessage& message) {
    // The manager belongs to whoever sent the create message until a destroy message brings it
    // back. The exchange leaves null in the message, so a repeated destroy deletes nothing.
    if (message.kind == reporting::MessageKind::create) message.result = new reporting::ConnectionManager;
    if (message.kind == reporting::MessageKind::destroy) delete std::exchange(message.result, nullptr);
    return true;
}

// Without this library, only some lines of the log are missing.
static void prepareFaultReports() {
    void* library = reporting::openSuiteLibrary("libquenby.so");
    if (!library) return;
    if (platform::Function initialize = platform::findFunction(library, "QUENBY_Initialize")) initialize();
}

static constexpr qint64 largestLogFile = 1'000'000;

// QFile creates files but no folders, so the folder is made here first. mkpath also succeeds where
// it exists already.
static QString pathOfLog() {
    QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    data.mkpath("plinth");
    return data.filePath("plinth/plinth.log");
}

// Also writes the log to plinth.log in the user's data folder, for fault reports.
static void keepInFile(reporting::Log& log) {
    // Checked only at the start, so the file can grow beyond the limit while the program runs. A
    // file of 1000000 bytes is kept, one of 1000001 is removed.
    if (QFile(pathOfLog()).size() > largestLogFile) QFile::remove(pathOfLog());
    log.onLine = [](const reporting::LogLine& line) {
        // Opened and closed for each line, so the lines before a crash are in the file.
        QFile file(pathOfLog());
        // The user isn't told that the log can't be written.
        if (!file.open(QFile::Append | QFile::Text, QFile::ReadOwner | QFile::WriteOwner)) return;
        QString time = QDateTime::currentDateTime().toString(Qt::ISODate);
        file.write(platform::asMessage(time.toStdString() + ' ' + line.text).c_str());
    };
}

DesignerApplication::DesignerApplication() : Application("plinth") {
    // Comes first, so that what the later steps log gets into the file too.
    keepInFile(log);
    settings.Load();
    recentFiles.count = settings.recentFileCount;
    std::string folder = reporting::Settings(foldersSection).Text(universesKey).value_or("");
    if (folder.empty())
        folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString();
    directories.Set(reporting::Directory::universes, folder);

    // The start and the creation wizard look for these components. They are a part of this program, and
    // answer no messages.
    auto answerNothing = [](reporting::AgentMessage&) { return false; };
    modules.Add("hollet", answerNothing);
    modules.Add("yeb", answerNothing);
    modules.Add("quarl", answerNothing);
    modules.Add("UNVDESIGNER", answerDesignerMessage);
    modules.Add("DAC", answerConnectionMessage);
    formatter = scriptFormatter();
    accountOf = [this](const reporting::UniverseDefinition& universe) { return AccountFor(universe); };
    onAccountRefused = [](const reporting::UniverseDefinition& universe) {
        reporting::givenPasswords().erase(universe.connectionText);
    };
}

reporting::Account DesignerApplication::AccountFor(const reporting::UniverseDefinition& universe) {
    // askForPassword is looked up only when the question is due, so it can be set after the
    // constructor. Without it, the question counts as cancelled.
    std::optional<std::string> password = reporting::passwordFor(
        universe, [&] { return askForPassword ? askForPassword(universe) : std::nullopt; });
    if (!password) throw std::runtime_error("The database wasn't asked, as no password was given.");
    return {"", *password};
}

void DesignerApplication::StartModules() {
    reporting::AgentMessage start{.module = "UNVDESIGNER", .kind = reporting::MessageKind::start};
    if (!modules.Send(start)) throw std::runtime_error("The universe designer's agent can't be started.");
    prepareFaultReports();
    for (const char* component : {"hollet", "yeb"}) {
        if (!modules.IsAvailable(component))
            throw std::runtime_error(std::string("The component ") + component + " can't be started.");
    }
}

void DesignerApplication::SetUniversesFolder(const std::string& path) {
    directories.Set(reporting::Directory::universes, path);
    reporting::Settings folders(foldersSection);
    folders.Set(universesKey, directories.Path(reporting::Directory::universes));
    // If the folder can't be saved, it is used until the program ends.
    (void)folders.Save();
}

std::error_code DesignerApplication::SaveSettings() {
    // Applied before saving, so the new count holds even if the file can't be written.
    recentFiles.count = settings.recentFileCount;
    return settings.Save();
}
