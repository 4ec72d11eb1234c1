#include "platform/process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <thread>

namespace platform {

std::vector<std::string> environment() {
    std::vector<std::string> variables;
    for (char** entry = environ; entry && *entry; entry++) variables.emplace_back(*entry);
    return variables;
}

// With a folder in PATH that this user can't enter, the system reports EACCES for a program that is missing.
static bool isMissing(const std::string& program, int error) {
    if (error != EACCES || program.find('/') != std::string::npos) return error == ENOENT;
    const char* path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    std::error_code unreadable;
    for (std::string folder; std::getline(folders, folder, ':');)
        if (std::filesystem::exists(std::filesystem::path(folder) / program, unreadable)) return false;
    return true;
}

static StartedProgram spawn(const posix_spawn_file_actions_t* files, std::vector<std::string>& words) {
    if (words.empty()) return {StartFailure::notFound};
    std::fflush(stdout);  // the program may print to the same place
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    if (int error = posix_spawnp(&process, arguments[0], files, nullptr, arguments.data(), environ))
        return {isMissing(words[0], error) ? StartFailure::notFound : StartFailure::other};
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
    // A pipe holds more than any password, so nobody has to read yet.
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
