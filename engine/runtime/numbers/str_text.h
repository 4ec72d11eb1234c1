#pragma once

#include "core/orx.h"
#include "core/values/text_buffer.h"
#include "core/values/value_text_rules.h"

// Appends the result of `Str`, which begins with a blank for numbers from 0 on. Null raises IllegalUseOfNull,
// and a value without a text, such as an object, TypeMismatch.
void appendStr(TextBuffer& text, const ORX_VARIANT& value, const ValueTextRules& rules);
