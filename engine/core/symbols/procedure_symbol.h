#pragma once

#include "core/symbols/procedure_descriptor.h"
#include "core/symbols/variable_symbol.h"

class orxProcedureSymbol : public orxVariableSymbol {
public:
    orxProcedureSymbol(orxInstance* instance, std::string_view symbolName)
        : orxVariableSymbol(instance, symbolName, orxSymbolKind::Procedure) {}

    void Unbind() override;
    bool Clean(orxUnregisterNotice notice) override;
    ORX_ERROR Unregister(orxSymbolTable& table) override;  // built-in routines of the name stay

    void AddOverload(std::unique_ptr<orxProcDescriptor> procedure);  // the newest comes first
    template <class Condition>
    void RemoveOverloads(Condition&& goes) {
        for (std::unique_ptr<orxProcDescriptor>* form = &overloads; *form;) {
            if (goes(**form))
                Retire(*form);
            else
                form = &(*form)->next;
        }
    }
    bool NeedsSetAsideType() const;

    std::unique_ptr<orxProcDescriptor> overloads;
    ORX_DATATYPE declaredType = 0;  // 5 for a Sub
    bool isFunction = false;
    bool hasHeader = false;

private:
    void Retire(std::unique_ptr<orxProcDescriptor>& form);  // the next one takes its place
};

// Removes procedures that have lost all their forms, and placeholders.
void orxRemoveFormless(orxSymbolTable& table);
