#pragma once

#include "core/orx.h"

// The Like operator under Option Compare Binary and Text: -1 when the text matches the pattern, 0 when not,
// 93 for a pattern with an open list, or the error of an operand that has no text. Operands that aren't
// Strings become Strings.
//
//     ?  any character     *  any characters, or none     #  a digit
//     [a-z_]  one of the list     [!a-z_]  none of the list     []  nothing
ORX_ERROR likeBinary(orxContext& context, ORX_VARIANT& text, ORX_VARIANT& pattern);
ORX_ERROR likeText(orxContext& context, ORX_VARIANT& text, ORX_VARIANT& pattern);
