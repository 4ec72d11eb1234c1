#include "compiler/names/record_types.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

static constexpr uint32_t longestRecord = 32767;

orxTypeDescriptor* orxRecordTypes::BeginType(const char* name, bool permanent, bool askHost) {
    if (LookupType(name, compiler.instance, askHost ? orxAskHost::Yes : orxAskHost::No)) {
        compiler.errors.RaiseError(-2123, name);
        return nullptr;
    }
    auto record =
        std::make_unique<orxTypeDescriptor>(&compiler.instance, name, permanent, orxTypeCode::Record);
    record->storage = orxStorageKind::Module;
    packedOffset = alignedOffset = 0;
    orxNameScopes& names = *compiler.instance.names;
    return (permanent ? names.registeredTypes : names.unitTypes).Insert(std::move(record));
}

void orxRecordTypes::AddTypeMember(orxTypeDescriptor* record, const char* name, ORX_DATATYPE type,
                                   int offset) {
    if (!record || type == ORX_DATATYPE_VOID) return;
    if (type == record->type) {
        compiler.errors.RaiseError(-2407);
        type = ORX_DATATYPE_VOID;
    }
    if (!type) type = ORX_DATATYPE_VOID;
    if (record->members.Find(name)) {
        compiler.errors.RaiseError(-2124, name);
        return;
    }
    auto member = std::make_unique<orxRecordMemberSymbol>(&compiler.instance, name);
    member->type = type;
    member->storage = orxStorageKind::Module;
    uint16_t packedSize = compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Packed);
    if (offset >= 0) {
        member->offset = {uint16_t(offset), uint16_t(offset)};
        packedOffset = std::max(packedOffset, uint16_t(offset + packedSize));
    } else {
        uint16_t alignedSize =
            compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Aligned);
        uint32_t alignment = alignedSize == 2 ? 2 : alignedSize == 4 ? 4 : 8;
        uint32_t aligned = (alignedOffset + alignment - 1) & ~(alignment - 1);
        if (aligned + alignedSize > longestRecord) {
            compiler.errors.RaiseError(-2417);
            aligned = packedOffset = 0;
        }
        member->offset = {packedOffset, uint16_t(aligned)};
        packedOffset += packedSize;
        alignedOffset = uint16_t(aligned + alignedSize);
    }
    record->members.Insert(std::move(member));
}

void orxRecordTypes::EndType(orxTypeDescriptor* record, int size) {
    if (!record) return;
    if (!packedOffset) {
        compiler.errors.RaiseError(-2405);
        packedOffset = alignedOffset = 1;
    }
    record->size = size >= 0 ? orxOffsetPair{uint16_t(size), uint16_t(size)}
                             : orxOffsetPair{packedOffset, alignedOffset};
    uint8_t origin = compiler.source.IsInInclude() ? orxRecordIncluded : orxRecordMainSource;
    if (compiler.isRealCompile && (compiler.options.recordDeclarations & origin))
        compiler.image.RegisterRecordType(*record);
}

ORX_DATATYPE orxRecordTypes::RecordTypeForNew(const char* name) {
    if (orxTypeDescriptor* type = LookupType(name, compiler.instance)) return type->type;
    compiler.errors.RaiseErrorOnce(-2125, name);
    return 0;
}
