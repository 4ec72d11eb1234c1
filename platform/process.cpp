#include "platform/process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <thread>

namespace platform {

std::vector<std::string> environment() {
    std::vector<std::string> variables;
    for (char** entry = environ; entry && *entry; entry++) variables.emplace_back(*entry);
    return variables;
}

static StartedProgram spawn(const posix_spawn_file_actions_t* files, std::vector<std::string>& words) {
    if (words.empty()) return {StartFailure::notFound};
    std::fflush(stdout);  // the program may print to the same place
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    if (int error = posix_spawnp(&process, arguments[0], files, nullptr, arguments.data(), environ)) {
        // For a missing program, it is EACCES if this user can't enter one of the folders in PATH.
        const bool isMissing =
            error == ENOENT || (error == EACCES && words[0].find('/') == std::string::npos);
        return {isMissing ? StartFailure::notFound : StartFailure::other};
    }
    return {StartFailure::none, process};
}

static StartedProgram startWith(const posix_spawn_file_actions_t* files, std::vector<std::string>& words) {
    StartedProgram program = spawn(files, words);
    // Waited for, so that it doesn't stay in the process table as a zombie.
    if (program.failure == StartFailure::none)
        std::thread([process = program.id] { waitpid(process, nullptr, 0); }).detach();
    return program;
}

StartedProgram startProgram(std::vector<std::string> words) {
    return startWith(nullptr, words);
}

StartedProgram startProgram(std::vector<std::string> words, const std::string& secret) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {StartFailure::other};
    // A pipe holds more than any password, so it can be written before the program reads.
    fcntl(ends[1], F_SETFL, O_NONBLOCK);
    bool isWritten = write(ends[1], secret.data(), secret.size()) == ssize_t(secret.size());
    close(ends[1]);
    StartedProgram program{StartFailure::other};
    if (isWritten) {
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, ends[0], STDIN_FILENO);
        program = startWith(&files, words);
        posix_spawn_file_actions_destroy(&files);
    }
    close(ends[0]);
    return program;
}

bool runProgram(std::vector<std::string> words) {
    StartedProgram program = spawn(nullptr, words);
    if (program.failure != StartFailure::none) return false;
    int status = 0;
    while (waitpid(program.id, &status, 0) < 0 && errno == EINTR) {
    }
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace platform
