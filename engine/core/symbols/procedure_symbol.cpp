#include "core/symbols/procedure_symbol.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"

static bool isBuiltin(const ProcDescriptor& form) {
    return form.convention == int32_t(CallingConvention::Builtin);
}

void ProcedureSymbol::AddOverload(std::unique_ptr<ProcDescriptor> procedure) {
    procedure->next = std::move(overloads);
    overloads = std::move(procedure);
}

void ProcedureSymbol::Retire(std::unique_ptr<ProcDescriptor>& form) {
    std::unique_ptr<ProcDescriptor> removed = std::move(form);
    form = std::move(removed->next);
    owner->names->Retire(std::move(removed));
}

void ProcedureSymbol::Unbind() {
    VariableSymbol::Unbind();
    RemoveOverloads([](const ProcDescriptor& form) { return form.flags & procedureTemporary; });
    for (ProcDescriptor* form = overloads.get(); form; form = form->next.get()) {
        if (!isBuiltin(*form)) form->moduleIndex = form->memberReference = ProcDescriptor::notReferenced;
    }
}

bool ProcedureSymbol::NeedsSetAsideType() const {
    auto isSetAside = [this](ORX_DATATYPE needed) { return owner->names->IsSetAside(needed); };
    for (const ProcDescriptor* form = overloads.get(); form; form = form->next.get()) {
        if (isSetAside(form->resultType) ||
            std::any_of(form->parameters.begin(), form->parameters.end(), isSetAside))
            return true;
    }
    return false;
}

bool ProcedureSymbol::Clean(UnregisterNotice notice) {
    if (!NeedsSetAsideType()) return false;
    if (notice) notice(owner, 0, name.c_str(), nullptr);
    Unregister(owner->names->registeredNames);
    return false;
}

ORX_ERROR ProcedureSymbol::Unregister(SymbolTable& table) {
    RemoveOverloads([](const ProcDescriptor& form) { return !isBuiltin(form); });
    if (!overloads) table.Remove(*this);
    return 0;
}

void removeFormless(SymbolTable& table) {
    for (Symbol *symbol = table.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        bool isFormless =
            symbol->kind == SymbolKind::Procedure && !static_cast<const ProcedureSymbol*>(symbol)->overloads;
        if (isFormless || symbol->kind == SymbolKind::Placeholder) table.Remove(*symbol);
    }
}
