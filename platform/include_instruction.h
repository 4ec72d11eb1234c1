#pragma once

#include <string_view>

#include "platform/letter_case.h"
#include "platform/text_parts.h"

namespace platform {

// The rest of a line behind '$Include, which names the file. Empty: the line isn't such a metacommand.
constexpr std::string_view behindInclude(std::string_view line) {
    constexpr std::string_view instruction = "'$include";
    line = trimmed(line);
    if (!equalNoCase(line.substr(0, instruction.size()), instruction)) return "";
    return line.substr(instruction.size());
}

}  // namespace platform
