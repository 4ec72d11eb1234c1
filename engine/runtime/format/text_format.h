#pragma once

#include <string_view>

#include "core/values/text_buffer.h"

// Appends a text as the format describes it: "@" and "&" take its characters, "<" and ">" change their case,
// "!" fills from the left. Empty text takes the second section when there is one.
void appendFormattedText(TextBuffer& text, std::string_view value, std::string_view format);
