#include "core/symbols/name_scopes.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/host_class.h"

NameScopes::NameScopes(orxInstance& instance) : owner(instance) {
    if (instance.HasFlag(ORX_INSTANCE_CASE)) MakeCaseSensitive();
}

NameScopes::~NameScopes() = default;

void NameScopes::MakeCaseSensitive() {
    for (SymbolTable* table : {&localNames, &unitNames, &temporaryNames, &registeredNames, &dialogTypes,
                               &unitTypes, &temporaryTypes, &registeredTypes, &setAsideTypes})
        table->MakeCaseSensitive();
}

void NameScopes::EndProcedure() {
    localNames.Clear();
    dialogTypes.Clear();
}

// A module that was loaded, or a Global that was made, while the compile ran may need what was registered for
// it.
void NameScopes::KeepTemporariesInUse() {
    for (Symbol* symbol = temporaryNames.First(); symbol; symbol = symbol->next) {
        if (symbol->kind != SymbolKind::Procedure) continue;
        static_cast<ProcedureSymbol*>(symbol)->RemoveOverloads([](const ProcDescriptor&) { return true; });
    }
    for (Symbol *symbol = temporaryTypes.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        if (symbol->kind != SymbolKind::Type) continue;
        auto& type = static_cast<TypeDescriptor&>(*symbol);
        if (!type.IsInUse()) continue;
        typeHandles.Keep(type.handle);
        SetAside(type, temporaryTypes);
    }
}

void NameScopes::EndCompile() {
    EndProcedure();
    KeepTemporariesInUse();
    for (SymbolTable* table : {&temporaryNames, &unitNames, &temporaryTypes, &unitTypes}) table->Clear();
    typeHandles.ReleaseTemporary();
    for (SymbolTable* table : {&registeredNames, &registeredTypes}) table->UnbindAll();
    removeFormless(registeredNames);
    DropRetired();
}

bool NameScopes::IsSetAside(ORX_DATATYPE type) const {
    if (!(type & ORX_DATATYPE_STRUCTURE)) return false;
    const TypeDescriptor* descriptor = typeHandles.Descriptor(typeHandleOf(type));
    return descriptor && descriptor->storage == StorageKind::SetAside;
}

void NameScopes::SetAside(TypeDescriptor& type, SymbolTable& from) {
    setAsideTypes.Insert(from.Remove(type))->storage = StorageKind::SetAside;
}

void NameScopes::DropSetAsideTypes() {
    for (Symbol* symbol = setAsideTypes.First(); symbol; symbol = symbol->next)
        static_cast<TypeDescriptor*>(symbol)->KeepForObjects();
    for (Symbol *symbol = setAsideTypes.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        if (!static_cast<TypeDescriptor*>(symbol)->IsInUse()) setAsideTypes.Remove(*symbol);
    }
}

void NameScopes::Retire(std::unique_ptr<ProcDescriptor> procedure) {
    retired.push_back(std::move(procedure));
}

void NameScopes::DropRetired() {
    LockGuard guard(owner.moduleLock);
    auto isLoaded = [](const Module* module) { return module != nullptr; };
    if (std::none_of(owner.modules.begin(), owner.modules.end(), isLoaded)) retired.clear();
}

static InstanceStep startNames(InstanceMoment::StartNames, [](orxInstance& instance) -> ORX_ERROR {
    instance.names = new NameScopes(instance);
    return 0;
});

static InstanceStep stopNames(InstanceMoment::StopNames, [](orxInstance& instance) -> ORX_ERROR {
    delete instance.names;
    instance.names = nullptr;
    return 0;
});
