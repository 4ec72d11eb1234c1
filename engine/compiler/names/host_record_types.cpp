/*
 * Lets a host register record types without source text. The members are checked first while the
 * instance's names are locked, then a Parser lays out the record by the steps BeginType,
 * AddTypeMember and EndType. OrxRegisterType is the short form, with neither offsets nor size
 * given.
 */
#include "compiler/parser.h"
#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"
#include "core/symbols/type_descriptor.h"
#include "core/symbols/variable_symbol.h"

// Record types of a host. They are laid out by a compiler that reads no source.

static constexpr uint16_t offsetsGiven = 1, sizeGiven = 2;

ORX_DATATYPE OrxRegisterTypeEx(orxInstance* instance, const char* name, uint16_t memberCount,
                               const ORX_TYPE_MEMBER* members, uint16_t size, uint16_t flags) {
    return typeOrError([&] {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        bool stays = registersPermanently(*instance);
        std::span rows(members, memberCount);
        // Checking each member before BeginType means that a bad type leaves nothing in the
        // tables. A permanent record must not refer to a type that may go before it.
        for (const ORX_TYPE_MEMBER& row : rows) {
            checkType(*instance, row.type);
            if (stays && isTemporaryType(*instance, row.type))
                throw orxError(Message::PermanentUsesTemporaryType);
        }

        Parser compiler(*instance);
        // The first error ends the registration.
        compiler.callbacks.error.Set(
            [](int16_t, ORX_ERROR code, int32_t, const char*, const char*) { return code; });
        SymbolTable& types = stays ? instance->names->registeredTypes : instance->names->temporaryTypes;
        TypeDescriptor* record = compiler.recordTypes.BeginType(name, types, false);
        try {
            // An offset that isn't given is passed as -1, because 0 is a real offset.
            for (const ORX_TYPE_MEMBER& row : rows)
                compiler.recordTypes.AddTypeMember(record, row.name, row.type,
                                                   flags & offsetsGiven ? row.offset : -1);
            compiler.recordTypes.EndType(record, flags & sizeGiven ? size : -1);
        } catch (...) {
            // Otherwise the name would stay taken by a record with only part of its members.
            types.Remove(*record);
            throw;
        }
        record->registrationFlags |= variableRegistered;
        return record->type;
    });
}

ORX_DATATYPE OrxRegisterType(orxInstance* instance, const char* name, uint16_t memberCount,
                             const ORX_TYPE_MEMBER* members) {
    // With flags 0 the size 0 is ignored and EndType gets -1.
    return OrxRegisterTypeEx(instance, name, memberCount, members, 0, 0);
}
