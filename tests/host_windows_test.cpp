// Boxes of macros in programs whose own windows are of another toolkit, or that have none.

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <orx.h>

#include <thread>

#include "temporary_folder.h"

namespace {

class HostWindows : public testing::Test {
protected:
    HostWindows() {
        // SendKeys comes before MsgBox, since the macro stands still while the box is open. The
        // waiting Enter then closes it, and the test needs no user.
        folder.Write("box.orx", "Sub Main\nSendKeys \"{ENTER}\"\nMsgBox \"Saved\"\nEnd Sub\n");
        OrxInitiate(&instance, 0);
        OrxAllowWindows(instance);
        OrxCompile(instance, "box.orx", "box.orb", nullptr, nullptr, nullptr, nullptr);
    }
    // Checks in each test that the engine still ends without error after its boxes.
    ~HostWindows() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    ORX_ERROR ShowBox() {
        orxThread* thread = nullptr;
        OrxCreateThread(instance, &thread);
        const ORX_ERROR error = OrxRun(thread, "box.orb", "");
        OrxKillThread(thread);
        return error;
    }

    TemporaryFolder folder;
    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(HostWindows, OpenForOneThreadAfterTheOther) {
    // Joining at once keeps the threads from overlapping, so one instance opens its boxes from
    // three threads in turn.
    for (int i = 0; i < 3; i++) std::thread([this] { EXPECT_EQ(ShowBox(), 0); }).join();
}

TEST_F(HostWindows, OpenWhileAnotherToolkitHasTheMainLoopOfGlib) {
    // Loaded at run time, so the test builds without GLib and is skipped where it is missing.
    void* glib = dlopen("libglib-2.0.so.0", RTLD_NOW);
    if (!glib) GTEST_SKIP() << "there is no GLib";
    const auto getMainLoop = reinterpret_cast<void* (*)()>(dlsym(glib, "g_main_context_default"));
    const auto take = reinterpret_cast<int (*)(void*)>(dlsym(glib, "g_main_context_acquire"));
    const auto giveBack = reinterpret_cast<void (*)(void*)>(dlsym(glib, "g_main_context_release"));
    // From here until the release, no other thread can acquire the default context, as in a host
    // whose own loop owns it.
    ASSERT_TRUE(take(getMainLoop()));
    EXPECT_EQ(ShowBox(), 0);
    giveBack(getMainLoop());
}
