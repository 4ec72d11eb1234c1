#include "platform/desktop.h"

#include <unistd.h>

#include <cstdio>

namespace platform {

namespace {

Desktop noWindows;
Desktop* desktopInUse = &noWindows;

}  // namespace

// Terminals beep. The error stream is the one that rarely goes to a file.
void Desktop::beep() {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}

Desktop& desktop() {
    return *desktopInUse;
}

void replaceDesktop(Desktop* replacement) {
    desktopInUse = replacement ? replacement : &noWindows;
}

}  // namespace platform
