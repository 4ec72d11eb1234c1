#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "core/orx.h"

// A variable, a record's member or a named constant as modules store it.
struct ModuleVariable {
    ORX_DATATYPE type = 0;  // high half: index of the array or record descriptor, or the class handle
    uint16_t offset = 0;
    uint16_t flags = 0;
    uint32_t constantOffset = 0;  // with flag 0x20
};

struct ModuleArray {
    ORX_DATATYPE elementType = 0;
    uint16_t elementSize = 0;        // of records: an offset into the record offsets
    std::vector<ORX_BOUNDS> bounds;  // last dimension first; empty for a dynamic array
};

struct ModuleRecord {
    std::string name;
    uint32_t signature = 0;
    uint16_t sizeOffset = 0;  // into the record offsets, as the offsets of its members
    uint16_t flags = 0;
    std::vector<ModuleVariable> members;
    std::vector<std::string> memberNames;
};

using ModuleType = std::variant<ModuleRecord, ModuleArray>;

// The variables of a module or of a procedure.
struct VariableLayout {
    uint16_t flags = 0;  // of all variables together
    std::vector<ModuleVariable> variables;
};
