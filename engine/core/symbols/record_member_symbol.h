#pragma once

#include "core/symbols/symbol.h"

// An offset or size in the engine's packed records and in the natural layout that library functions see.
struct orxOffsetPair {
    uint16_t packed = 0, aligned = 0;

    friend orxOffsetPair operator+(orxOffsetPair left, orxOffsetPair right) {
        return {uint16_t(left.packed + right.packed), uint16_t(left.aligned + right.aligned)};
    }
    bool operator==(const orxOffsetPair&) const = default;
};

class orxRecordMemberSymbol : public orxSymbol {
public:
    orxRecordMemberSymbol(orxInstance* instance, std::string_view symbolName)
        : orxSymbol(instance, symbolName, orxSymbolKind::Member) {}

    orxOffsetPair offset;
};
