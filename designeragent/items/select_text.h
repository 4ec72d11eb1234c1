#pragma once

#include <optional>
#include <string>

#include "reporting/universe/universe.h"

// How reports aggregate the totals that a SELECT text computes. Nothing: it computes none.
std::optional<reporting::Aggregate> aggregateFor(const reporting::Universe& universe,
                                                 const std::string& select);

// Sets the SELECT text of an object, and the type of the text unless a user has chosen one. An object whose
// text begins to compute totals becomes a measure. When the text no longer does, it stops being one, unless a
// user has chosen its aggregate.
void takeSelectText(const reporting::Universe& universe, reporting::ObjectValues& object,
                    const std::string& text);
