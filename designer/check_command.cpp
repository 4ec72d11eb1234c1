#include "designer/check_command.h"

#include <cstdio>
#include <exception>

#include "designer/console_universe.h"
#include "designeragent/check/integrity_check.h"
#include "outside/dac/connection_list.h"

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
    std::unique_ptr<mavik::UniverseFile> file = openUniverseOnConsole(path);
    mavik::Connection connection(file->Universe().Definition().connectionText, file->Folder());
    connection.UseAccount("", dac::keptPassword(file->Universe().Definition()));
    IntegrityReport report = checkIntegrity(file->Universe(), connection, options);
    std::fputs(textOf(report).c_str(), stdout);
    if (!report.isComplete) return 2;
    return report.count == 0 ? 0 : 1;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "plinth: %s\n", failure.what());
    return 2;
}
