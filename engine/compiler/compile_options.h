#pragma once

#include <cstdint>
#include <string_view>

#include "core/orx.h"

enum class OptionCompare : uint8_t { NotStated = 0, Text = 1, Binary = 2 };

enum RecordDeclarations : uint8_t {  // the option -Z
    recordRegistered = 1,
    recordIncluded = 2,
    recordMainSource = 4,
    recordAll = 7,
};

// What the host asked for, and what Option statements of the source set.
struct CompileOptions {
    void Parse(std::string_view text);  // "-w1 -O -X -ZRIS"

    uint8_t recordDeclarations = 0;
    bool warnsOfMissingDim = false;  // -w1; all other warnings are always given
    bool optimize = false;
    bool explicitDeclarations = false;  // -X

    bool optionExplicit = false;
    OptionCompare compare = OptionCompare::NotStated;
    int16_t base = 0;        // lower bound of arrays that name none
    bool baseFixed = false;  // Option Base comes too late
};
