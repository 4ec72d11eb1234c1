#include "core/symbols/procedure_symbol.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"

static bool isBuiltin(const orxProcDescriptor& form) {
    return form.convention == int32_t(orxCallingConvention::Builtin);
}

void orxProcedureSymbol::AddOverload(std::unique_ptr<orxProcDescriptor> procedure) {
    procedure->next = std::move(overloads);
    overloads = std::move(procedure);
}

void orxProcedureSymbol::Retire(std::unique_ptr<orxProcDescriptor>& form) {
    std::unique_ptr<orxProcDescriptor> removed = std::move(form);
    form = std::move(removed->next);
    owner->names->Retire(std::move(removed));
}

void orxProcedureSymbol::Unbind() {
    orxVariableSymbol::Unbind();
    RemoveOverloads([](const orxProcDescriptor& form) { return form.flags & orxProcedureTemporary; });
    for (orxProcDescriptor* form = overloads.get(); form; form = form->next.get()) {
        if (!isBuiltin(*form)) form->moduleIndex = form->memberReference = orxProcDescriptor::notReferenced;
    }
}

bool orxProcedureSymbol::NeedsSetAsideType() const {
    auto isSetAside = [this](ORX_DATATYPE needed) { return owner->names->IsSetAside(needed); };
    for (const orxProcDescriptor* form = overloads.get(); form; form = form->next.get()) {
        if (isSetAside(form->resultType) ||
            std::any_of(form->parameters.begin(), form->parameters.end(), isSetAside))
            return true;
    }
    return false;
}

bool orxProcedureSymbol::Clean(orxUnregisterNotice notice) {
    if (!NeedsSetAsideType()) return false;
    if (notice) notice(owner, 0, name.c_str(), nullptr);
    Unregister(owner->names->registeredNames);
    return false;
}

ORX_ERROR orxProcedureSymbol::Unregister(orxSymbolTable& table) {
    RemoveOverloads([](const orxProcDescriptor& form) { return !isBuiltin(form); });
    if (!overloads) table.Remove(*this);
    return 0;
}

void orxRemoveFormless(orxSymbolTable& table) {
    for (orxSymbol *symbol = table.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        bool isFormless = symbol->kind == orxSymbolKind::Procedure &&
                          !static_cast<const orxProcedureSymbol*>(symbol)->overloads;
        if (isFormless || symbol->kind == orxSymbolKind::Placeholder) table.Remove(*symbol);
    }
}
