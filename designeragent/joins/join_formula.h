#pragma once

#include <optional>

#include "designeragent/document/universe_document.h"

// The element to edit in the drawing: the only selected join, or a context that is selected with its joins.
std::optional<reporting::ElementReference> elementToEdit(const reporting::Universe& universe);

// Shows the text of the only selected join in the formula bar.
void showJoinFormula(UniverseDocument& document);
