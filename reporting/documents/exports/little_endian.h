#pragma once

#include <string>

namespace reporting {

// Appends the bytes of a number, the lowest first.
template <typename Number>
void appendNumber(std::string& bytes, Number number) {
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

}  // namespace reporting
