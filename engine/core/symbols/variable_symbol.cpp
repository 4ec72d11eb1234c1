/*
 * Ends variables without leaving the default variable of the name scopes pointing at a deleted
 * one.
 */
#include "core/symbols/variable_symbol.h"

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"

VariableSymbol::~VariableSymbol() {
    if (owner && owner->names && owner->names->defaultVariable == this) owner->names->ClearDefaultVariable();
}

bool VariableSymbol::Clean(UnregisterNotice notice) {
    NameScopes& names = *owner->names;
    if (!names.IsSetAside(type)) return false;
    if (notice) notice(owner, 0, name.c_str(), nullptr);
    // The result is dropped, which deletes this object, so no member may be used from here on.
    names.registeredNames.Remove(*this);
    return false;
}

ORX_ERROR VariableSymbol::Unregister(SymbolTable& table) {
    table.Remove(*this);
    return 0;
}
