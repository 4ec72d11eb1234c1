#pragma once

#include <string_view>

#include "platform/letter_case.h"
#include "platform/text_parts.h"

namespace platform {

// What follows '$Include in a line of a macro, which names the file. Empty: it includes none.
constexpr std::string_view behindInclude(std::string_view line) {
    constexpr std::string_view instruction = "'$include";
    line = trimmed(line);
    return equalNoCase(line.substr(0, instruction.size()), instruction) ? line.substr(instruction.size()) : "";
}

}  // namespace platform
