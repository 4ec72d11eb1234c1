#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "compiler/compiler_part.h"

// Lines that begin with '$ : include, cstrings, nocstrings, option:.
class orxMetacommands : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void Metacommand(std::string_view text);  // what follows the two signs
    bool SetDateOrder(
        std::string_view order);  // "ym", "yd", "my", "dy" or "restore"; also for Option "date:.."

    bool cStrings = false;  // string literals know backslash escapes

private:
    void Include(std::string_view rest);
    void CStrings(bool on, std::string_view rest);
    std::vector<bool> savedCStrings;
};
