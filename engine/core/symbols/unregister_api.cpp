/*
 * Lets the host remove registered names: functions and variables, types, and members of classes.
 * Each call does its work under the names lock and is refused while the instance compiles. Symbols
 * decide through Unregister how they go: a variable is deleted at once, whereas a type is set
 * aside, and the clean-up deals with what still refers to it.
 */
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/registration.h"

namespace {

// No name may vanish while a compile refers to it.
template <typename Work>
ORX_ERROR outsideCompiles(orxInstance& instance, Work&& work) {
    // Refuses without waiting for the lock. The test is repeated under the lock, as a compile may
    // have begun meanwhile.
    if (instance.compiling) return Message::UnregisterDuringCompile;
    return resultOf([&] {
        LockGuard guard(instance.namesLock);
        return instance.compiling ? Message::UnregisterDuringCompile : work();
    });
}

// Whether all forms of the function are built in. Only OrxForbid removes these.
bool isOfLanguage(const Symbol& symbol) {
    if (symbol.kind != SymbolKind::Procedure) return false;
    const auto* form = static_cast<const ProcedureSymbol&>(symbol).overloads.get();
    while (form && form->bindingKind == uint16_t(BindingKind::Builtin)) form = form->next.get();
    // One form that isn't built in ends the loop early and gives false, so OrxUnregisterVarFunc
    // goes on to Unregister. A procedure without forms counts as built in.
    return !form;
}

}  // namespace

ORX_ERROR OrxUnregisterVarFunc(orxInstance* instance, const char* name) {
    return outsideCompiles(*instance, [&]() -> ORX_ERROR {
        SymbolTable& names = instance->names->registeredNames;
        Symbol* found = name ? findRegistered(names, name) : nullptr;
        if (!found || isOfLanguage(*found)) return Message::VariableNotFound;
        return found->Unregister(names);
    });
}

ORX_ERROR OrxUnregisterType(orxInstance* instance, const char* name) {
    return outsideCompiles(*instance, [&]() -> ORX_ERROR {
        SymbolTable& types = instance->names->registeredTypes;
        Symbol* found = name ? findRegistered(types, name) : nullptr;
        if (!found) return Message::InvalidType;
        instance->unregistrationsPending = true;
        return found->Unregister(types);
    });
}

ORX_ERROR OrxUnregisterMethod(orxInstance* instance, ORX_DATATYPE type, const char* method) {
    return outsideCompiles(*instance, [&]() -> ORX_ERROR {
        // The low 16 bits tell whether it is a class at all; the whole word is needed to find
        // which one.
        HostClass* owner = (type & 0xffff) == ORX_DATATYPE_CLASS ? classFromType(*instance, type) : nullptr;
        if (!owner) return Message::TypeIsNoClass;
        // A null name is looked up as an empty one.
        ProcedureSymbol* member = owner->FindRegisteredMember(method ? method : "");
        if (!member) {
            instance->SetErrorText(Message::NotAClassMember, method, owner->name);
            return Message::NotAClassMember;
        }
        owner->RemoveMember(*member);
        return 0;
    });
}

ORX_ERROR OrxUnregisterClean(orxInstance* instance, ORX_UNREGISTER_CALLBACK callback) {
    return outsideCompiles(*instance, [&]() -> ORX_ERROR {
        finishUnregistrations(*instance, callback);
        return 0;
    });
}
