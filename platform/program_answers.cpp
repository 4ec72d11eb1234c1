/*
 * Answers --help and --version from a single usage text, which also supplies the program's name.
 */
#include "platform/program_answers.h"

#include <iostream>
#include <string_view>

namespace platform {

const char* const suiteVersion = SUITE_VERSION;

// Cuts seven characters without a check, so the text must begin with "usage: ". "usage: orx
// [file]" gives orx.
static std::string_view nameIn(std::string_view usage) {
    usage.remove_prefix(std::string_view("usage: ").size());
    return usage.substr(0, usage.find_first_of(" \n"));
}

bool answeredQuestion(int count, char** arguments, const char* usage) {
    // The program's name counts too, so a question must be the only argument.
    if (count != 2) return false;
    std::string_view question = arguments[1];
    if (question == "--help")
        std::cout << usage;
    else if (question == "--version")
        std::cout << nameIn(usage) << ' ' << suiteVersion << '\n';
    else
        return false;
    return true;
}

}  // namespace platform
