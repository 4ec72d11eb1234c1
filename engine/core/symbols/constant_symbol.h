#pragma once

#include "core/symbols/variable_symbol.h"

class ConstantSymbol : public VariableSymbol {
public:
    ConstantSymbol(orxInstance* instance, std::string_view symbolName)
        : VariableSymbol(instance, symbolName, SymbolKind::Constant) {}
    ~ConstantSymbol() override;

    ORX_VARIANT value{};      // owned
    uint32_t poolOffset = 0;  // of the value in the module being compiled
};
