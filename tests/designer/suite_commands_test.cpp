// With a login service, a repository and other programs, which the suite hasn't of its own.

#include "designer/suite_commands.h"

#include <QTest>

#include "reporting/application/universe_exchange.h"
#include "tests/designer/plinth_test.h"

using enum DesignerCommand;

namespace {

// The state is a plain public member, so a test can take the login offline between two commands.
// The user name holds quotes, a blank and "-pass", which would fall apart if it didn't reach a
// started program as one argument.
struct FalseLogin : reporting::LoginService {
    bool Login(const std::string&, const std::string&, int) override { return true; }
    reporting::LoginState State() const override { return state; }
    void ChangePassword() override { changes++; }

    reporting::LoginState state{.user = "Ann \"A\" -pass x", .password = "secret", .isOnline = true};
    int changes = 0;
};

struct FalseRepository : reporting::UniverseExchange {
    explicit FalseRepository(std::string folder) : place(std::move(folder)) {}

    // Nothing is fetched here: the paths only name files that the test must have put into the
    // folder before.
    std::vector<std::string> Import(reporting::Progress&) override {
        return {place + "/1.universe", place + "/2.universe"};
    }
    void Export(const std::vector<reporting::UniverseFile*>& universes, reporting::Progress&) override {
        for (reporting::UniverseFile* universe : universes) universe->Save(place + "/exported.universe");
    }

    const std::string place;
};

}  // namespace

class SuiteCommandsTest : public PlinthTest {
protected:
    SuiteCommandsTest() {
        auto service = std::make_unique<FalseLogin>();
        // The pointer is taken before the move, since the application owns the login afterwards.
        login = service.get();
        application.loginService = std::move(service);
    }

    DesignerApplication& application = frame->Application();
    FalseLogin* login;
};

TEST_F(SuiteCommandsTest, FollowTheLogin) {
    struct {
        DesignerCommand command;
        bool isEnabledOnline, isEnabledOffline;
    } cases[] = {{logInAs, true, true},          {changeLoginPassword, true, false},
                 {importUniverses, true, false}, {exportUniverses, true, false},
                 {startReporting, false, false}, {startAdministration, false, false}};
    // Each row holds the expected state online, then offline. The two start commands stay disabled
    // in both, as this test enters no program for them.
    for (bool isOnline : {true, false}) {
        login->state.isOnline = isOnline;
        for (const auto& [command, online, offline] : cases)
            EXPECT_EQ(frame->StateOf(command).isEnabled, isOnline ? online : offline) << int(command);
    }
    // From here on login points to nothing, so the loop below reads only the cases.
    application.loginService.reset();
    for (const auto& each : cases) {
        EXPECT_FALSE(frame->StateOf(each.command).isShown);
        EXPECT_FALSE(frame->StateOf(each.command).isEnabled);
    }
}

TEST_F(SuiteCommandsTest, OtherProgramsGetThePasswordThroughAPipe) {
    const std::string program = folder.Path("program");
    // The script writes each argument with a bar behind it, then its standard input. The result
    // gets its final name only when it is complete, so whoever sees "started" can read all of it.
    folder.Write("program",
                 "#!/bin/sh\ncd \"$(dirname \"$0\")\"\n"
                 "{ printf '%s|' \"$@\"; cat; } >started.part\nmv started.part started\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    application.otherPrograms[reporting::ProgramKind::reporting] = program;
    auto started = [&] {
        frame->Execute(startReporting);
        EXPECT_TRUE(QTest::qWaitFor([&] { return std::filesystem::exists(folder.Path("started")); }));
        std::string text = folder.Read("started");
        // Otherwise the next wait would end at once with the text of the run before.
        std::filesystem::remove(folder.Path("started"));
        return text;
    };
    // The argument after -pass is only a dash. The password follows the last bar, so it came
    // through standard input.
    EXPECT_EQ(started(), "-user|Ann \"A\" -pass x|-pass|-|-online|secret\n");
    login->state.isOnline = false;
    EXPECT_EQ(started(), "-user|Ann \"A\" -pass x|-pass|-|-offline|secret\n");
    std::filesystem::remove(program);
    frame->Execute(startReporting);
    EXPECT_EQ(answers->messages, QStringList(QString::fromStdString(program + " can't be started.")));
}

TEST_F(SuiteCommandsTest, UniversesGoToTheRepositoryAndBack) {
    // No module "UX" has been added yet, so the import can only end in a message that names it.
    frame->Execute(importUniverses);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("UX"));

    const std::string place = folder.Path("repository");
    std::filesystem::create_directory(place);
    int objects = 0;
    application.modules.Add("UX", [&](reporting::AgentMessage& message) {
        bool isNew = message.kind == reporting::MessageKind::create;
        // Counts up for a created repository and down for one handed back, so 0 at the end means
        // that none was left over.
        objects += isNew ? 1 : -1;
        if (isNew)
            message.result = new FalseRepository(place);
        else
            delete std::exchange(message.result, nullptr);
        return true;
    });
    for (const char* name : {"/1.universe", "/2.universe"})
        std::filesystem::copy_file(shopPath, place + name);
    frame->Execute(importUniverses);
    ASSERT_EQ(frame->Universes().All().size(), 3u);
    EXPECT_EQ(frame->Universes().All()[1]->Document().Path(), place + "/2.universe");
    EXPECT_EQ(frame->Universes().All()[1]->Document().Name(), "Shop") << "not as its file";
    // The universes behind a closed one move up, so index 1 names the second imported one the next
    // time and Shop stays.
    frame->Universes().All()[1]->Close();
    frame->Universes().All()[1]->Close();

    frame->Execute(exportUniverses);
    // The export saves the universe under a new path, which takes the place of the old one in the
    // recent files too.
    EXPECT_EQ(Document().Path(), place + "/exported.universe");
    std::vector<std::string> recent = application.recentFiles.All();
    EXPECT_EQ(recent.front(), Document().Path());
    EXPECT_EQ(std::ranges::count(recent, shopPath), 0);
    EXPECT_EQ(objects, 0);
}
