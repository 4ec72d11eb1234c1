/*
 * Lets a debugger enumerate, find and describe the record types of one module or of the Globals. A
 * request picks a type table by its scope, takes a record from it and copies the data into
 * structures of the host. Errors thrown on the way are handed back as codes by resultOf. An
 * enumeration copies its descriptions when it begins, gives out one per call and must be ended to
 * free them.
 */
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "platform/letter_case.h"

// Functions for debuggers about record types.

using TypeTable = std::vector<ModuleType>;
// Lets tableOf return a reference even when the instance has no Globals.
static const TypeTable noTypes;

// The slot is the upper half of the handle: 0x00030000 leads to slot 3. A slot beyond the list
// gives null.
static Module* inSlot(orxInstance& instance, ORX_MODULE handle) {
    uint32_t slot = uint32_t(handle) >> 16;
    return slot < instance.modules.size() ? instance.modules[slot] : nullptr;
}

// Throws for scopes other than those of a module and of the Globals.
static const TypeTable& tableOf(orxInstance& instance, ORX_MODULE module, uint16_t scope) {
    if (scope == ORX_SCOPE_GLOBAL) return instance.globals ? *instance.globals->Types().types : noTypes;
    if (scope != ORX_SCOPE_MODULE) throw orxError(Message::BadTypeFlags);
    const Module* found = inSlot(instance, module);
    if (!found) throw orxError(Message::InvalidModuleHandle);
    return found->userTypes;
}

// The index counts entries of the whole table, where records stand beside other kinds such as
// arrays. A negative index, one past the end and one of another kind end in the same error.
static const ModuleRecord& recordAt(const TypeTable& types, int index) {
    const auto* record = index >= 0 && size_t(index) < types.size()
                             ? std::get_if<ModuleRecord>(&types[size_t(index)])
                             : nullptr;
    if (!record) throw orxError(Message::TypeNotInModule);
    return *record;
}

static void describe(ORX_TYPE_INFO& info, ORX_MODULE module, uint16_t scope, size_t index,
                     const ModuleRecord& record) {
    // Bits 2 and 4 trade places on the way to the host: record flags 5 (1 and 4) become 3 (1 and
    // 2). Other bits are dropped.
    constexpr struct { uint16_t ofRecord, ofInfo; } flags[] = {{1, 1}, {4, 2}, {2, 4}};
    info = {};
    copyText(record.name, info.name, sizeof info.name);
    info.module = module;
    info.index = uint16_t(index);
    info.memberCount = uint16_t(record.members.size());
    info.scope = scope;
    for (auto flag : flags)
        if (record.flags & flag.ofRecord) info.flags |= flag.ofInfo;
}

// ---- Record types

class orxTypeEnumerator {
public:
    orxInstance* instance;
    ORX_MODULE module;
    std::vector<ORX_TYPE_INFO> types;
    size_t next = 0;
};

ORX_ERROR OrxBeginEnumType(orxInstance* instance, ORX_MODULE module, uint16_t scope,
                           orxTypeEnumerator** enumerator) {
    return resultOf([&] {
        auto made = std::make_unique<orxTypeEnumerator>(orxTypeEnumerator{instance, module, {}});
        // Here the scope is a set of bits, unlike in the functions below, which take one scope.
        // With neither bit set the enumeration is empty, without an error.
        for (uint16_t part : {ORX_SCOPE_MODULE, ORX_SCOPE_GLOBAL}) {
            if (!(scope & part)) continue;
            const TypeTable& types = tableOf(*instance, module, part);
            for (size_t i = 0; i < types.size(); i++)
                if (const auto* record = std::get_if<ModuleRecord>(&types[i]))
                    describe(made->types.emplace_back(), module, part, i, *record);
        }
        *enumerator = made.release();
        return 0;
    });
}

ORX_ERROR OrxGetNextType(orxTypeEnumerator* enumerator, ORX_TYPE_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadTypeInfoSize;
    if (enumerator->next == enumerator->types.size()) return Message::EnumerationCompleted;
    const ORX_TYPE_INFO& type = enumerator->types[enumerator->next];
    // The descriptions are copies and outlive their module, so the module is looked up again at
    // each step. Types of the Globals don't depend on it.
    bool isGone = type.scope == ORX_SCOPE_MODULE && !findModule(*enumerator->instance, enumerator->module);
    if (isGone) return Message::InvalidModuleHandle;
    *info = type;
    enumerator->next++;
    return 0;
}

ORX_ERROR OrxEndEnumType(orxTypeEnumerator* enumerator) {
    delete enumerator;
    return 0;
}

// The index found is the position in the whole table, the same that OrxGetTypeInfo and
// OrxGetTypeMembers expect.
ORX_ERROR OrxFindType(orxInstance* instance, ORX_MODULE module, uint16_t scope, const char* name,
                      int16_t* index) {
    return resultOf([&] {
        const TypeTable& types = tableOf(*instance, module, scope);
        bool isExact = instance->HasFlag(ORX_INSTANCE_CASE);
        for (size_t i = 0; i < types.size(); i++) {
            const auto* record = std::get_if<ModuleRecord>(&types[i]);
            if (!record || (isExact ? record->name != name : !platform::equalNoCase(record->name, name)))
                continue;
            *index = int16_t(i);
            return ORX_ERROR{0};
        }
        return Message::TypeNotInModule;
    });
}

ORX_ERROR OrxGetTypeInfo(orxInstance* instance, ORX_MODULE module, uint16_t scope, int16_t index,
                         ORX_TYPE_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadTypeInfoSize;
    return resultOf([&] {
        const ModuleRecord& record = recordAt(tableOf(*instance, module, scope), index);
        // The host's structure is written only after the record has been found, so a failure
        // leaves it as it was.
        describe(*info, module, scope, size_t(index), record);
        return 0;
    });
}

ORX_ERROR OrxGetTypeMembers(orxInstance* instance, ORX_MODULE module, uint16_t scope, int16_t index,
                            ORX_TYPE_MEMBER* members, uint16_t size) {
    return resultOf([&] {
        // Local scope has no table of its own; its types are those of the module.
        uint16_t tableScope = scope == ORX_SCOPE_LOCAL ? uint16_t{ORX_SCOPE_MODULE} : scope;
        const TypeTable& types = tableOf(*instance, module, tableScope);
        if (!inSlot(*instance, module)) return Message::InvalidModuleHandle;
        const ModuleRecord& record = recordAt(types, index);
        // The size is in bytes and must cover all members at once. It is compared as a signed
        // number, so 40000 counts as -25536 and is refused.
        if (int16_t(size) < int(record.members.size() * sizeof *members))
            return Message::TypeMembersBufferTooSmall;
        for (size_t i = 0; i < record.members.size(); i++) {
            // There can be fewer names than members; the rest get an empty name.
            copyText(i < record.memberNames.size() ? record.memberNames[i] : "", members[i].name,
                     sizeof members[i].name);
            members[i].type = record.members[i].type;
            members[i].offset = record.members[i].offset;
        }
        return ORX_ERROR{0};
    });
}

int16_t OrxFindMember() {
    return 1;
}
