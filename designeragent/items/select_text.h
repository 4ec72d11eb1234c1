#pragma once

#include <optional>
#include <string>

#include "reporting/universe/universe.h"

// How reports go on computing with the totals that a SELECT text gives. Nothing: it computes none.
std::optional<reporting::Aggregate> aggregateFor(const reporting::Universe& universe,
                                                 const std::string& select);

// Gives an object a new SELECT text, and the type that belongs to it unless a user chose one. A text that
// begins to compute totals makes a measure of the object. It ends with them, unless a user chose how the
// measure is computed.
void takeSelectText(const reporting::Universe& universe, reporting::ObjectValues& object,
                    const std::string& text);
