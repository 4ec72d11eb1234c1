#include "designer/check_command.h"

#include <cstdio>
#include <exception>

#include "designer/console_universe.h"
#include "designeragent/check/integrity_check.h"
#include "platform/terminal.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/connections/known_servers.h"

static std::string passwordFor(const reporting::UniverseDefinition& definition) {
    auto ask = [&] { return platform::askForPassword(reporting::questionForPassword(definition) + ":"); };
    return reporting::passwordFor(definition, ask).value_or("");
}

int checkUniverseFile(const std::vector<std::string>& arguments) try {
    CheckOptions options;
    std::string path;
    for (const std::string& argument : arguments) {
        if (argument == "--thorough") {
            options.isThorough = true;
        } else if (path.empty() && !argument.starts_with("--")) {
            path = argument;
        } else {
            path.clear();
            break;
        }
    }
    if (path.empty()) {
        std::fputs("plinth --check FILE.universe [--thorough]\n", stderr);
        return 2;
    }
    std::unique_ptr<reporting::UniverseFile> file = openUniverseOnConsole(path);
    const reporting::UniverseDefinition& definition = file->Universe().Definition();
    reporting::Connection connection(definition.connectionText, file->Folder());
    connection.UseName(definition.connectionName);
    connection.UseAccount("", passwordFor(file->DefinitionWithPath()));
    requireKnownServer(file->DefinitionWithPath());
    IntegrityReport report = checkIntegrity(file->Universe(), connection, options);
    printResult(textOf(report));
    if (!report.isComplete) return 2;
    return report.count == 0 ? 0 : 1;
} catch (const std::exception& failure) {
    tellOnConsole(failure.what());
    return 2;
}
