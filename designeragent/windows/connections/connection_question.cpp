/*
 * Tries out a connection in the background and returns the outcome as text, with database errors
 * included. testWithAccount first fetches the password from the application, if there is one that
 * provides accounts, and then runs the same test.
 */
#include "designeragent/windows/connections/connection_question.h"

#include <QTimer>

#include "reporting/application/application.h"
#include "reporting/connections/known_servers.h"
#include "windows/background_work.h"

namespace reporting {

std::string testInWindow(const NamedConnection& tried, const std::function<void()>& onRefused) {
    Connection connection(tried.text, "");
    connection.UseName(tried.name);
    if (!tried.password.empty()) connection.UseAccount("", tried.password);
    // Longer than the login timeout, whose message comes from the driver.
    constexpr int longestTest = 11'000;  // milliseconds
    QTimer limit;
    // The timer fires only while this thread handles events. The limit and the user's stop both
    // end the test by cancelling the connection.
    QObject::connect(&limit, &QTimer::timeout, [&] { connection.Cancel(); });
    limit.start(longestTest);
    std::string answer;
    try {
        bool hasEnded = runInBackground(
            "Connecting to " + QString::fromStdString(tried.name) + "...",
            [&] { answer = testConnection(connection); }, [&] { connection.Cancel(); });
        return hasEnded ? answer : "The test was stopped.";
    } catch (const DatabaseError& failure) {
        // An error after the connection was opened says nothing against the account, so it isn't
        // reported as a refusal.
        if (onRefused && !connection.IsOpen()) onRefused();
        return failure.what();
    }
}

std::string testWithAccount(NamedConnection tried) {
    Application* application = Application::Current();
    if (!application || !application->accountOf) return testInWindow(tried);
    UniverseDefinition universe;
    universe.connectionName = tried.name;
    universe.connectionText = tried.text;
    try {
        // The password goes into the by-value copy only. If getting it or the server check fails,
        // that message is the result and no connection is tried.
        tried.password = application->accountOf(universe).password;
        requireKnownServer(universe);
    } catch (const std::runtime_error& refusal) {
        return refusal.what();
    }
    return testInWindow(tried, [&] { application->onAccountRefused(universe); });
}

}  // namespace reporting
