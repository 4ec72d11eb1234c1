/*
 * Forks again and again while three threads run macros without pause, and checks that each child
 * can still run one of its own. Every call of the helper makes, uses and ends its own instance.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <thread>
#include <vector>

#include "core/orx.h"
#include "temporary_folder.h"

static ORX_ERROR runMacro(const std::string& module) {
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    if (ORX_ERROR error = OrxInitiate(&instance, 0)) return error;
    ORX_ERROR result = OrxCompile(instance, "work.orx", module.c_str(), nullptr, nullptr, nullptr, nullptr);
    if (!result) result = OrxCreateThread(instance, &thread);
    if (!result) result = OrxRun(thread, module.c_str(), module.c_str());
    // Ends the instance after a failure too, but the earlier error is the one to return.
    ORX_ERROR end = OrxTerminate(instance);
    return result ? result : end;
}

// The child of a fork has one thread, whatever the others of its parent were doing.
TEST(Forks, RunMacros) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "in the child, the sanitizer waits for its own locks";
#endif
    TemporaryFolder folder;
    folder.Write("work.orx",
                 "Sub Main\nDim s As String, i As Integer\nFor i = 1 To 99\ns = s & i & Now\nNext\n"
                 "Open Command$ & \".txt\" For Output As #1\nPrint #1, s\nClose\nEnd Sub\n");
    std::atomic<bool> isOver = false;
    std::vector<std::jthread> others;
    // A module name for each thread also keeps the output files apart, as Command$ names them:
    // one.orb.txt.
    for (std::string module : {"one", "two", "three"}) {
        others.emplace_back([&isOver, module] {
            while (!isOver) EXPECT_EQ(runMacro(module + ".orb"), 0);
        });
    }
    for (int i = 0; i < 40; i++) {
        pid_t child = fork();
        if (child == 0) {
            alarm(20);  // ends it where it waits for ever
            // _exit skips the destructors, which would wait for threads that the child doesn't
            // have.
            _exit(runMacro("child.orb") == 0 ? 0 : 1);
        }
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    // Has to come before the end of the scope, where the threads are joined.
    isOver = true;
}
