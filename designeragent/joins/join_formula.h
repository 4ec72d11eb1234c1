#pragma once

#include "designeragent/document/universe_document.h"

// Puts the text of the selected join into the formula bar, or nothing when not exactly one join is selected.
void showJoinFormula(UniverseDocument& document);

// Gives a join another text in one command. Throws a UniverseError, and changes nothing, when the text names
// what the universe lacks or is that of another join.
void changeJoinText(UniverseDocument& document, reporting::ElementId join, const std::string& text);
