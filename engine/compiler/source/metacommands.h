#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "compiler/compiler_part.h"

// Comments that begin with '$ direct the compiler: include, cstrings, nocstrings, option:.
class Metacommands : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void Metacommand(std::string_view text);  // what follows the two signs
    // "ym", "yd", "my" or "dy", or "restore" for the order of the user's settings. False for anything else.
    bool SetDateOrder(std::string_view order);

    bool cStrings = false;                     // string literals know backslash escapes
    void ApplyCStrings(std::string& literal);  // puts the characters in their place

private:
    void Include(std::string_view rest);
    void CStrings(bool on, std::string_view rest);
    void SaveCStrings(bool on);
    void RestoreCStrings();
    char TakeEscape(std::string_view& text);

    std::vector<bool> savedCStrings;
};
