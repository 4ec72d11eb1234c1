#pragma once

#include "core/symbols/symbol.h"

// An offset or size in the engine's packed records and in the natural layout that library functions see.
struct OffsetPair {
    uint16_t packed = 0, aligned = 0;

    friend OffsetPair operator+(OffsetPair left, OffsetPair right) {
        return {uint16_t(left.packed + right.packed), uint16_t(left.aligned + right.aligned)};
    }
    bool operator==(const OffsetPair&) const = default;
};

class RecordMemberSymbol : public Symbol {
public:
    RecordMemberSymbol(orxInstance* instance, std::string_view symbolName)
        : Symbol(instance, symbolName, SymbolKind::Member) {}

    OffsetPair offset;
};
