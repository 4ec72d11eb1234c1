#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/text_buffer.h"
#include "core/values/value_text_rules.h"

// Appends a date as the format describes it: "dd mmm yyyy hh:nn AM/PM". An unclosed quote, or a "t" that
// doesn't begin "ttttt", raises IllegalFunctionCall.
void appendDate(TextBuffer& text, ORX_DATE date, std::string_view format, const ValueTextRules& rules);

// The text that a date has without a format: the short date and the time, each only when the value has it.
inline constexpr std::string_view generalDateFormat = "c";

// Where the text behind a double quote in a format ends. Raises IllegalFunctionCall when it doesn't.
std::size_t closingQuote(std::string_view format, std::size_t opening);
