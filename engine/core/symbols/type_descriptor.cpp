/*
 * Ties a record type to its handle and decides when it goes. The constructor takes the handle and
 * builds the type word from it, and the destructor withdraws it. Unregistering sets the type aside
 * instead of deleting it here, and Clean does the same to a type with a member whose type is set
 * aside.
 */
#include "core/symbols/type_descriptor.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/symbols/lookup.h"
#include "core/symbols/name_scopes.h"

OffsetPair sizeOfType(orxInstance& instance, ORX_DATATYPE type) {
    uint16_t size = valueSize(type);
    // An array counts by its own value size, even when its elements are records.
    if ((type & ORX_DATATYPE_ARRAY) || !isRecordType(type)) return {size, size};
    const TypeDescriptor* record = descriptorFromTypeHandle(instance, typeHandleOf(type));
    if (!record) return {};
    return {record->size.packed, uint16_t(roundToCells(record->size.aligned))};
}

TypeDescriptor::TypeDescriptor(orxInstance* instance, std::string_view symbolName, bool isPermanent,
                               TypeCode code)
    : Symbol(instance, symbolName, SymbolKind::Type),
      members(instance->names->IsCaseSensitive()),
      handle(instance->names->typeHandles.NewHandle(*this, isPermanent)),
      permanent(isPermanent) {
    if (!handle) throw orxError(Message::OutOfMemory);
    type = makeType(code, handle);
}

TypeDescriptor::~TypeDescriptor() {
    owner->names->typeHandles.Forget(handle, !wasUsed);
}

void TypeDescriptor::Unbind() {
    members.UnbindAll();
    moduleIndex = notInModule;
    memberFlags = notCollected;
}

bool TypeDescriptor::Clean(UnregisterNotice notice) {
    NameScopes& names = *owner->names;
    for (const Symbol* member = members.First(); member; member = member->next) {
        if (!names.IsSetAside(member->type)) continue;
        if (notice) notice(owner, 1, name.c_str(), member->name.c_str());
        names.SetAside(*this, names.registeredTypes);
        // Records that contain this one may have been passed already, so the walk has to start
        // again.
        return true;
    }
    return false;
}

ORX_ERROR TypeDescriptor::Unregister(SymbolTable& table) {
    owner->names->SetAside(*this, table);
    return 0;
}
