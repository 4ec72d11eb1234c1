#pragma once

#include <cstdint>
#include <span>

#include "compiler/names/name_part.h"

// Finds the calls in an expression that may change variables while it is computed.

using WrittenCode = std::span<const uint8_t>;

// Whether an argument calls a procedure or a host's routine, which may change variables.
bool callsProcedures(const SavedOperand& argument);

// Whether the code behind the one that pushes a String's address may give that String another text.
bool mayChangeText(WrittenCode string, WrittenCode behind);

// Arguments are computed from the last to the first. Marks the arguments that are computed after a call, and
// tells whether there is a call at all.
bool markBehindCalls(ArgumentList* arguments);  // whether any of them is a call
