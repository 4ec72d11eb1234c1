/*
 * Tests how macros converse with other programs over DDE, from two sides: a separate phone book
 * process that can be stopped or killed, and a server object inside the test process. The fixture
 * installs a desktop whose dispatch callback runs whatever the test put into a shared hook, so the
 * server in this process gets its turn while a macro waits for an answer. Channels outlive a run,
 * so a later macro can go on with the number that an earlier one opened.
 */
#include <signal.h>
#include <stdio.h>

#include <chrono>

#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "macros.h"
#include "platform/conversations/conversation_server.h"
#include "temporary_folder.h"

// Macros that talk to other programs, each test in a runtime folder of its own.

namespace {

using Message = platform::ConversationMessage;

// Lives in this process: it works while the macro waits for it.
class Partner : public platform::ConversationServer {
public:
    Partner() : ConversationServer("Partner") {}

    std::string reply;  // to a request
    int connected = 0;
    std::string lastCommand;

protected:
    bool Accepts(const std::string& topic) override {
        // The comparison adds 1 or 0, and Ended takes one away, so this is the number of open
        // conversations.
        connected += topic == "Words";
        return topic == "Words";
    }
    void Received(platform::Conversation& client, const Message& message) override {
        lastCommand = message.data;
        // A command arrives with its closing NUL, so the comparison needs the explicit length 5;
        // the plain literal would end after four characters and not match.
        if (message.kind == Message::Kind::request)
            client.Reply(message, reply);
        else
            client.Acknowledge(message,
                               message.data == std::string("wait\0", 5) ? platform::busy : platform::done);
    }
    void Ended(platform::Conversation&) override { connected--; }
};

class DdeMacros : public Macros {
protected:
    void SetUp() override {
        // Set before Macros::SetUp, so that the new instance starts with this folder and not with
        // the user's own.
        setenv("XDG_RUNTIME_DIR", folder.Path("").c_str(), 1);
        Macros::SetUp();
        // The hook is static and outlives a test. A lambda left by an earlier one would refer to
        // locals that are gone.
        meanwhile = [] {};
        ORX_DESKTOP desktop{};
        desktop.dispatch = [](orxInstance*) -> int16_t { return meanwhile(), 0; };
        OrxSetDesktop(instance, &desktop, sizeof desktop);
    }
    void TearDown() override {
        Macros::TearDown();
        unsetenv("XDG_RUNTIME_DIR");
    }

    static inline std::function<void()> meanwhile;  // called while a macro waits

private:
    const std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();

protected:
    // The phone book as its users start it.
    struct PhoneBook {
        // The shell prints its own process number and exec keeps it, so signals reach the phone
        // book itself. The constructor then waits for a line from the program, so no macro tries
        // to connect before it is up.
        explicit PhoneBook(const std::filesystem::path& programs)
            : output(popen(("echo $$ && exec '" + (programs / "phonebook").native() + "'").c_str(), "r")) {
            char ready[100] = "";
            EXPECT_EQ(fscanf(output, "%d\n", &process), 1);
            EXPECT_TRUE(fgets(ready, sizeof ready, output));
        }
        // SIGKILL also ends a program that SIGSTOP has stopped. It has to come first, since pclose
        // waits for the end of the process. Until pclose, a killed process keeps its number, so a
        // second signal can't hit another program.
        ~PhoneBook() {
            Signal(SIGKILL);
            pclose(output);
        }
        void Signal(int number) const { kill(process, number); }

        FILE* output;
        int process = 0;
    };
    // The object is built in the caller's variable without a copy, whose destructor would close
    // the same stream again.
    PhoneBook StartPhoneBook() const { return PhoneBook(programs); }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(DdeMacros, TalkToAnotherProgram) {
    PhoneBook book = StartPhoneBook();
    // The poked name is found again in capitals, accent included. The first remove gives 32768 and
    // code 0, the second gives 0 and code 16393. Reading the code resets it, hence the last 0.
    EXPECT_EQ(RunMain(R"(
        c = DDEInitiate("PHONEBOOK", "numbers")
        Print DDERequest(c, "Bj" & Chr$(246) & "rn"); " ";
        DDEPoke c, "Zo" & Chr$(233), "1234"
        Print DDERequest(c, "ZO" & Chr$(201)); DDEExecute(c, "[remove(""Zo" & Chr$(233) & """)]"); DDEAppReturnCode();
        Print DDEExecute(c, "[remove(""Zo" & Chr$(233) & """)]"); DDEAppReturnCode(); DDEAppReturnCode()
    )"),
              "555-0187 1234 32768  0  0  16393  0 ");
}

TEST_F(DdeMacros, GoOnWhenTheirPartnerIsSilentOrGone) {
    PhoneBook book = StartPhoneBook();
    Compile("main", R"(
        Global c As Integer
        Sub Main
            If c = 0 Then c = DDEInitiate("Phonebook", "Numbers")
            Print DDEExecute(c, "[remove(""Carla"")]"); DDEAppReturnCode(); DDERequest(c, "Ann"); DDEAppReturnCode();
        End Sub
    )");
    EXPECT_EQ(Run("main"), " 32768  0 555-0142 0 ");

    // The late answer doesn't become the reply to the next request.
    book.Signal(SIGSTOP);
    auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(RunMain("Print DDEExecute(1, \"x\"); DDEAppReturnCode()"), " 0  16389 ");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    book.Signal(SIGCONT);
    EXPECT_EQ(RunMain("Print DDERequest(1, \"Ann\")"), "555-0142");

    book.Signal(SIGSTOP);
    // Stopped first, the program can't answer before the hook runs, so the kill falls into the
    // middle of the request. The second request gets the same code, as the dead channel stays
    // taken until DDETerminate.
    meanwhile = [&] { book.Signal(SIGKILL); };
    EXPECT_EQ(
        RunMain(
            "Print DDERequest(1, \"Ann\"); DDEAppReturnCode(); DDERequest(1, \"Ann\"); DDEAppReturnCode()"),
        " 16398  16398 ");

    // The socket that the program left doesn't hide a new one, and the channel gets free.
    PhoneBook next = StartPhoneBook();
    EXPECT_EQ(
        RunMain("DDETerminate 1\nPrint DDEInitiate(\"Phonebook\", \"Numbers\"); DDERequest(1, \"Ann\")"),
        " 1 555-0142");
}

TEST_F(DdeMacros, ReuseTheLowestFreeChannel) {
    Partner partner;
    ASSERT_FALSE(partner.Start());
    meanwhile = [&] { partner.HandleWaiting(); };
    // The second DDETerminate 2 and the channels 100 and -1 have no conversation and pass without
    // an error. Likewise DDEExecute gives 0, DDERequest an empty text and the code 0, before the
    // new conversation gets number 2.
    EXPECT_EQ(RunMain(R"(
        Dim i As Integer
        For i = 1 To 12 : Print DDEInitiate("Partner", "Words"); : Next
        DDETerminate 2
        DDETerminate 2
        DDETerminate 100
        DDEPoke -1, "a", "b"
        Print DDEExecute(2, "x"); DDERequest(0, "x"); DDEAppReturnCode(); DDEInitiate("Partner", "Words")
    )"),
              " 1  2  3  4  5  6  7  8  9  10  11  12  0  0  2 ");
    // Takes in what still waits, such as the end of channel 2: 13 accepted less 1 makes 12.
    partner.HandleWaiting();
    EXPECT_EQ(partner.connected, 12);
    EXPECT_EQ(OrxTerminate(instance), 0);  // which ends them
    // One call may not take in all the endings, so it is repeated, but with a limit, lest a lost
    // one keep the test here for ever.
    for (int i = 0; i < 12 && partner.connected; ++i) partner.HandleWaiting();
    EXPECT_EQ(partner.connected, 0);
    // Gives TearDown a new instance in place of the one that was ended above.
    Macros::SetUp();
}

TEST_F(DdeMacros, TakeTextsUpToTheirNulAndTheirLimit) {
    Partner partner;
    ASSERT_FALSE(partner.Start());
    meanwhile = [&] { partner.HandleWaiting(); };
    // The explicit lengths keep the NUL and what follows it in the replies. In the second, two
    // bytes of UTF-8 become the one character \xe9, and the invalid byte behind the NUL doesn't
    // matter. 32766 characters come through whole, while 32767 give an empty text.
    const std::pair<std::string, std::string> cases[] = {
        {std::string("abc\0def", 7), " 3 abc"},
        {std::string("\xc3\xa9\0\xff", 4), " 1 \xe9"},
        {"no NUL", " 6 no NUL"},
        {std::string(32766, 'x') + '\0', " 32766 x"},
        {std::string(32767, 'x') + '\0', " 0 "},
    };
    for (auto& [reply, shown] : cases) {
        partner.reply = reply;
        // Left$ shows up to six characters, so the long text prints " 32766 xxxxxx" and just its
        // beginning is compared.
        EXPECT_EQ(
            RunMain("s$ = DDERequest(DDEInitiate(\"Partner\", \"Words\"), \"\")\nPrint Len(s$); Left$(s$, 6)")
                .substr(0, shown.size()),
            shown);
    }
    // The first case left channel 1 open.
    EXPECT_EQ(RunMain("Print DDEExecute(1, \"wait\"); DDEAppReturnCode()"), " 16384  16385 ");
}

TEST_F(DdeMacros, CanTrapThatNobodyAccepts) {
    // The failed assignment leaves c empty, so the output begins with Err and not with a channel.
    EXPECT_EQ(RunMain("On Error Resume Next\nc = DDEInitiate(\"Partner\", \"Words\")\nPrint c; Err; "
                      "DDEAppReturnCode(); Error$"),
              " 51  16394 No running program answers to \"Partner\" with the topic \"Words\"");
    EXPECT_EQ(RunMain("DDETerminate 1\nPrint DDEInitiate(\"\", \"\")"), "E51");
}

TEST_F(DdeMacros, MakeNoFolderUntilTheyConnect) {
    EXPECT_EQ(RunMain("Print DDERequest(1, \"x\"); DDEAppReturnCode()"), " 0 ");
    EXPECT_FALSE(std::filesystem::exists("orx"));

    folder.Write("orx");  // a file in its place: nobody can meet
    // Err was set back to 0, so the second 51 comes from DDEAppReturnCode itself.
    EXPECT_EQ(RunMain("On Error Resume Next\nc = DDEInitiate(\"Partner\", \"Words\")\nPrint Err;\nErr = 0\nc "
                      "= DDEAppReturnCode()\nPrint Err"),
              " 51  51 ");
}

TEST_F(DdeMacros, ExistUnlessTheHostSwitchesThemOff) {
    auto firstError = [](orxInstance* host) {
        // Static because note captures nothing, and therefore set back on each call.
        static ORX_ERROR first;
        first = 0;
        MemoryFiles::Serve(host);
        MemoryFiles::files["source"] = "Sub Main\nx = DDEInitiate(\"\", \"\")\nEnd Sub\n";
        auto note = [](int16_t, ORX_ERROR code, int32_t, const char*, const char*) -> ORX_ERROR {
            if (!first) first = code;
            return 0;
        };
        OrxCompile(host, "source", nullptr, note, nullptr, nullptr, nullptr);
        return first;
    };
    EXPECT_EQ(firstError(instance), 0);
    const int32_t keyword[] = {208, 211};
    EXPECT_EQ(OrxCommandSet(instance, 0, 1, keyword), 0);
    EXPECT_EQ(firstError(instance), -2107);

    ReplacedMessage off(259, "off");
    orxInstance* other = nullptr;
    ASSERT_EQ(OrxInitiate(&other, 0), 0);
    EXPECT_EQ(firstError(other), -2113);
    EXPECT_EQ(OrxTerminate(other), 0);
}
