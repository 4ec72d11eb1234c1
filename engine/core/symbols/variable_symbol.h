#pragma once

#include <memory>
#include <vector>

#include "core/symbols/symbol.h"

enum orxVariableFlag : uint16_t {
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

    void Unbind() override { offset = noStorage, usedIn = 0; }
    bool Clean(orxUnregisterNotice notice) override;
    ORX_ERROR Unregister(orxSymbolTable& table) override;

    uint16_t flags = 0;
    uint16_t offset = noStorage;
    uint16_t position = 0;  // of a parameter, from 0
    uint32_t usedIn = 0;    // number of the last procedure that uses it, from 1; 0 none
    std::unique_ptr<orxArrayBounds> arrayBounds;
};
