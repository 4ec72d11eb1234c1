#pragma once

#include "editor/text/text_lines.h"

// Whether a text is the former one with other words here and there: another name all over, say, other numbers,
// or lines that are broken elsewhere. Two macros have about a quarter of their words in common.
bool isRewording(const TextLines& former, const TextLines& present);
