#include "core/symbols/type_descriptor.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"

orxTypeDescriptor::orxTypeDescriptor(orxInstance* instance, std::string_view symbolName, bool isPermanent,
                                     orxTypeCode code)
    : orxSymbol(instance, symbolName, orxSymbolKind::Type),
      members(instance->names->IsCaseSensitive()),
      handle(instance->names->typeHandles.NewHandle(*this, isPermanent)),
      permanent(isPermanent) {
    if (!handle) throw orxError(Message::OutOfMemory);
    type = orxMakeType(code, handle);
}

orxTypeDescriptor::~orxTypeDescriptor() {
    owner->names->typeHandles.Forget(handle, !wasUsed);
}

void orxTypeDescriptor::Unbind() {
    members.UnbindAll();
    moduleIndex = notInModule;
    memberFlags = notCollected;
}

bool orxTypeDescriptor::Clean(orxUnregisterNotice notice) {
    orxNameScopes& names = *owner->names;
    for (const orxSymbol* member = members.First(); member; member = member->next) {
        if (!names.IsSetAside(member->type)) continue;
        if (notice) notice(owner, 1, name.c_str(), member->name.c_str());
        names.SetAside(*this, names.registeredTypes);
        return true;
    }
    return false;
}

ORX_ERROR orxTypeDescriptor::Unregister(orxSymbolTable& table) {
    owner->names->SetAside(*this, table);
    return 0;
}
