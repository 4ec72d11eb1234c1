#pragma once

#include <memory>
#include <vector>

#include "core/symbols/symbol.h"

enum VariableFlag : uint16_t {
    variableStatic = 0x0020,
    variableMe = 0x0080,
    variableRegistered = 0x0100,
};

struct ArrayBounds {
    uint16_t elementSize = 0, elementAlignedSize = 0;
    uint8_t dimensions = 0;          // 0 until a dynamic array is first used
    std::vector<ORX_BOUNDS> bounds;  // last dimension first
};

class VariableSymbol : public Symbol {
public:
    static constexpr uint16_t noStorage = 0xffff;

    VariableSymbol(orxInstance* instance, std::string_view symbolName,
                   SymbolKind symbolKind = SymbolKind::Variable)
        : Symbol(instance, symbolName, symbolKind) {}
    ~VariableSymbol() override;

    void Unbind() override { offset = noStorage, usedIn = 0; }
    bool Clean(UnregisterNotice notice) override;
    ORX_ERROR Unregister(SymbolTable& table) override;

    uint16_t flags = 0;
    uint16_t offset = noStorage;
    uint16_t position = 0;  // of a parameter, from 0
    uint32_t usedIn = 0;    // number of the last procedure that uses it, from 1; 0 none
    std::unique_ptr<ArrayBounds> arrayBounds;
};
