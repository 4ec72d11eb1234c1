/*
 * Condenses types, constants, records and procedures into CRC-32 values. Each signature starts
 * from the same value and passes the running sum through every piece that is added, so the order
 * and the width of the pieces shape the result. The work for a single type word is shared: records
 * run it over their members, procedures over their result and parameters.
 */
#include "core/modules/signatures.h"

#include <algorithm>
#include <array>

#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"
#include "platform/checksum.h"
#include "platform/letter_case.h"

// The bytes that stand for things in a signature. Compiled modules hold the results, so they never change.

static constexpr uint8_t fixedArrayMark = 0x10, dynamicArrayMark = 0x11;
static constexpr uint8_t recordMark = 0x20, classMark = 0x22, handleMark = 0x23;
static constexpr uint8_t procedureMark = 0x40;
static constexpr uint8_t byValueMark = 0x60, optionalMark = 0x70;
static constexpr uint8_t constantMark = 0x08;

// Adds as many bytes as the type of the value has, so the casts at the calls are part of the
// signature.
template <typename Value>
static uint32_t add(uint32_t crc, Value value) {
    return platform::crc32(crc, &value, sizeof value);
}

// Letters are added in upper case, so names that differ only by case give the same signature.
static uint32_t addName(uint32_t crc, uint8_t mark, std::string_view name) {
    crc = add(crc, mark);
    for (char letter : name) crc = add(crc, platform::toUpper(letter));
    return crc;
}

// Null when the index is out of range or names the other kind of type; callers then add zeros or
// an empty name.
template <typename Description>
static const Description* find(const SignatureTypes& types, uint16_t index) {
    return index < types.types.size() ? std::get_if<Description>(&types.types[index]) : nullptr;
}

// 0 for the types that have no byte of their own.
static constexpr uint8_t markOf(TypeCode code) {
    switch (code) {
        case TypeCode::String: return 0x01;
        case TypeCode::Void: return 0x02;
        case TypeCode::FixedString: return 0x03;
        case TypeCode::Integer: return 0x04;
        case TypeCode::Long: return 0x05;
        case TypeCode::Single: return 0x06;
        case TypeCode::Double: return 0x07;
        case TypeCode::Currency: return 0x09;
        case TypeCode::Date: return 0x0a;
        case TypeCode::Variant: return 0x0b;
        default: return 0;
    }
}

// The hash of the class name is folded into the one mark byte: hash 0x1234 with mark 0x22 gives
// 0x12 ^ 0x34 ^ 0x22 = 0x04. An unknown handle leaves the bare mark.
static uint32_t addClass(const SignatureTypes& types, uint32_t crc, uint8_t mark, uint16_t handle) {
    const TypeDescriptor* type = descriptorFromTypeHandle(types.instance, handle);
    uint16_t hash = type ? nameHash(type->name, types.instance.HasFlag(ORX_INSTANCE_CASE)) : uint16_t{0};
    return add(crc, uint8_t(mark ^ hash >> 8 ^ hash));
}

// Adds either the name alone or the signature stored in the record, which covers its members.
static uint32_t addRecord(const SignatureTypes& types, uint32_t crc, uint16_t index, bool useName) {
    const auto* record = find<ModuleRecord>(types, index);
    if (useName) return addName(crc, recordMark, record ? record->name : std::string());
    return add(add(crc, recordMark), record ? record->signature : 0u);
}

static uint32_t addArray(uint32_t crc, const ModuleArray* array) {
    crc = add(crc, fixedArrayMark);
    crc = add(crc, uint8_t(array ? array->bounds.size() : 0));
    if (!array) return crc;
    for (ORX_BOUNDS bounds : array->bounds) crc = add(add(crc, bounds.lower), bounds.upper);
    return crc;
}

uint32_t typeSignatureEx(const SignatureTypes& types, uint32_t crc, ORX_DATATYPE type, bool useRecordName,
                         bool useElementHandle) {
    constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;
    if (type & ORX_DATATYPE_BYVAL) crc = add(crc, byValueMark);
    if (type & ORX_DATATYPE_OPTIONAL) crc = add(crc, optionalMark);
    // The flags were added as marks of their own, so a ByVal Integer, 0x180, adds 0x60 and then
    // 0x04.
    auto code = TypeCode(type & 0xffff & ~(ORX_DATATYPE_BYVAL | ORX_DATATYPE_OPTIONAL | arrayFlags));
    uint16_t handle = typeHandleOf(type);
    if (type & arrayFlags) {
        const auto* array = find<ModuleArray>(types, handle);
        crc = type & ORX_DATATYPE_DYNAMIC ? add(crc, dynamicArrayMark) : addArray(crc, array);
        // The high word of an array type names the array's descriptor, so it must not pass for the
        // element's handle. Records and classes get theirs from the descriptor, unless the caller
        // says that the high word already is the element's.
        if (!(type & ORX_DATATYPE_STRUCTURE))
            handle = 0;
        else if (!useElementHandle)
            handle = array ? typeHandleOf(array->elementType) : uint16_t{0};
    }
    switch (code) {
        case TypeCode::Record: return addRecord(types, crc, handle, useRecordName);
        case TypeCode::Class: return addClass(types, crc, classMark, handle);
        case TypeCode::Handle: return addClass(types, crc, handleMark, handle);
        default: break;
    }
    if (uint8_t mark = markOf(code)) crc = add(crc, mark);
    // The length stands in the high word: for 20 characters the bytes are 0x03, 0x23, 0x23, then
    // 20 in two bytes. For an array the length was set to 0 above.
    if (code == TypeCode::FixedString) crc = add(add(add(crc, uint8_t{0x23}), uint8_t{0x23}), handle);
    return crc;
}

uint32_t typeSignature(const SignatureTypes& types, ORX_DATATYPE type) {
    return typeSignatureEx(types, signatureStart, type, true, false);
}

// For a type without a mark the value is left out, and the constant mark alone makes the
// signature.
uint32_t constSignature(ORX_DATATYPE type, const void* value, size_t size) {
    uint32_t crc = add(signatureStart, constantMark);
    uint8_t mark = markOf(typeCodeOf(type));
    return mark ? platform::crc32(add(crc, mark), value, size) : crc;
}

// Nested records enter by their stored signature, which must therefore be set before that of the
// record around them. Names and offsets of members don't count.
uint32_t recordSignature(const SignatureTypes& types, const ModuleRecord& record) {
    uint32_t crc = addName(signatureStart, recordMark, record.name);
    crc = add(crc, uint16_t(record.members.size()));
    for (const ModuleVariable& member : record.members)
        crc = typeSignatureEx(types, crc, member.type, false, false);
    return crc;
}

// The result type comes before the parameters. Arrays in either take the high word as the handle
// of their element, and records count by signature, not by name.
uint32_t procSignature(const SignatureTypes& types, std::string_view name, ORX_DATATYPE resultType,
                       const std::vector<ORX_DATATYPE>& parameters) {
    uint32_t crc = addName(signatureStart, procedureMark, name);
    crc = add(crc, uint16_t(parameters.size()));
    crc = typeSignatureEx(types, crc, resultType, false, true);
    for (ORX_DATATYPE parameter : parameters) crc = typeSignatureEx(types, crc, parameter, false, true);
    return crc;
}
