#include "core/symbols/name_scopes.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/host_class.h"

orxNameScopes::orxNameScopes(orxInstance& instance) : owner(instance) {
    if (instance.HasFlag(ORX_INSTANCE_CASE)) MakeCaseSensitive();
}

orxNameScopes::~orxNameScopes() = default;

void orxNameScopes::MakeCaseSensitive() {
    for (orxSymbolTable* table : {&localNames, &unitNames, &temporaryNames, &registeredNames, &dialogTypes,
                                  &unitTypes, &temporaryTypes, &registeredTypes, &setAsideTypes})
        table->Rehash();
}

void orxNameScopes::EndProcedure() {
    localNames.Clear();
    dialogTypes.Clear();
}

// A module that was loaded, or a Global that was made, while the compile ran may need what was registered for
// it.
void orxNameScopes::KeepTemporariesInUse() {
    for (orxSymbol* symbol = temporaryNames.First(); symbol; symbol = symbol->next) {
        if (symbol->kind != orxSymbolKind::Procedure) continue;
        static_cast<orxProcedureSymbol*>(symbol)->RemoveOverloads(
            [](const orxProcDescriptor&) { return true; });
    }
    for (orxSymbol *symbol = temporaryTypes.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        if (symbol->kind != orxSymbolKind::Type) continue;
        auto& type = static_cast<orxTypeDescriptor&>(*symbol);
        if (!type.IsInUse()) continue;
        typeHandles.Keep(type.handle);
        SetAside(type, temporaryTypes);
    }
}

void orxNameScopes::EndCompile() {
    EndProcedure();
    KeepTemporariesInUse();
    for (orxSymbolTable* table : {&temporaryNames, &unitNames, &temporaryTypes, &unitTypes}) table->Clear();
    typeHandles.ReleaseTemporary();
    for (orxSymbolTable* table : {&registeredNames, &registeredTypes}) table->UnbindAll();
    orxRemoveFormless(registeredNames);
    DropRetired();
}

bool orxNameScopes::IsSetAside(ORX_DATATYPE type) const {
    if (!(type & ORX_DATATYPE_STRUCTURE)) return false;
    const orxTypeDescriptor* descriptor = typeHandles.Descriptor(orxTypeHandleOf(type));
    return descriptor && descriptor->storage == orxStorageKind::SetAside;
}

void orxNameScopes::SetAside(orxTypeDescriptor& type, orxSymbolTable& from) {
    setAsideTypes.Insert(from.Remove(type))->storage = orxStorageKind::SetAside;
}

void orxNameScopes::DropSetAsideTypes() {
    for (orxSymbol* symbol = setAsideTypes.First(); symbol; symbol = symbol->next)
        static_cast<orxTypeDescriptor*>(symbol)->KeepForObjects();
    for (orxSymbol *symbol = setAsideTypes.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        if (!static_cast<orxTypeDescriptor*>(symbol)->IsInUse()) setAsideTypes.Remove(*symbol);
    }
}

void orxNameScopes::Retire(std::unique_ptr<orxProcDescriptor> procedure) {
    retired.push_back(std::move(procedure));
}

void orxNameScopes::DropRetired() {
    orxLockGuard guard(owner.moduleLock);
    auto isLoaded = [](const orxModule* module) { return module != nullptr; };
    if (std::none_of(owner.modules.begin(), owner.modules.end(), isLoaded)) retired.clear();
}

static orxInstanceStep startNames(orxInstanceMoment::StartNames, [](orxInstance& instance) -> ORX_ERROR {
    instance.names = new orxNameScopes(instance);
    return 0;
});

static orxInstanceStep stopNames(orxInstanceMoment::StopNames, [](orxInstance& instance) -> ORX_ERROR {
    delete instance.names;
    instance.names = nullptr;
    return 0;
});
