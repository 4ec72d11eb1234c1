#include "interp/modules/module_binding.h"

#include <algorithm>

#include "core/codes/keyword_ids.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "interp/modules/module.h"

// ---- Libraries

static bool isRegisteredByHost(orxInstance& instance, const std::string& library,
                               const LibraryFunction& function) {
    LockGuard guard(instance.namesLock);
    for (const Symbol* symbol = instance.names->registeredNames.First(); symbol; symbol = symbol->next) {
        if (symbol->kind != SymbolKind::Procedure) continue;
        const auto* form = static_cast<const ProcedureSymbol*>(symbol)->overloads.get();
        for (; form; form = form->next.get()) {
            bool isSame =
                function.name.empty() ? form->ordinal == function.ordinal : form->entryName == function.name;
            if (form->library == library && isSame) return true;
        }
    }
    return false;
}

// Functions of libraries that the host has registered are allowed even if it forbids Declare.
static void checkLibraryFunctions(orxInstance& instance, const Module& module) {
    if (!instance.IsForbidden(keywordId::Declare)) return;
    for (const LibraryFunction& function : module.libraryFunctions)
        if (!isRegisteredByHost(instance, module.libraries[function.library].name, function))
            throw orxError(Message::FunctionNotSupportedByHost);
}

void bindModuleLibraries(orxInstance& instance, Module& module) {
    checkLibraryFunctions(instance, module);
    for (ModuleLibrary& library : module.libraries) {
        library.handle = instance.LoadDll(library.name.c_str());
        if (library.handle) continue;
        instance.SetErrorText(Message::CannotLoadLibrary, library.name);
        throw orxError(Message::CannotLoadLibrary);
    }
    for (LibraryFunction& function : module.libraryFunctions) {
        const ModuleLibrary& library = module.libraries[function.library];
        std::string name = function.name.empty() ? "@" + std::to_string(function.ordinal) : function.name;
        function.entry = instance.GetDllProc(library.handle, name.c_str());
        if (function.entry) continue;
        instance.SetErrorText(Message::LibraryFunctionNotFound, name, library.name);
        throw orxError(Message::LibraryFunctionNotFound);
    }
}

void unbindModuleLibraries(orxInstance& instance, Module& module) {
    for (ModuleLibrary& library : module.libraries) {
        if (library.handle) instance.FreeDll(library.handle);
        library.handle = nullptr;
    }
}

// ---- Classes

// Asks the host whether the module was compiled for the present version of the class.
static void checkClass(orxInstance& instance, const Module& module, const ClassReference& reference,
                       const HostClass& type) {
    if (!type.onLoad) return;
    ORX_MODULE previous = std::exchange(instance.callbackModule, module.handle);
    bool accepted = type.onLoad(type.name.c_str(), type.data, type.type, reference.loadCheck, &instance);
    instance.callbackModule = previous;
    if (!accepted) throw orxError(Message::OldClassVersion);
    if (StoredError stored = instance.TakeError(); stored.code) throw orxError(stored.code, stored.text);
}

void bindModuleClasses(orxInstance& instance, Module& module) {
    std::vector<uint16_t> handles;
    std::vector<HostClass*> classes;
    for (const ClassReference& reference : module.classReferences) {
        const TypeDescriptor* type = lookupType(reference.name, instance);
        HostClass* found = type ? classFromType(instance, type->type) : nullptr;
        if (!found) throw orxError(Message::ClassNotInInstance);
        checkClass(instance, module, reference, *found);
        if (reference.moduleHandle >= handles.size()) handles.resize(reference.moduleHandle + size_t{1});
        handles[reference.moduleHandle] = found->handle;
    }
    for (uint16_t handle : handles) {
        if (HostClass* type = classFromType(instance, makeType(TypeCode::Class, handle))) type->AddUse();
    }
    module.typeHandleMap = std::move(handles);
    if (!module.classHandle) return;
    module.classHandle = module.ClassHandle(module.classHandle);
    if (!module.classHandle) throw orxError(Message::BadModuleFormat);
}

void unbindModuleClasses(orxInstance& instance, Module& module) {
    for (uint16_t handle : module.typeHandleMap) {
        if (HostClass* type = classFromType(instance, makeType(TypeCode::Class, handle))) type->ReleaseUse();
    }
    module.typeHandleMap.clear();
}

// ---- Members

static bool sameType(const Module& module, ORX_DATATYPE stored, ORX_DATATYPE registered) {
    bool isClass = isObjectType(registered);
    uint16_t handle = typeHandleOf(stored);
    if (isClass && handle) handle = module.ClassHandle(handle);
    return (stored & 0xffff) == (registered & 0xffff) && handle == typeHandleOf(registered);
}

static bool samePrototype(const Module& module, const MemberReference& stored,
                          const ProcDescriptor& registered) {
    return stored.convention == uint8_t(registered.convention) &&
           stored.invokeKind == uint8_t(registered.invokeKind) &&
           stored.bindingKind == uint8_t(registered.bindingKind) && stored.flags == registered.flags &&
           sameType(module, stored.resultType, registered.resultType) &&
           std::equal(stored.parameterTypes.begin(), stored.parameterTypes.end(),
                      registered.parameters.begin(), registered.parameters.end(),
                      [&](ORX_DATATYPE left, ORX_DATATYPE right) { return sameType(module, left, right); });
}

static const ProcedureSymbol* findMember(orxInstance& instance, const Module& module,
                                         const MemberReference& reference) {
    if (!reference.classHandle) {
        Symbol* symbol = lookupSymbol(reference.name, instance);
        bool isProcedure = symbol && symbol->kind == SymbolKind::Procedure;
        return isProcedure ? static_cast<ProcedureSymbol*>(symbol) : nullptr;
    }
    ORX_DATATYPE type = makeType(TypeCode::Class, module.ClassHandle(reference.classHandle));
    HostClass* owner = classFromType(instance, type);
    return owner ? owner->FindMember(reference.name) : nullptr;
}

void bindModuleMembers(orxInstance& instance, Module& module) {
    for (const MemberReference& reference : module.memberReferences) {
        const ProcedureSymbol* member = findMember(instance, module, reference);
        const ProcDescriptor* form = member ? member->overloads.get() : nullptr;
        while (form && !samePrototype(module, reference, *form)) form = form->next.get();
        if (form && instance.IsForbidden(form->keywordId))
            throw orxError(Message::FunctionNotSupportedByHost);
        if (!form)
            throw orxError(reference.classHandle ? Message::ClassMemberNotRegistered
                                                 : Message::FunctionNotSupportedByHost);
        module.memberBindings.push_back(form);
    }
}
