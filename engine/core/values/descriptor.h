#pragma once

#include <string_view>

#include "core/orx.h"

// Strings of script variables: a descriptor with its text, which ends with a NUL. The text of an empty one is
// null.

inline std::string_view orxTextOf(const ORX_DESCR& text) {
    return {text.data.Get(), text.length};
}

// A copy of the text on the context's heap, which belongs to the caller. Raises 14 when no String can hold
// the text, and 7 when memory is short.
ORX_DESCR NewStringDescr(orxContext& context, std::string_view text);
