#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "designeragent/windows/universe_windows.h"
#include "reporting/databases/connection.h"

using DatabaseQuestion = std::function<void(const reporting::Universe&, reporting::Connection&)>;

// Asks the database of a universe something that may take long. It runs in a thread of its own, on a copy of
// the universe, while a small window says what is going on ("Checking Revenue...") and lets the user stop it.
// What `ask` throws is thrown here. False: it was stopped, and its results are worth nothing.
bool askDatabase(UniverseDocument& document, const QString& doing, const DatabaseQuestion& ask);
inline bool askDatabase(EditedUniverse& universe, const QString& doing, const DatabaseQuestion& ask) {
    return askDatabase(universe.Document(), doing, ask);
}

// What the database finds wrong with a text, as the user is told; empty: nothing. The subject is whose text
// it is: "Revenue", "the join". Nothing: the question was stopped.
std::optional<std::string> faultFound(EditedUniverse& universe, const std::string& subject,
                                      const FormulaText::Check& check);
// Asks only where Options want texts checked. A UniverseError says that this one can't be stored.
void checkWhereWanted(EditedUniverse& universe, const std::string& subject, const FormulaText::Check& check);

// For the user, after an answer that lacks something.
QString textAboutFaults(const std::vector<std::string>& faults);
// Some drivers take any file for a database without tables.
inline constexpr const char* textAboutNoTables =
    "The database answers, but no tables were found. Is this the right database?";
