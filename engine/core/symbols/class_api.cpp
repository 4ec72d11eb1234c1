#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"

namespace {

orxClass* FindClass(orxInstance& instance, ORX_DATATYPE type) {
    return (type & 0xffff) == ORX_DATATYPE_CLASS ? ClassFromType(instance, type) : nullptr;
}

// The parent has to stay as long as the class does.
orxClass& FindParent(orxInstance& instance, ORX_DATATYPE type) {
    orxClass* parent = FindClass(instance, type);
    if (!parent || parent->storage == orxStorageKind::SetAside) throw orxError(Message::ParentIsNoClass);
    if (!parent->permanent) throw orxError(Message::PermanentUsesTemporaryType);
    return *parent;
}

orxClass* FindParent(orxInstance& instance, uint16_t count, const ORX_DATATYPE* parents) {
    if (count == 0) return nullptr;
    if (count > 1) throw orxError(Message::SeveralParentClasses);
    orxClass& parent = FindParent(instance, *parents);
    if (parent.classFlags & orxClassNoSubclasses) throw orxError(Message::ParentForbidsSubclasses);
    return &parent;
}

ORX_DATATYPE GetClass(orxInstance& instance, const char* name, orxAskHost ask) {
    return orxTypeOrError([&] {
        orxLockGuard guard(instance.namesLock);
        const orxTypeDescriptor* found = name ? LookupType(name, instance, ask) : nullptr;
        if (!found || orxTypeCodeOf(found->type) != orxTypeCode::Class)
            throw orxError(Message::TypeNotInModule);
        return found->type;
    });
}

}  // namespace

ORX_DATATYPE OrxRegisterClass(orxInstance* instance, const char* name, int32_t loadCheck, void* classData,
                              uint16_t parentCount, const ORX_DATATYPE* parents, uint16_t rowCount,
                              const ORX_METHOD* rows, ORX_MISSINGMEMBER_CALLBACK missingMember,
                              ORX_CLASSLOAD_CALLBACK classLoad, uint16_t flags, int16_t* failingRow,
                              ORX_ERROR* rowError) {
    return orxTypeOrError([&] {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxCheckName(name);
        if (LookupType(name, *instance, orxAskHost::No)) throw orxError(Message::RecordTypeRedefinition);
        orxClass* parent = FindParent(*instance, parentCount, parents);
        bool stays = (flags & orxClassPermanent) || orxRegistersPermanently(*instance);
        auto made = std::make_unique<orxClass>(instance, name, stays);
        made->storage = orxStorageKind::Global;
        made->parent = parent;
        made->classFlags = stays ? flags | orxClassPermanent : flags;
        made->loadCheck = loadCheck;
        made->data = classData;
        made->onMissingMember = missingMember;
        made->onLoad = classLoad;
        orxNameScopes& names = *instance->names;
        orxClass* registered = (stays ? names.registeredTypes : names.temporaryTypes).Insert(std::move(made));
        ORX_ERROR error = orxRegisterRows(*instance, registered, {rows, rowCount}, failingRow);
        if (rowError) *rowError = error;
        return registered->type;
    });
}

ORX_ERROR OrxRegisterMethod(orxInstance* instance, ORX_DATATYPE type, uint16_t rowCount,
                            const ORX_METHOD* rows, int16_t* failingRow) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxClass* owner = type == ORX_DT_NOT_A_CLASS ? nullptr : FindClass(*instance, type);
        if (!owner && type != ORX_DT_NOT_A_CLASS) return Message::TypeIsNoClass;
        return orxRegisterRows(*instance, owner, {rows, rowCount}, failingRow);
    });
}

ORX_ERROR OrxSetClassParent(orxInstance* instance, ORX_DATATYPE type, int32_t, ORX_DATATYPE parentType) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxClass* child = FindClass(*instance, type);
        if (!child) return Message::TypeIsNoClass;
        orxClass* parent = parentType ? &FindParent(*instance, parentType) : nullptr;
        if (parent && IsDerivedFrom(*instance, parent->handle, child->handle))
            return Message::ParentIsNoClass;
        child->SetParent(parent);
        return 0;
    });
}

ORX_ERROR OrxGetClassAppl(orxInstance* instance, ORX_DATATYPE type, void** classData) {
    const orxClass* found = FindClass(*instance, type);
    if (!found) return Message::TypeIsNoClass;
    if (classData) *classData = found->data;
    return 0;
}

ORX_DATATYPE OrxGetClass(orxInstance* instance, const char* name) {
    return GetClass(*instance, name, orxAskHost::Yes);
}

ORX_DATATYPE OrxGetClassEx(orxInstance* instance, const char* name, uint16_t flags) {
    return GetClass(*instance, name, flags & 1 ? orxAskHost::No : orxAskHost::Yes);
}

int16_t OrxLocateType(orxInstance* instance, const char* name, ORX_DATATYPE* type) {
    if (!instance || !name || !type) return 1;
    ORX_DATATYPE found = orxTypeOrError([&]() -> ORX_DATATYPE {
        orxLockGuard guard(instance->namesLock);
        const orxTypeDescriptor* descriptor = LookupType(name, *instance);
        return descriptor ? descriptor->type : ORX_DATATYPE_NONE;
    });
    if (!found || OrxIsTypeError(found)) return 1;
    *type = found;
    return 0;
}
