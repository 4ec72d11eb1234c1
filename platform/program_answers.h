#pragma once

namespace platform {

extern const char* const suiteVersion;  // "5.0"

// Answers --help with the text, and --version. False: the program was asked for neither and goes on.
// The text begins with "usage: NAME", and the program's manual page is made of it (tools/manual_page.py).
bool answeredQuestion(int count, char** arguments, const char* usage);

}  // namespace platform
