#pragma once

#include <QString>
#include <functional>

#include "designeragent/windows/universe_windows.h"
#include "reporting/databases/connection.h"

using DatabaseQuestion = std::function<void(const reporting::Universe&, reporting::Connection&)>;

// Runs a question to the database of a universe in a thread of its own, on a copy of the universe. A small
// window names the task ("Checking Revenue...") and lets the user stop it. Exceptions of `ask` are thrown
// here. Returns false if the user stopped it: its results are then incomplete.
bool askDatabase(EditedUniverse& universe, const QString& doing, const DatabaseQuestion& ask);
// The same, but shows a message if it fails, and returns false.
bool tryToAskDatabase(EditedUniverse& universe, const QString& doing, const DatabaseQuestion& ask);

// Lets the database check a text, and shows the result. The subject says whose text it is: "Revenue", "the
// join".
void showCheck(EditedUniverse& universe, const std::string& subject, const FormulaText::Check& check);
// Checks a text if that option is set. Throws a UniverseError if the text can't be stored.
void checkWhereWanted(EditedUniverse& universe, const std::string& subject, const FormulaText::Check& check);

// The message that lists what couldn't be read.
QString textAboutFaults(const std::vector<std::string>& faults);
// Some drivers open any file as a database without tables.
inline constexpr const char* textAboutNoTables =
    "The database answers, but no tables were found. Is this the right database?";
