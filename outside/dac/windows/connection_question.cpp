/*
 * Runs testConnection through runInBackground, with Cancel as the way to stop it, and turns an
 * answer, a stop or a DatabaseError into one text.
 */
#include "outside/dac/windows/connection_question.h"

#include "windows/background_work.h"

namespace dac {

std::string testInWindow(const NamedConnection& tried) {
    mavik::Connection connection(tried.text, "");
    // Without a password, UseAccount would put an empty one in place of what the text says.
    if (!tried.password.empty()) connection.UseAccount("", tried.password);
    std::string answer;
    try {
        bool hasEnded = runInBackground(
            "Connecting to " + QString::fromStdString(tried.name) + "...",
            [&] { answer = testConnection(connection); }, [&] { connection.Cancel(); });
        return hasEnded ? answer : "The test was stopped.";
    } catch (const mavik::DatabaseError& failure) {
        return failure.what();
    }
}

}  // namespace dac
