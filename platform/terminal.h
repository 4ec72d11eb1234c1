#pragma once

#include <optional>
#include <string>

namespace platform {

// Ignores SIGHUP, so that a program with windows outlives the terminal that it was started from. Programs
// that it starts itself get the signal's usual effect.
void outliveTerminal();

// Writes buffered output five times a second, so that a log file follows a program that runs for long.
void flushOutputRegularly();
bool isOutputWritten();  // flushes it; false: a part was lost, as on a full disk

// Sounds the bell of the terminal that the program writes its errors to, if it has one.
void soundBell();

// An untrusted text with question marks in place of control characters, which could move the cursor or hide
// something, and without bidi controls.
std::string forTerminal(std::string text);
// The same as a message or log entry, with a line end. Further lines are indented, so that no name in it can
// forge another entry.
std::string asMessage(const std::string& text);

// Reads a line from the standard input, which a terminal doesn't show meanwhile. Nothing: the input has
// ended.
std::optional<std::string> askForPassword(const std::string& question);

}  // namespace platform
