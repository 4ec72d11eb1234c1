#pragma once

#include <optional>
#include <string_view>

#include "editor/text/text_lines.h"

// The line in which the Sub or Function of that name begins.
std::optional<std::size_t> findProcedure(const TextLines& lines, std::string_view name);
