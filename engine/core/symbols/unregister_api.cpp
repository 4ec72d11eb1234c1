#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"

namespace {

// No name may vanish while a compile refers to it.
template <typename Work>
ORX_ERROR OutsideCompiles(orxInstance& instance, Work&& work) {
    if (instance.compiling) return Message::UnregisterDuringCompile;
    return orxResultOf([&] {
        orxLockGuard guard(instance.namesLock);
        return instance.compiling ? Message::UnregisterDuringCompile : work();
    });
}

}  // namespace

ORX_ERROR OrxUnregisterVarFunc(orxInstance* instance, const char* name) {
    return OutsideCompiles(*instance, [&]() -> ORX_ERROR {
        orxSymbolTable& names = instance->names->registeredNames;
        orxSymbol* found = name ? orxFindRegistered(names, name) : nullptr;
        return found ? found->Unregister(names) : Message::VariableNotFound;
    });
}

ORX_ERROR OrxUnregisterType(orxInstance* instance, const char* name) {
    return OutsideCompiles(*instance, [&]() -> ORX_ERROR {
        orxSymbolTable& types = instance->names->registeredTypes;
        orxSymbol* found = name ? orxFindRegistered(types, name) : nullptr;
        if (!found) return Message::InvalidType;
        instance->unregistrationsPending = true;
        return found->Unregister(types);
    });
}

ORX_ERROR OrxUnregisterMethod(orxInstance* instance, ORX_DATATYPE type, const char* method) {
    return OutsideCompiles(*instance, [&]() -> ORX_ERROR {
        orxClass* owner = (type & 0xffff) == ORX_DATATYPE_CLASS ? ClassFromType(*instance, type) : nullptr;
        if (!owner) return Message::TypeIsNoClass;
        orxProcedureSymbol* member = owner->FindRegisteredMember(method ? method : "");
        if (!member) {
            instance->SetErrorText(Message::NotAClassMember, method, owner->name);
            return Message::NotAClassMember;
        }
        owner->RemoveMember(*member);
        return 0;
    });
}

ORX_ERROR OrxUnregisterClean(orxInstance* instance, ORX_UNREGISTER_CALLBACK callback) {
    return OutsideCompiles(*instance, [&]() -> ORX_ERROR {
        orxFinishUnregistrations(*instance, callback);
        return 0;
    });
}
