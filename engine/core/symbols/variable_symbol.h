#pragma once

#include <memory>
#include <vector>

#include "core/symbols/symbol.h"

enum orxVariableFlag : uint16_t {
    orxVariableUsed = 0x0001,  // in the procedure being compiled
    orxVariableStatic = 0x0020,
    orxVariableMe = 0x0080,
    orxVariableRegistered = 0x0100,
};

struct orxArrayBounds {
    uint16_t elementSize = 0, elementAlignedSize = 0;
    uint8_t dimensions = 0;          // 0 until a dynamic array is first used
    std::vector<ORX_BOUNDS> bounds;  // last dimension first
};

class orxVariableSymbol : public orxSymbol {
public:
    static constexpr uint16_t noStorage = 0xffff;

    orxVariableSymbol(orxInstance* instance, std::string_view symbolName,
                      orxSymbolKind symbolKind = orxSymbolKind::Variable)
        : orxSymbol(instance, symbolName, symbolKind) {}
    ~orxVariableSymbol() override;

    void Unbind() override { offset = noStorage; }
    void Reset() override { flags &= uint16_t(~orxVariableUsed); }
    bool Clean(orxUnregisterNotice notice) override;
    ORX_ERROR Unregister(orxSymbolTable& table) override;

    uint16_t flags = 0;
    uint16_t offset = noStorage;
    uint16_t position = 0;  // of a parameter, from 0
    std::unique_ptr<orxArrayBounds> arrayBounds;
};
