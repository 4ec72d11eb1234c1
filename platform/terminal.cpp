#include "platform/terminal.h"

#include <unistd.h>

#include <cstdio>

namespace platform {

void soundBell() {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}

}  // namespace platform
