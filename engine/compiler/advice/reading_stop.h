#pragma once

#include <cstdint>
#include <string>

// Where the compiler stopped reading a statement: the token that fits nowhere, and what stands around it.
struct ReadingStop {
    uint32_t line = 0;   // Scanner::LinesRead
    std::string token;   // empty: the end of the line
    std::string before;  // on its line
    std::string after;
    bool touchesText = false;     // no blank stands between a text and the token
    bool endsWithQuotes = false;  // that enclose a remark
};
