/*
 * Passes the handlers on to pthread_atfork, which skips null ones.
 */
#include "platform/forks.h"

#include <pthread.h>

namespace platform {

void whenForking(void (*before)(), void (*inParent)(), void (*inChild)()) {
    pthread_atfork(before, inParent, inChild);
}

}  // namespace platform
