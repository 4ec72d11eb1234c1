#pragma once

#include <string>
#include <vector>

namespace platform {

// The variables of the process, each as NAME=value.
std::vector<std::string> environment();

enum class StartFailure { none, notFound, other };

struct StartedProgram {
    StartFailure failure = StartFailure::none;
    int id = 0;
};

// Starts the program that the first word names, with the others as its arguments, and doesn't wait for it. No
// shell is involved.
StartedProgram startProgram(std::vector<std::string> words);

// The same for a program that reads a secret from its standard input, as all users can see arguments.
StartedProgram startProgram(std::vector<std::string> words, const std::string& secret);

// Returns when the program has ended. False: it couldn't be started, was ended by force, or says that it
// failed.
bool runProgram(std::vector<std::string> words);

}  // namespace platform
