#include "core/symbols/variable_symbol.h"

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"

orxVariableSymbol::~orxVariableSymbol() {
    if (owner && owner->names && owner->names->defaultVariable == this) owner->names->ClearDefaultVariable();
}

bool orxVariableSymbol::Clean(orxUnregisterNotice notice) {
    orxNameScopes& names = *owner->names;
    if (!names.IsSetAside(type)) return false;
    if (notice) notice(owner, 0, name.c_str(), nullptr);
    names.registeredNames.Remove(*this);
    return false;
}

ORX_ERROR orxVariableSymbol::Unregister(orxSymbolTable& table) {
    table.Remove(*this);
    return 0;
}
