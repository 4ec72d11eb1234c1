#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "editor/text/text_lines.h"

// The whole numbers that Const names in a macro, such as "wide=120\nhigh=80\n": its dialogs may say places
// and sizes by them.
std::string numberConstants(const TextLines& lines);

std::optional<int> constantNamed(std::string_view name, std::string_view constants);
