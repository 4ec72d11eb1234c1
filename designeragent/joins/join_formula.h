#pragma once

#include <optional>

#include "designeragent/document/universe_document.h"

// The only join that is selected, whatever else is, or a context with its joins.
std::optional<reporting::ElementReference> elementToEdit(const reporting::Universe& universe);

// Puts the text of the only selected join into the formula bar, or nothing.
void showJoinFormula(UniverseDocument& document);

// Gives a join another text in one command. Throws a UniverseError, and changes nothing, when the text names
// what the universe lacks or is that of another join.
void changeJoinText(UniverseDocument& document, reporting::ElementId join, const std::string& text);
