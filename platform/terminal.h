#pragma once

#include <optional>
#include <string>

namespace platform {

// For programs with windows: whoever closes the terminal that one was started from doesn't mean to end it,
// with all that isn't saved. Programs that it starts itself end as usual.
void outliveTerminal();

// Sounds the bell of the terminal that the program writes its errors to, if it has one.
void soundBell();

// A text that may come from somebody else: in place of what could move the cursor, hide something or make the
// terminal do more stands a question mark.
std::string forTerminal(std::string text);
// The same for a message or an entry of a log: its further lines are indented, so that no name in it can pass
// for a message of its own. Ends with a line end.
std::string asMessage(const std::string& text);

// Reads a line that the terminal doesn't show. Without a terminal it comes from the standard input as it is.
// Nothing: the input has ended.
std::optional<std::string> askForPassword(const std::string& question);

}  // namespace platform
