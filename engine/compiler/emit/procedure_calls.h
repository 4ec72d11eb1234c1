#pragma once

#include <cstdint>
#include <span>

#include "compiler/names/name_part.h"

// Who could give variables other values while an expression is worked out.

using WrittenCode = std::span<const uint8_t>;

// Whether an argument calls procedures, or others who can change variables.
bool callsProcedures(const SavedOperand& argument);

// Whether the code behind the one that pushes a String's address may give that String another text.
bool mayChangeText(WrittenCode string, WrittenCode behind);

// Arguments are worked out from the last to the first. Marks those that stand behind a call.
bool markBehindCalls(ArgumentList* arguments);  // whether any of them is a call
