#include "platform/desktop.h"

#include "builtin_caller.h"

namespace {

using Id = orxBuiltinId;

class OneWindow : public platform::Desktop {
public:
    OneWindow() { platform::replaceDesktop(this); }
    ~OneWindow() override { platform::replaceDesktop(nullptr); }

    bool dispatch() override {
        if (!waiting) return false;
        waiting = false;
        // DoEvents has to restore the current instance and thread after this, or the macro would
        // go on without them.
        orxInstance::MakeCurrent(nullptr, nullptr);  // as a host that works with another instance meanwhile
        return true;
    }
    bool activate(const std::string& title) override { return title == "Café"; }
    void beep() override { beeps++; }

    bool waiting = true;
    int beeps = 0;
};

class DesktopBuiltins : public BuiltinCaller {};

}  // namespace

TEST_F(DesktopBuiltins, ReachTheWindowsOfTheHost) {
    OneWindow desktop;
    orxInstance::MakeCurrent(instance, thread);
    EXPECT_EQ(Call<int16_t>(Id::DoEvents), 0);
    EXPECT_FALSE(desktop.waiting);
    EXPECT_EQ(orxInstance::Current(), instance);
    EXPECT_EQ(orxInstance::CurrentThread(), thread);

    // The macro's single byte 0xE9 must arrive as the é of the title compared in `activate`.
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::AppActivate, "Caf\xe9"); }), 0);
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::AppActivate, "Cafe"); }), 5);
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::AppActivate, ""); }), 5);

    Call<void>(Id::Beep);
    EXPECT_EQ(desktop.beeps, 1);
}

TEST_F(DesktopBuiltins, WorkWithoutWindows) {
    EXPECT_EQ(Call<int16_t>(Id::DoEvents), 0);
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::AppActivate, "Untitled"); }), 5);
}
