/*
 * Helps programs that talk to a terminal or a log. Texts pass through forTerminal, which asMessage
 * builds on, and askForPassword shows its question by way of asMessage. Question and bell go to
 * the standard error, so they don't mix with redirected output.
 */
#include "platform/terminal.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <string_view>
#include <thread>
#include <utility>

namespace platform {

// Bidi controls are invisible and turn the direction of the text behind them: a name reads as another one.
static void removeBidiControls(std::string& text) {
    constexpr std::size_t length = 3;  // of each in UTF-8
    for (std::size_t at = text.find('\xe2'); at != text.npos; at = text.find('\xe2', at)) {
        const std::string_view character = std::string_view(text).substr(at, length);
        // Other characters start with the same byte, such as the euro sign, e2 82 ac. Bytes
        // compare as unsigned here, so their order is that of the Unicode numbers.
        const bool isBidiControl = (character >= "\u202a" && character <= "\u202e") ||
                                   (character >= "\u2066" && character <= "\u2069");
        if (isBidiControl)
            text.erase(at, length);
        else
            at++;
    }
}

void outliveTerminal() {
    // An empty handler rather than SIG_IGN, as exec resets handlers but passes on ignored signals.
    std::signal(SIGHUP, [](int) {});
}

void flushOutputRegularly() {
    constexpr std::chrono::milliseconds interval(200);
    std::thread([interval] {
        while (true) {
            std::this_thread::sleep_for(interval);
            std::fflush(stdout);
        }
    }).detach();
}

bool isOutputWritten() {
    // The error flag of stdout stays set, so this also notices a failed flush by the thread above.
    return std::cout.flush() && !std::ferror(stdout);
}

void soundBell() {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}

std::string forTerminal(std::string text) {
    removeBidiControls(text);
    auto byteAt = [&](std::size_t place) { return static_cast<unsigned char>(text[place]); };
    for (std::size_t i = 0; i < text.size(); i++) {
        // A lone "\r" would let the following text overwrite the line: "a\rb" becomes "a?b", while
        // "a\r\nb" stays.
        bool isHarmless = text[i] == '\n' || text[i] == '\t' || text.compare(i, 2, "\r\n") == 0;
        bool isControl = byteAt(i) < ' ' || text[i] == '\x7f';
        if (isControl && !isHarmless) text[i] = '?';
        // Control characters from U+0080 to U+009F, which have two bytes in UTF-8.
        if (byteAt(i) == 0xc2 && i + 1 < text.size() && byteAt(i + 1) < 0xa0) text.replace(i, 2, "?");
    }
    return text;
}

std::string asMessage(const std::string& text) {
    std::string message;
    for (char c : forTerminal(text)) message.append(1, c).append(c == '\n' ? "    " : "");
    // Also removes the indentation after a final line end: "a\nb\n" becomes "a\n    b". For a
    // blank text, npos + 1 is 0 and nothing remains.
    message.resize(message.find_last_not_of(" \r\n") + 1);
    return message + '\n';
}

std::optional<std::string> askForPassword(const std::string& question) {
    std::string shownQuestion = asMessage(question);
    // Replaces the line end that asMessage always adds, so the answer is typed behind the
    // question.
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
    // The user's own line end wasn't shown either.
    std::fputc('\n', stderr);
    return hasLine ? std::optional(typed) : std::nullopt;
}

}  // namespace platform
