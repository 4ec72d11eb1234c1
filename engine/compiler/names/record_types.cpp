/*
 * Lays out a record type in three steps: BeginType enters an empty descriptor in a symbol table,
 * AddTypeMember places a member in a packed and an aligned layout, and EndType turns the two
 * running offsets into the record's size. The offsets belong to this object and not to the
 * descriptor, so one record has to be ended before the next begins. A null descriptor from
 * BeginType can be passed on, as the later steps then do nothing.
 */
#include "compiler/names/record_types.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

static constexpr uint32_t longestRecord = 32767;

TypeDescriptor* RecordTypes::BeginType(const char* name, SymbolTable& types, bool askHost) {
    if (lookupType(name, compiler.instance, askHost ? AskHost::Yes : AskHost::No)) {
        compiler.errors.RaiseError(Message::RecordTypeRedefinition, name);
        return nullptr;
    }
    bool permanent = &types == &compiler.instance.names->registeredTypes;
    auto record = std::make_unique<TypeDescriptor>(&compiler.instance, name, permanent, TypeCode::Record);
    record->storage = StorageKind::Module;
    packedOffset = alignedOffset = 0;
    return types.Insert(std::move(record));
}

void RecordTypes::AddTypeMember(TypeDescriptor* record, const char* name, ORX_DATATYPE type, int offset) {
    if (!record || type == ORX_DATATYPE_VOID) return;
    // A record that holds itself would have no finite size, so the member becomes a Variant and
    // the layout can go on.
    if (type == record->type) {
        compiler.errors.RaiseError(Message::RecursiveType);
        type = ORX_DATATYPE_VARIANT;
    }
    if (!type) type = ORX_DATATYPE_VOID;
    if (record->members.Find(name)) {
        compiler.errors.RaiseError(Message::TypeMemberRedefinition, name);
        return;
    }
    auto member = std::make_unique<RecordMemberSymbol>(&compiler.instance, name);
    member->type = type;
    member->storage = StorageKind::Module;
    auto [packedSize, alignedSize] = sizeOfType(compiler.instance, type);
    // With a given offset both layouts agree. The maximum keeps the furthest end, so such members
    // may overlap or come in any order.
    if (offset >= 0) {
        if (uint32_t(offset) + packedSize > longestRecord)
            compiler.errors.RaiseError(Message::TooManyVariables);
        member->offset = {uint16_t(offset), uint16_t(offset)};
        packedOffset = alignedOffset = std::max(packedOffset, uint16_t(offset + packedSize));
    } else {
        // Sizes 2 and 4 align to themselves, all others to 8. A 2-byte member followed by an
        // 8-byte one puts the second at packed 2 and aligned (2 + 7) & ~7 = 8.
        uint32_t alignment = alignedSize == 2 ? 2 : alignedSize == 4 ? 4 : 8;
        uint32_t aligned = (alignedOffset + alignment - 1) & ~(alignment - 1);
        if (aligned + alignedSize > longestRecord) {
            compiler.errors.RaiseError(Message::TooManyVariables);
            aligned = packedOffset = 0;
        }
        member->offset = {packedOffset, uint16_t(aligned)};
        packedOffset += packedSize;
        alignedOffset = uint16_t(aligned + alignedSize);
    }
    record->members.Insert(std::move(member));
}

void RecordTypes::EndType(TypeDescriptor* record, int size) {
    if (!record) return;
    if (!packedOffset) {
        compiler.errors.RaiseError(Message::ElementNotDefined);
        packedOffset = alignedOffset = 1;
    }
    uint16_t given = std::max(uint16_t(std::max(size, 0)), packedOffset);  // it never cuts off a member
    // A given size of 10 with members that end at 12 becomes 12 in both layouts. Without one, the
    // aligned size ends with the last member and gets no padding.
    record->size = size >= 0 ? OffsetPair{given, given} : OffsetPair{packedOffset, alignedOffset};
    uint8_t origin = compiler.source.IsInInclude() ? recordIncluded : recordMainSource;
    if (compiler.isRealCompile && (compiler.options.recordDeclarations & origin))
        compiler.image.RegisterRecordType(*record);
}

ORX_DATATYPE RecordTypes::RecordTypeForNew(const char* name) {
    if (ORX_DATATYPE type = getNamedTypeWord(compiler.instance, name, false)) return type;
    compiler.errors.RaiseErrorOnce(Message::NotARecordType, name);
    return 0;
}
