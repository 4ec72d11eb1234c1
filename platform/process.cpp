#include "platform/process.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace platform {

static std::vector<std::string> SplitWords(const std::string& commandLine) {
    std::vector<std::string> words;
    bool isQuoted = false, isInWord = false;
    for (char character : commandLine) {
        bool isBlank = !isQuoted && (character == ' ' || character == '\t');
        if (!isBlank && !isInWord) words.emplace_back();
        isInWord = !isBlank;
        if (character == '"')
            isQuoted = !isQuoted;
        else if (!isBlank)
            words.back() += character;
    }
    return words;
}

std::vector<std::string> environment() {
    std::vector<std::string> variables;
    for (char** entry = environ; entry && *entry; entry++) variables.emplace_back(*entry);
    return variables;
}

StartedProgram startProgram(const std::string& commandLine) {
    std::vector<std::string> words = SplitWords(commandLine);
    if (words.empty()) return {StartFailure::notFound};
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    if (int error = posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ))
        return {error == ENOENT ? StartFailure::notFound : StartFailure::other};
    // Nobody else waits for it, and an ended program would stay in the process table.
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return {StartFailure::none, process};
}

}  // namespace platform
