#include "designer/console_universe.h"

#include <cstdio>
#include <stdexcept>

#include "platform/secrets/password_hash.h"
#include "platform/terminal.h"
#include "reporting/files/universe_links.h"

std::unique_ptr<reporting::UniverseFile> openUniverseOnConsole(const std::string& path) {
    auto file = std::make_unique<reporting::UniverseFile>(path);
    for (const std::string& problem : reporting::refreshLinks(*file)) tellOnConsole(problem);
    const reporting::UniverseDefinition& definition = file->Universe().Definition();
    if (definition.readPassword.empty()) return file;
    auto typed = platform::askForPassword("Password for reading " + definition.name + ":");
    if (!typed || !platform::isPassword(*typed, definition.readPassword))
        throw std::runtime_error("This isn't the password for reading " + definition.name + ".");
    return file;
}

void tellOnConsole(const std::string& problem) {
    std::fputs(platform::asMessage("plinth: " + problem).c_str(), stderr);
}

void printResult(const std::string& text) {
    if (std::fputs(platform::forTerminal(text).c_str(), stdout) < 0 || std::fflush(stdout) != 0)
        throw std::runtime_error("The output can't be written.");
}
