#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/international.h"
#include "core/values/text_buffer.h"

// Appends a number as up to four sections describe it: "#,##0.00;(0.00);zero;none" for positive, negative,
// zero and Null. Other values than numbers, dates and Null raise IllegalFunctionCall, and so do an unclosed
// quote and an "E" without placeholders before it or a sign behind it.
void appendFormattedNumber(TextBuffer& text, const ORX_VARIANT& value, std::string_view format,
                           const International& settings);
