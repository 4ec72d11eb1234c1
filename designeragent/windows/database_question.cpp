/*
 * Puts questions to the database of a universe in the background while the user can stop them.
 * askDatabase does the work and has three outcomes: true when done, false when stopped, and an
 * exception when it failed. The other functions differ in what they make of these:
 * tryToAskDatabase and showCheck show messages, while checkWhereWanted throws, so that its caller
 * doesn't store the text.
 */
#include "designeragent/windows/database_question.h"

#include <optional>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/designer_questions.h"
#include "reporting/universe/universe_error.h"
#include "windows/background_work.h"

bool askDatabase(EditedUniverse& universe, const QString& doing, const DatabaseQuestion& ask) {
    UniverseDocument& document = universe.Document();
    // The connection, the capabilities and the snapshot are taken before the work starts, so the
    // work itself doesn't touch the document, which belongs to the calling thread.
    std::unique_ptr<reporting::Connection> connection = document.Connect();
    reporting::DatabaseCapabilities databaseCan = document.databaseCan;
    reporting::UniverseSnapshot snapshot = document.Universe().TakeSnapshot();
    auto work = [&] {
        reporting::Universe copy;
        copy.Restore(snapshot);
        ask(copy, *connection);
        databaseCan = readCapabilities(*connection);
    };
    try {
        // Both lambdas refer to local variables, so the work must have ended before this function
        // is left.
        bool isAnswered = runInBackground(doing, work, [&] { connection->Cancel(); });
        // The local value began as the document's own, so a question stopped before
        // readCapabilities changes nothing here.
        document.databaseCan = databaseCan;
        return isAnswered;
    } catch (const reporting::DatabaseError&) {
        // A closed connection after the error means that the login failed. If it is open, the
        // question itself failed and the account stays valid. The caller gets the error in both
        // cases.
        if (!connection->IsOpen()) document.AccountWasRefused();
        throw;
    }
}

bool tryToAskDatabase(EditedUniverse& universe, const QString& doing, const DatabaseQuestion& ask) {
    bool isAnswered = false;
    universe.Frame().Attempt([&] { isAnswered = askDatabase(universe, doing, ask); });
    return isAnswered;
}

// Returns the message for the user, which is empty without a fault, or nothing if the user stopped the check.
static std::optional<std::string> faultFound(EditedUniverse& universe, const std::string& subject,
                                             const FormulaText::Check& check) {
    std::string fault;
    const bool isAnswered =
        askDatabase(universe, "Checking " + QString::fromStdString(subject) + "...",
                    [&](const auto& copy, auto& connection) { fault = check(copy, connection); });
    // After a stop the fault text may be incomplete, so it is dropped.
    if (!isAnswered) return std::nullopt;
    return fault.empty() ? "" : "The check found a fault in " + subject + ":\n" + fault;
}

void showCheck(EditedUniverse& universe, const std::string& subject, const FormulaText::Check& check) {
    universe.Frame().Attempt([&] {
        const std::optional<std::string> fault = faultFound(universe, subject, check);
        if (!fault) return;
        // Thrown so that Attempt shows it as a message, like a failure of the database.
        if (!fault->empty()) throw reporting::UniverseError(*fault);
        universe.Frame().Ask().ShowResult("The database understands the SQL of " +
                                          QString::fromStdString(subject) + '.');
    });
}

void checkWhereWanted(EditedUniverse& universe, const std::string& subject, const FormulaText::Check& check) {
    if (!universe.Frame().Settings().checksSqlOnOk || !check) return;
    std::optional<std::string> fault;
    // Only failures to ask get the hint about the option. The errors below are thrown outside this
    // block and keep their plain text.
    try {
        fault = faultFound(universe, subject, check);
    } catch (const std::exception& reason) {
        throw reporting::UniverseError(reason.what() +
                                       std::string("\nSo the SQL can't be checked. Edit > Options has a box "
                                                   "that stores it without."));
    }
    // Unlike in showCheck, a stop can't pass silently: a normal return tells the caller that the
    // text may be stored.
    if (!fault) throw reporting::UniverseError("The check was stopped, so nothing was stored.");
    if (!fault->empty()) throw reporting::UniverseError(*fault);
}

QString textAboutFaults(const std::vector<std::string>& faults) {
    // With 12 faults the text lists ten and ends with "and 2 more"; with exactly ten that last
    // line is missing.
    constexpr std::size_t mostLines = 10;
    QString text = "What can't be read is left out:\n";
    for (std::size_t i = 0; i < std::min(faults.size(), mostLines); i++)
        text += '\n' + QString::fromStdString(faults[i]);
    if (faults.size() > mostLines) text += QString("\nand %1 more").arg(faults.size() - mostLines);
    return text;
}
