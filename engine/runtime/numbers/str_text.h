#pragma once

#include "core/orx.h"
#include "core/values/text_buffer.h"
#include "core/values/value_text_rules.h"

// Appends the text that `Str` gives for a value: numbers that are not negative begin with a blank. Null
// raises IllegalUseOfNull, objects and whatever else has no text TypeMismatch.
void appendStr(TextBuffer& text, const ORX_VARIANT& value, const ValueTextRules& rules);
