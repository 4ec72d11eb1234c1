// The smallest reporting application: runs scripts over the documents of a folder, without windows.

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/console_output.h"
#include "platform/libraries.h"
#include "platform/program_answers.h"
#include "platform/suite_files.h"
#include "platform/text.h"
#include "reporting/application/application.h"
#include "reporting/application/own_modules.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/databases/connection_text.h"
#include "reporting/files/file_error.h"
#include "scriptagent/agent/script_services.h"
#include "scriptagent/environment/orxi.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* usage =
    "usage: reporter [--document FILE] SCRIPT.spt [PROCEDURE]\n"
    "Runs the script's Main, or another procedure of it.\n"
    "  --document FILE   the document that the script finds as ActiveDocument\n";

struct Options {
    std::string document, script, procedure;
    bool isWrong = false;
};

Options readOptions(const std::vector<std::string>& arguments) {
    Options options;
    std::vector<std::string> names;
    for (std::size_t i = 0; i < arguments.size(); i++) {
        if (arguments[i] == "--document" && i + 1 < arguments.size()) {
            options.document = arguments[++i];
        } else if (arguments[i].starts_with("--")) {
            options.isWrong = true;
        } else {
            names.push_back(arguments[i]);
        }
    }
    if (names.empty() || names.size() > 2) options.isWrong = true;
    if (!names.empty()) options.script = names[0];
    if (names.size() > 1) options.procedure = names[1];
    return options;
}

// There is no window to choose files in, which a script would otherwise take for the user's answer.
class NoFileDialogs : public mavik::FileDialogs {
public:
    std::string AskToOpen(const std::vector<mavik::FileKind>&, const std::string&) override {
        std::cerr << "reporter: Nothing was opened: the script has to name the file.\n";
        return "";
    }
    std::string AskToSave(const std::vector<mavik::FileKind>&, const std::string&,
                          const std::string&) override {
        std::cerr << "reporter: Nothing was saved: the script has to name the file.\n";
        return "";
    }
};

// Where documents and universes are looked for: beside the document, or where the program was started.
void setFolders(mavik::Directories& directories, const Options& options) {
    fs::path documents =
        options.document.empty() ? fs::current_path() : fs::absolute(options.document).parent_path();
    for (mavik::Directory directory :
         {mavik::Directory::documents, mavik::Directory::universes, mavik::Directory::templates})
        directories.Set(directory, documents);
    directories.Set(mavik::Directory::scripts, fs::absolute(options.script).parent_path());
    directories.Set(mavik::Directory::installation,
                    platform::libraryFolderOf(reinterpret_cast<platform::Function>(setFolders)));
}

// What a script does to a document may change it and the files beside it.
std::string changeableDocument(const std::string& name) {
    std::string path = fs::absolute(mavik::withExtension(name, mavik::FileKind::document));
    if (!platform::isInstalledExample(path) || !fs::exists(path)) return path;
    std::string copy = platform::copyOfExample(path, platform::ownExampleFolder());
    std::cerr << "reporter: " << path << " is an example and can't be changed. Its copy is used: " << copy
              << '\n';
    return copy;
}

void tellOfMissingPassword(const mavik::UniverseDefinition& universe) {
    bool hasUser = !mavik::ConnectionText(universe.connectionText).Get("UID").empty();
    if (hasUser && dac::keptPassword(universe).empty())
        std::cerr << "reporter: No password is kept for the connection " << universe.connectionName
                  << ". If it needs one, keep it in plinth, with Edit > Connections.\n";
}

bool openDocument(mavik::Application& application, const std::string& path) {
    try {
        application.documents.Open(path);
        return true;
    } catch (const mavik::FileError& failure) {
        std::cerr << "reporter: " << failure.what() << '\n';
        return false;
    }
}

std::string contentOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return platform::toUtf8(std::string(std::istreambuf_iterator<char>(file), {}));
}

std::int32_t runChosenProcedure(ScriptServices& scripts, const Options& options) {
    if (options.procedure.empty()) return scripts.RunScriptFile(fs::absolute(options.script));
    return scripts.RunScriptProcedure(contentOf(options.script), options.procedure);
}

int runScript(mavik::Application& application, const Options& options) {
    mavik::AgentMessage start{"SCRIPTER", mavik::MessageKind::start};
    auto* scripts = application.modules.Send(start) ? dynamic_cast<ScriptServices*>(start.result) : nullptr;
    if (!scripts) {
        std::cerr << "reporter: the script agent could not be loaded\n";
        return 1;
    }
    application.onEvent = [scripts](mavik::ApplicationEvent event) { scripts->RunEventMacro(event, ""); };
    application.Tell(mavik::ApplicationEvent::start);
    std::int32_t result = ScriptServices::hasQuit;  // the user's macro for the start may end the program
    if (!scripts->HasQuit()) result = runChosenProcedure(*scripts, options);
    application.Tell(mavik::ApplicationEvent::quit);
    application.onEvent = nullptr;
    start.kind = mavik::MessageKind::destroy;
    application.modules.Send(start);
    return result == ScriptServices::done || result == ScriptServices::hasQuit ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) try {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    Options options = readOptions({arguments + 1, arguments + count});
    if (options.isWrong) {
        std::cerr << usage;
        return 1;
    }
    if (!fs::is_regular_file(options.script)) {
        std::cerr << options.script << ": file not found\n";
        return 1;
    }
    platform::ConsoleOutput output("reporter");
    std::string shownName = platform::fromUtf8(options.script);
    ORXI_HOST scriptHost{};
    scriptHost.scriptName = shownName.c_str();

    mavik::Application application("reporter");
    application.isInteractive = false;
    application.fileDialogs = std::make_unique<NoFileDialogs>();
    application.modules.scriptHost = &scriptHost;
    application.log.onLine = [](const mavik::LogLine& line) {
        if (line.code == 0) std::cerr << "reporter: " << line.text << '\n';
    };
    application.accountOf = [](const mavik::UniverseDefinition& universe) {
        return mavik::Account{"", dac::keptPassword(universe)};
    };
    application.onAccountRefused = tellOfMissingPassword;
    if (!options.document.empty()) options.document = changeableDocument(options.document);
    setFolders(application.directories, options);
    addOwnModules(application);
    if (!options.document.empty() && !openDocument(application, options.document)) return 1;
    int status = runScript(application, options);
    if (output.IsWritten()) return status;
    std::cerr << "reporter: the output could not be written\n";
    return 1;
} catch (const std::exception& failure) {
    std::cerr << "reporter: " << failure.what() << '\n';
    return 1;
}
