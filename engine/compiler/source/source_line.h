#pragma once

#include <cstdint>
#include <string>

struct SourceLine {
    std::string file;  // as the macro names it
    uint32_t number = 0;
};
