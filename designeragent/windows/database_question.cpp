#include "designeragent/windows/database_question.h"

#include "windows/background_work.h"

bool askDatabase(UniverseDocument& document, const QString& doing, const DatabaseQuestion& ask) {
    std::unique_ptr<reporting::Connection> connection = document.Connect();
    reporting::DatabaseCapabilities databaseCan = document.databaseCan;
    reporting::UniverseSnapshot snapshot = document.Universe().TakeSnapshot();
    auto work = [&] {
        reporting::Universe copy;
        copy.Restore(snapshot);
        ask(copy, *connection);
        databaseCan = readCapabilities(*connection, copy.Definition());
    };
    try {
        bool isAnswered = runInBackground(doing, work, [&] { connection->Cancel(); });
        document.databaseCan = databaseCan;
        return isAnswered;
    } catch (const reporting::DatabaseError&) {
        if (!connection->IsOpen()) document.AccountWasRefused();
        throw;
    }
}

QString textAboutFaults(const std::vector<std::string>& faults) {
    constexpr std::size_t mostLines = 10;
    QString text = "What can't be read is left out:\n";
    for (std::size_t i = 0; i < std::min(faults.size(), mostLines); i++)
        text += '\n' + QString::fromStdString(faults[i]);
    if (faults.size() > mostLines) text += QString("\nand %1 more").arg(faults.size() - mostLines);
    return text;
}
