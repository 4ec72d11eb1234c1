#pragma once

#include "core/symbols/procedure_descriptor.h"
#include "core/symbols/variable_symbol.h"

class orxProcedureSymbol : public orxVariableSymbol {
public:
    orxProcedureSymbol(orxInstance* instance, std::string_view symbolName)
        : orxVariableSymbol(instance, symbolName, orxSymbolKind::Procedure) {}

    void Unbind() override;
    bool Clean(orxUnregisterNotice notice) override;
    ORX_ERROR Unregister(orxSymbolTable& table) override;

    void AddOverload(std::unique_ptr<orxProcDescriptor> procedure);  // the newest comes first

    std::unique_ptr<orxProcDescriptor> overloads;
    ORX_DATATYPE declaredType = 0;  // 5 for a Sub
    bool isFunction = false;
    bool hasHeader = false;
};
