#pragma once

#include <optional>
#include <string>

#include "designeragent/document/universe_document.h"
#include "reporting/universe/universe.h"

// How reports aggregate the totals that a SELECT text computes. Nothing: it computes none.
std::optional<reporting::Aggregate> aggregateFor(const reporting::Universe& universe,
                                                 const std::string& select);

// Gives an object a new SELECT text. One that begins to compute totals makes a measure of it. The type
// follows the text unless a user has chosen one: that of a column or a total is known, others stay as they
// are.
void takeSelectText(const reporting::Universe& universe, reporting::ObjectValues& object,
                    const std::string& text);

// Before a new text is stored, the database tells the type of what it computes. Where it gives no answer, the
// type stays as it is.
void findTypeOfNewText(const UniverseDocument& document, reporting::ObjectValues& object);
