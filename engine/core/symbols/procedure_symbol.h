#pragma once

#include "core/symbols/procedure_descriptor.h"
#include "core/symbols/variable_symbol.h"

class ProcedureSymbol : public VariableSymbol {
public:
    ProcedureSymbol(orxInstance* instance, std::string_view symbolName)
        : VariableSymbol(instance, symbolName, SymbolKind::Procedure) {}

    void Unbind() override;
    bool Clean(UnregisterNotice notice) override;
    ORX_ERROR Unregister(SymbolTable& table) override;  // built-in routines of the name stay

    void AddOverload(std::unique_ptr<ProcDescriptor> procedure);  // the newest comes first
    template <class Condition>
    void RemoveOverloads(Condition&& goes) {
        for (std::unique_ptr<ProcDescriptor>* form = &overloads; *form;) {
            if (goes(**form))
                Retire(*form);
            else
                form = &(*form)->next;
        }
    }
    bool NeedsSetAsideType() const;

    std::unique_ptr<ProcDescriptor> overloads;
    ORX_DATATYPE declaredType = 0;  // 5 for a Sub
    bool isFunction = false;
    bool hasHeader = false;

private:
    void Retire(std::unique_ptr<ProcDescriptor>& form);  // the next one takes its place
};

// Removes procedures that have lost all their forms, and placeholders.
void removeFormless(SymbolTable& table);
