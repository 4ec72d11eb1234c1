#pragma once

#include "core/symbols/variable_symbol.h"

class orxConstantSymbol : public orxVariableSymbol {
public:
    orxConstantSymbol(orxInstance* instance, std::string_view symbolName)
        : orxVariableSymbol(instance, symbolName, orxSymbolKind::Constant) {}
    ~orxConstantSymbol() override;

    ORX_VARIANT value{};      // owned
    uint32_t poolOffset = 0;  // of the value in the module being compiled
};
