#pragma once

#include <string>

namespace reporting {

// Numbers as files of other programs have them, with the lowest byte first.
template <typename Number>
void appendNumber(std::string& bytes, Number number) {
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

}  // namespace reporting
