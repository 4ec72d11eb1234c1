/*
 * Lets clients and servers talk over real sockets in a temporary runtime folder. Client and server
 * mostly share one thread: the server does nothing until HandleWaiting is called, so a client that
 * waits passes Serving(), whose callback runs the server meanwhile. Echo records topics, messages
 * and ends in its log, and keeps the last client and message so that a test can also speak from
 * the server's side. Most checks rest on the order of that log or on how long a wait took.
 */
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "platform/conversations/conversation_server.h"
#include "platform/conversations/socket_folder.h"
#include "tests/temporary_folder.h"

using namespace std::chrono_literals;
using platform::Conversation;
using platform::ConversationMessage;
using Kind = Conversation::Kind;

namespace {

// Writes down what clients do. Acknowledges commands, answers requests with the item twice, and keeps silent
// to pokes.
class Echo : public platform::ConversationServer {
public:
    using ConversationServer::ConversationServer;

    std::vector<std::string> log;
    // Null until a first message has come in, as connecting alone does not set it. Tests that
    // speak through it exchange a message before.
    Conversation* client = nullptr;
    ConversationMessage lastMessage;

protected:
    bool Accepts(const std::string& topic) override {
        log.push_back("topic " + topic);
        return topic != "Secrets";
    }
    void Received(Conversation& from, const ConversationMessage& message) override {
        client = &from;
        lastMessage = message;
        // A request for Soup is logged as "Soup=", since it carries no data.
        log.push_back(message.item + "=" + message.data);
        if (message.kind == Kind::execute) from.Acknowledge(message, platform::done);
        if (message.kind == Kind::request) from.Reply(message, message.item + message.item);
    }
    void Ended(Conversation&) override { log.push_back("ended"); }
};

class Conversations : public testing::Test {
protected:
    void SetUp() override {
        // Has to come before Start, which puts the socket into the folder named here. Start
        // returns an error code, so false means success.
        setenv("XDG_RUNTIME_DIR", folder.Path("").c_str(), 1);
        ASSERT_FALSE(server.Start());
    }
    void TearDown() override { unsetenv("XDG_RUNTIME_DIR"); }

    // As a program with an event loop serves others while it waits itself.
    platform::WaitOptions Serving(std::chrono::milliseconds limit = 10s) {
        // The callback runs on the waiting thread, so neither Echo nor its log needs a lock.
        return {limit, [this] { server.HandleWaiting(); }};
    }
    int SocketCount() const {
        auto entries = std::filesystem::directory_iterator(folder.Path("orx"));
        return static_cast<int>(std::distance(begin(entries), end(entries)));
    }

    TemporaryFolder folder;
    Echo server{"Café Menu"};
};

}  // namespace

TEST_F(Conversations, BeginByNamesInAnyCase) {
    EXPECT_TRUE(Conversation::Connect("CAFÉ menu", "Soups", Serving()));
    EXPECT_FALSE(Conversation::Connect("Café Menu", "Secrets", Serving()));
    EXPECT_FALSE(Conversation::Connect("Café-Menu", "Soups", Serving()));  // its file has the same name
    EXPECT_FALSE(Conversation::Connect("Kitchen", "Soups"));
    server.HandleWaiting();
    // The first conversation is a temporary that ends with its statement, so "ended" stands before
    // the next topic. The refused one never began and logs no end, and the server is not even
    // asked about a topic for Café-Menu.
    EXPECT_EQ(server.log, (std::vector<std::string>{"topic Soups", "ended", "topic Secrets"}));
}

TEST_F(Conversations, CarryAnyBytesBothWays) {
    auto conversation = Conversation::Connect("Café Menu", "Soups", Serving());
    ASSERT_TRUE(conversation);
    // The length is given because the text would otherwise stop at the zero byte. The last byte is
    // not valid UTF-8, so nothing on the way may treat the item as text.
    std::string bytes("a\0b\xff", 4);
    auto reply = conversation->WaitForReply(conversation->Send(Kind::request, bytes), Serving());
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->data, bytes + bytes);

    // The 100 bytes leave room for what a message holds besides its data. Twice this size is over
    // the limit: Send then returns 0, and the conversation must survive it.
    std::string large(Conversation::largestMessage - 100, 'x');
    reply = conversation->WaitForReply(conversation->Send(Kind::execute, {}, large), Serving());
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->status, platform::done);
    EXPECT_EQ(server.lastMessage.data, large);
    EXPECT_FALSE(conversation->Send(Kind::execute, {}, large + large));
    EXPECT_TRUE(conversation->IsOpen());

    // The server speaks unasked, gets an answer, and ends.
    uint32_t number = server.client->Send(Kind::data, "Soup", "Leek");
    auto news = conversation->Receive();
    ASSERT_TRUE(news && !news->isReply);
    EXPECT_EQ(news->item + news->data, "SoupLeek");
    conversation->Acknowledge(*news, platform::done);
    EXPECT_TRUE(server.client->WaitForReply(number));
    // The server ends with this poke unread. That must not cost the client the Bill that was sent
    // before the end: the first Receive still delivers it, and only the second finds the
    // conversation closed.
    conversation->Send(Kind::poke, "left unread");
    server.client->Send(Kind::data, "Bill", "12.50");
    server.client->End();
    news = conversation->Receive();
    ASSERT_TRUE(news);
    EXPECT_EQ(news->item, "Bill");
    EXPECT_FALSE(conversation->Receive());
    EXPECT_FALSE(conversation->IsOpen());
}

TEST_F(Conversations, TakeNoLateReplyForTheNextOne) {
    auto conversation = Conversation::Connect("Café Menu", "Soups", Serving());
    ASSERT_TRUE(conversation);
    EXPECT_FALSE(conversation->WaitForReply(conversation->Send(Kind::poke, "Soup", "Leek"), Serving(20ms)));
    EXPECT_TRUE(conversation->IsOpen());
    // This answer to the poke now lies in the socket ahead of the answer to the request.
    // WaitForReply has to tell them apart by the number that Send returned.
    server.client->Acknowledge(server.lastMessage, platform::done);
    auto reply = conversation->WaitForReply(conversation->Send(Kind::request, "Soup"), Serving());
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->data, "SoupSoup");
}

TEST_F(Conversations, WaitNoLongerForAPartnerThatNeverStopsTalking) {
    auto conversation = Conversation::Connect("Café Menu", "Soups", Serving());
    ASSERT_TRUE(conversation);
    // Gives server.client its value before the other thread uses it.
    ASSERT_TRUE(conversation->WaitForReply(conversation->Send(Kind::request, "Soup"), Serving()));
    std::atomic<bool> isOver = false;
    std::thread talker([&] {
        // Ends the thread even if the wait below never does. It is longer than the 3 seconds
        // allowed there, so a limit that starts anew with each message fails the test.
        auto end = std::chrono::steady_clock::now() + 5s;
        while (!isOver && std::chrono::steady_clock::now() < end) server.client->Send(Kind::data, "Soup");
    });
    auto start = std::chrono::steady_clock::now();
    // Passes no callback, so this thread leaves the server alone while the talker uses it.
    EXPECT_FALSE(conversation->WaitForReply(conversation->Send(Kind::poke, "Soup"), {100ms}));
    EXPECT_LT(std::chrono::steady_clock::now() - start, 3s);
    // Must come before the join, which would otherwise last until the talker's five seconds are
    // over.
    isOver = true;
    conversation.reset();
    talker.join();
}

TEST_F(Conversations, EndWithAPartnerThatNeverReads) {
    auto silent = Conversation::Connect("Café Menu", "Soups", Serving());
    auto other = Conversation::Connect("Café Menu", "Soups", Serving());
    ASSERT_TRUE(silent && other);
    // Echo sends the item twice, so each answer is half of the largest message. Ten of them, never
    // read, make five times the largest message.
    std::string large(Conversation::largestMessage / 4, 'x');
    for (int i = 0; i < 10; i++) {
        silent->Send(Kind::request, large);
        server.HandleWaiting();
    }
    auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(other->WaitForReply(other->Send(Kind::request, "Soup"), Serving()));
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    // Only the silent client was dropped; the other one got its answer within a second and is
    // still connected.
    EXPECT_EQ(std::ranges::count(server.log, "ended"), 1);
}

TEST_F(Conversations, LeaveTheServerDescriptorsForItsFiles) {
    std::string path = platform::serverSockets("Café Menu").at(0);
    std::vector<std::unique_ptr<Conversation>> clients;
    for (std::size_t i = 0; i < platform::ConversationServer::mostClients; i++) {
        // Connects to the bare socket without naming a topic, as a place is taken even by a client
        // that says nothing. The server runs after each one, so that connections do not pile up
        // before it accepts them.
        clients.push_back(std::make_unique<Conversation>(platform::connectToSocket(path)));
        server.HandleWaiting();
    }
    auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(Conversation::Connect("Café Menu", "Soups", Serving()));
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);  // it is told at once
    clients.pop_back();
    // Lets the server notice the closed connection and free its place before the next client
    // tries.
    server.HandleWaiting();
    EXPECT_TRUE(Conversation::Connect("Café Menu", "Soups", Serving()));
}

TEST_F(Conversations, NoticeThatThePartnerWentBeforeTheyAsk) {
    auto conversation = Conversation::Connect("Café Menu", "Soups", Serving());
    ASSERT_TRUE(conversation);
    conversation->WaitForReply(conversation->Send(Kind::request, "a"), Serving());
    server.client->End();
    // Nobody serves during this wait, so the result must come from the closed connection itself.
    EXPECT_FALSE(conversation->WaitForReply(conversation->Send(Kind::request, "b")));
    EXPECT_FALSE(conversation->IsOpen());
}

TEST_F(Conversations, PassSocketsOfDeadPrograms) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    // The file name is the server name in lower case with each byte outside ASCII and the space as
    // an underscore: two for é and one for the space make caf___menu. The copy stops one byte
    // short to keep the closing zero.
    folder.Path("orx/caf___menu.1.1").copy(address.sun_path, sizeof address.sun_path - 1);
    int dead = socket(AF_UNIX, SOCK_SEQPACKET, 0);
    ASSERT_EQ(bind(dead, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    // Closing does not remove the file that bind made. It stays like that of a program that
    // crashed, until Connect comes across it and deletes it.
    close(dead);
    EXPECT_EQ(SocketCount(), 2);
    EXPECT_TRUE(Conversation::Connect("Café Menu", "Soups", Serving()));
    EXPECT_EQ(SocketCount(), 1);
}

TEST_F(Conversations, ReachTheOneOfSeveralServersThatAccepts) {
    struct Deaf : Echo {
        using Echo::Echo;
        bool Accepts(const std::string&) override { return false; }
    } deaf{"Café Menu"}, silent{"Café Menu"};
    ASSERT_FALSE(deaf.Start());
    ASSERT_FALSE(silent.Start());
    // The callback leaves out the silent server, so Connect has to get past one server that
    // refuses and one that never answers.
    EXPECT_TRUE(Conversation::Connect("Café Menu", "Soups", {10s, [&] {
                                                                 deaf.HandleWaiting();
                                                                 server.HandleWaiting();
                                                             }}));
}

TEST_F(Conversations, WorkWhereAnotherUserHasTakenTheirFolder) {
    unsetenv("XDG_RUNTIME_DIR");
    setenv("TMPDIR", folder.Path("").c_str(), 1);
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    // A plain file now has the name of the folder that would be used under TMPDIR, so server and
    // client must both settle on the same other place.
    folder.Write("orx-" + std::to_string(geteuid()));
    Echo echo("Other");
    EXPECT_FALSE(echo.Start());
    EXPECT_TRUE(Conversation::Connect("Other", "Soups", {10s, [&] { echo.HandleWaiting(); }}));
    unsetenv("TMPDIR");
    unsetenv("XDG_CONFIG_HOME");
}

TEST_F(Conversations, NeedAFolderThatOnlyTheUserMayEnter) {
    EXPECT_TRUE(platform::canConverse());
    // Others could now enter the folder. Starting and connecting are both refused, although the
    // server of the fixture still runs there.
    chmod(folder.Path("orx").c_str(), 0755);
    EXPECT_FALSE(platform::canConverse());
    EXPECT_TRUE(Echo("Other").Start());
    EXPECT_FALSE(Conversation::Connect("Café Menu", "Soups"));
}
