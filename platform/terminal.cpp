#include "platform/terminal.h"

#include <termios.h>
#include <unistd.h>

#include <cstdio>
#include <iostream>

namespace platform {

void soundBell() {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}

std::optional<std::string> askForPassword(const std::string& question) {
    std::fputs(question.c_str(), stderr);
    termios shown;
    bool isTerminal = tcgetattr(STDIN_FILENO, &shown) == 0;
    if (isTerminal) {
        termios hidden = shown;
        hidden.c_lflag &= ~tcflag_t{ECHO};
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &hidden);
    }
    std::string typed;
    bool hasLine = static_cast<bool>(std::getline(std::cin, typed));
    if (isTerminal) tcsetattr(STDIN_FILENO, TCSAFLUSH, &shown);
    std::fputc('\n', stderr);
    return hasLine ? std::optional(typed) : std::nullopt;
}

}  // namespace platform
