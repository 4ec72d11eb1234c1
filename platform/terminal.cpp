#include "platform/terminal.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <utility>

#include "platform/reading_direction.h"

namespace platform {

void outliveTerminal() {
    std::signal(SIGHUP, [](int) {});
}

void soundBell() {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}

std::string forTerminal(std::string text) {
    text = withoutTurns(std::move(text));
    auto byteAt = [&](std::size_t place) { return static_cast<unsigned char>(text[place]); };
    for (std::size_t i = 0; i < text.size(); i++) {
        bool isHarmless = text[i] == '\n' || text[i] == '\t' || text.compare(i, 2, "\r\n") == 0;
        bool isControl = byteAt(i) < ' ' || text[i] == '\x7f';
        if (isControl && !isHarmless) text[i] = '?';
        // Others have two bytes in UTF-8.
        if (byteAt(i) == 0xc2 && i + 1 < text.size() && byteAt(i + 1) < 0xa0) text.replace(i, 2, "?");
    }
    return text;
}

std::string asMessage(const std::string& text) {
    std::string message;
    for (char c : forTerminal(text)) message.append(1, c).append(c == '\n' ? "    " : "");
    message.resize(message.find_last_not_of(" \r\n") + 1);
    return message + '\n';
}

std::optional<std::string> askForPassword(const std::string& question) {
    std::string shownQuestion = asMessage(question);
    shownQuestion.back() = ' ';
    std::fputs(shownQuestion.c_str(), stderr);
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
