/*
 * Forks while another thread is inside the initialiser of a static variable. The child has no copy
 * of that thread, so without madeInForks it could wait for ever; its exit code 7 shows that the
 * value was ready.
 */
#include "platform/forks.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <thread>

static std::atomic<bool> hasBegun = false;

static int makeSlowly() {
    static const int made = [] {
        hasBegun = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return 7;
    }();
    return made;
}
static const platform::MadeBeforeForks<makeSlowly> madeInForks;

TEST(Forks, WaitForWhatAnotherThreadIsMaking) {
    std::jthread other(makeSlowly);
    while (!hasBegun) std::this_thread::yield();
    pid_t child = fork();
    if (child == 0) {
        alarm(20);  // ends it where it waits for ever
        _exit(makeSlowly());
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 7);
    EXPECT_TRUE(WIFEXITED(status));
}
