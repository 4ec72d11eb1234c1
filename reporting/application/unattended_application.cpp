/*
 * Sets up an application that runs without a window: file questions get fixed answers, accounts
 * come from the kept passwords, and refusals are explained in the log. The constructor settles the
 * folders, and OpenDocument may move them to a copy of an example before it opens the document.
 * BeginAnew clears the state that scripts work on, but leaves the folders, the file dialogs and
 * the account handlers as they are.
 */
#include "reporting/application/unattended_application.h"

#include <filesystem>
#include <utility>

#include "platform/libraries.h"
#include "platform/suite_files.h"
#include "reporting/application/modules.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/databases/connection_text.h"

namespace fs = std::filesystem;

namespace reporting {

namespace {

// Answers no question for a file, as there is no window. Only the script that is converted from a procedure
// of version 3.1 has a fixed place, beside the procedure.
class NoFileDialogs : public FileDialogs {
public:
    explicit NoFileDialogs(const Log& applicationLog) : log(applicationLog) {}

    std::string AskToOpen(const std::vector<FileKind>&, const std::string&) override {
        log.Write("Nothing was opened: the script has to name the file.");
        return "";
    }
    std::string AskToSave(const std::vector<FileKind>& kinds, const std::string& folder,
                          const std::string& name) override {
        // The first kind decides. An empty list of kinds is refused like the others.
        if (!kinds.empty() && kinds.front() == FileKind::script)
            return fs::path(folder) / withExtension(name, FileKind::script);
        log.Write("Nothing was saved: the script has to name the file.");
        return "";
    }

private:
    const Log& log;
};

// Does nothing when called; its address tells in which library this code lies, and so where the
// installation folder is.
void inThisLibrary() {}

}  // namespace

UnattendedApplication::UnattendedApplication(std::string applicationName, const std::string& document,
                                             const std::string& scriptFolder)
    : Application(std::move(applicationName)) {
    // An absolute path still leads to the document if the current folder changes later.
    if (!document.empty()) documentPath = fs::absolute(withExtension(document, FileKind::document));
    isInteractive = false;
    fileDialogs = std::make_unique<NoFileDialogs>(log);
    accountOf = [](const UniverseDefinition& universe) {
        return Account{"", reporting::keptPassword(universe)};
    };
    // The message is for connections that name a user but have no kept password. The handler holds
    // this object's address, so it must not be called after the object is gone.
    onAccountRefused = [this](const UniverseDefinition& universe) {
        bool hasUser = !ConnectionText(universe.connectionText).Get("UID").empty();
        if (hasUser && reporting::keptPassword(universe).empty())
            log.Write("No password is kept for the connection " + universe.connectionName +
                      ". If it needs one, open the universe in plinth and keep it there, with Edit > "
                      "Connections.");
    };
    UseFolder(documentPath.empty() ? fs::current_path() : fs::path(documentPath).parent_path());
    directories.Set(Directory::scripts, scriptFolder);
    directories.Set(Directory::installation, platform::libraryFolderOf(inThisLibrary));
    addOwnModules(*this);
}

// Scripts may change the document and the files beside it, so an installed example is copied first.
void UnattendedApplication::OpenDocument() {
    // Without a document, the folder itself is checked and copied.
    const std::string wanted = documentPath.empty() ? directories.Path(Directory::documents) : documentPath;
    if (platform::isInstalledExample(wanted) && fs::exists(wanted)) {
        const std::string copy = platform::copyOfExample(wanted, platform::ownExampleFolder());
        log.Write(wanted + " is an example and can't be changed. Its copy is used: " + copy);
        if (!documentPath.empty()) documentPath = copy;
        // The copy is a folder if there is no document, and otherwise a file, whose folder is
        // used.
        UseFolder(documentPath.empty() ? copy : fs::path(copy).parent_path().native());
    }
    if (!documentPath.empty()) documents.Open(documentPath);
}

void UnattendedApplication::BeginAnew() {
    documents = {};
    variables = {};
    rights = {};
    toolbars = {};
    screen = {};
    // The caption is set again, as an empty window wouldn't have the application's name.
    window = {.caption = Name()};
    isInteractive = false;
}

void UnattendedApplication::WorkWithoutDocumentIn(const std::string& folder) {
    if (documentPath.empty()) UseFolder(folder);
}

void UnattendedApplication::UseFolder(const std::string& folder) {
    for (Directory directory : {Directory::documents, Directory::universes, Directory::templates})
        directories.Set(directory, folder);
}

}  // namespace reporting
