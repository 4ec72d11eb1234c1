/*
 * Host calls that register classes and their methods, change a parent, and look classes up by name
 * or type. The registering calls hold namesLock, finish pending unregistrations and check their
 * arguments before they enter anything. Failures inside are thrown as orxError or returned as a
 * message, and typeOrError and resultOf wrap this work to give the host a plain result. Changes to
 * the members and use counts themselves are left to HostClass and registerRows.
 */
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"

namespace {

HostClass* findClass(orxInstance& instance, ORX_DATATYPE type) {
    // The low 16 bits of a type tell its kind; a type of another kind gives null without a lookup.
    return (type & 0xffff) == ORX_DATATYPE_CLASS ? classFromType(instance, type) : nullptr;
}

// The parent has to stay as long as the class does.
HostClass& findParent(orxInstance& instance, ORX_DATATYPE type) {
    HostClass* parent = findClass(instance, type);
    // A class that was set aside can still be reached by its type, but takes no new children.
    if (!parent || parent->storage == StorageKind::SetAside) throw orxError(Message::ParentIsNoClass);
    // Holds for a temporary child too: the parent has to be permanent whatever the child is.
    if (!parent->permanent) throw orxError(Message::PermanentUsesTemporaryType);
    return *parent;
}

HostClass* findParent(orxInstance& instance, uint16_t count, const ORX_DATATYPE* parents) {
    // With a count of 0 `parents` isn't read, so it may be null then.
    if (count == 0) return nullptr;
    if (count > 1) throw orxError(Message::SeveralParentClasses);
    HostClass& parent = findParent(instance, *parents);
    if (parent.classFlags & classNoSubclasses) throw orxError(Message::ParentForbidsSubclasses);
    return &parent;
}

ORX_DATATYPE getClass(orxInstance& instance, const char* name, AskHost ask) {
    return typeOrError([&] {
        LockGuard guard(instance.namesLock);
        const TypeDescriptor* found = name ? lookupType(name, instance, ask) : nullptr;
        // A null name, an unknown one and the name of a type that is no class all end in the same
        // error.
        if (!found || typeCodeOf(found->type) != TypeCode::Class) throw orxError(Message::TypeNotInModule);
        return found->type;
    });
}

}  // namespace

ORX_DATATYPE OrxRegisterClass(orxInstance* instance, const char* name, int32_t loadCheck, void* classData,
                              uint16_t parentCount, const ORX_DATATYPE* parents, uint16_t rowCount,
                              const ORX_METHOD* rows, ORX_MISSINGMEMBER_CALLBACK missingMember,
                              ORX_CLASSLOAD_CALLBACK classLoad, uint16_t flags, int16_t* failingRow,
                              ORX_ERROR* rowError) {
    return typeOrError([&] {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        // The host isn't asked for the name, since it is the one that is registering it now.
        if (lookupType(name, *instance, AskHost::No)) throw orxError(Message::RecordTypeRedefinition);
        // Found before the class is made, so that a bad parent leaves nothing registered.
        HostClass* parent = findParent(*instance, parentCount, parents);
        bool stays = (flags & classPermanent) || registersPermanently(*instance);
        auto made = std::make_unique<HostClass>(instance, name, stays);
        made->storage = StorageKind::Global;
        made->parent = parent;
        // A class can be permanent without having asked for it; the flag is added then, so that it
        // agrees with the scope the class goes into.
        made->classFlags = stays ? flags | classPermanent : flags;
        made->loadCheck = loadCheck;
        made->data = classData;
        made->onMissingMember = missingMember;
        made->onLoad = classLoad;
        NameScopes& names = *instance->names;
        HostClass* registered =
            (stays ? names.registeredTypes : names.temporaryTypes).Insert(std::move(made));
        // An error returned for a row doesn't take the class back: the caller still gets the type,
        // and learns of the error through `rowError` and `failingRow`.
        ORX_ERROR error = registerRows(*instance, registered, {rows, rowCount}, failingRow);
        if (rowError) *rowError = error;
        return registered->type;
    });
}

ORX_ERROR OrxRegisterMethod(orxInstance* instance, ORX_DATATYPE type, uint16_t rowCount,
                            const ORX_METHOD* rows, int16_t* failingRow) {
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        HostClass* owner = type == ORX_DT_NOT_A_CLASS ? nullptr : findClass(*instance, type);
        // A null owner is right for ORX_DT_NOT_A_CLASS alone, whose rows belong to no class.
        if (!owner && type != ORX_DT_NOT_A_CLASS) return Message::TypeIsNoClass;
        return registerRows(*instance, owner, {rows, rowCount}, failingRow);
    });
}

ORX_ERROR OrxSetClassParent(orxInstance* instance, ORX_DATATYPE type, int32_t, ORX_DATATYPE parentType) {
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        HostClass* child = findClass(*instance, type);
        if (!child) return Message::TypeIsNoClass;
        HostClass* parent = parentType ? &findParent(*instance, parentType) : nullptr;
        // Keeps the chain of parents free of loops. If B derives from A, B can't become the parent
        // of A: walks such as FindSpecialMember follow `parent` until null and would never end.
        if (parent && isDerivedFrom(*instance, parent->handle, child->handle))
            return Message::ParentIsNoClass;
        child->SetParent(parent);
        return 0;
    });
}

ORX_ERROR OrxGetClassAppl(orxInstance* instance, ORX_DATATYPE type, void** classData) {
    const HostClass* found = findClass(*instance, type);
    if (!found) return Message::TypeIsNoClass;
    // With a null `classData` the call just tells whether the type is a class.
    if (classData) *classData = found->data;
    return 0;
}

ORX_DATATYPE OrxGetClass(orxInstance* instance, const char* name) {
    return getClass(*instance, name, AskHost::Yes);
}

ORX_DATATYPE OrxGetClassEx(orxInstance* instance, const char* name, uint16_t flags) {
    // The lowest bit keeps the host from being asked; the other bits are ignored.
    return getClass(*instance, name, flags & 1 ? AskHost::No : AskHost::Yes);
}

int16_t OrxLocateType(orxInstance* instance, const char* name, ORX_DATATYPE* type) {
    if (!instance || !name || !type) return 1;
    ORX_DATATYPE found = typeOrError([&]() -> ORX_DATATYPE {
        LockGuard guard(instance->namesLock);
        const TypeDescriptor* descriptor = lookupType(name, *instance);
        return descriptor ? descriptor->type : ORX_DATATYPE_NONE;
    });
    // Not found gives 0 and a thrown error gives an error type; the caller sees 1 for both, and
    // `type` stays as it was.
    if (!found || OrxIsTypeError(found)) return 1;
    *type = found;
    return 0;
}
