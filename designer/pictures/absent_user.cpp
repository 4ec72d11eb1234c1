/*
 * Sends messages to standard error, where no window is needed.
 */
#include "designer/pictures/absent_user.h"

#include <cstdio>

void AbsentUser::ShowMessage(const QString& text) {
    std::fprintf(stderr, "plinth: %s\n", qUtf8Printable(text));
}
