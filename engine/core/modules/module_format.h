#pragma once

#include <cstdint>

#include "core/codes/calls.h"

// Compiled module files: a header of 11 bytes, then records {0, payload length, payload}; a payload begins
// with the tag of its section.

inline constexpr uint32_t moduleMagic = 0x51544e56;
inline constexpr uint16_t moduleVersion = 4;
inline constexpr uint16_t moduleSubVersion = 2;
inline constexpr uint8_t modulePlatform = 1;
inline constexpr uint32_t moduleHeaderSize = 11;
inline constexpr uint32_t recordFrameSize = 6;
inline constexpr uint32_t longestPayload = 65535;
inline constexpr uint16_t noMemberName = 0xffff;

// Two padding words hold a checksum of all values in the file: in the first record of the record offsets as
// it is, in that of the module variables inverted. Where they don't match each other, there is no checksum.
inline constexpr uint32_t checksumInRecordOffsets = 2;
inline constexpr uint32_t checksumInVariables = 10;

enum class ModuleSection : uint16_t {
    ProcedureOffsets = 1,
    Procedure = 2,
    ModuleVariables = 3,
    ProcedureCode = 4,
    ExternalFunctions = 5,
    ProcedureDirectory = 6,
    ExternalModules = 7,
    CallDescriptors = 8,
    LibraryEntries = 9,
    LibraryNames = 10,
    EntryMemberNames = 11,
    EntryNames = 12,
    Globals = 13,
    Types = 14,
    ClassReferences = 15,
    MemberReferences = 16,
    ConstantData = 17,
    DataTypes = 18,
    SizeVectors = 19,
    RecordOffsets = 20,
};

// A description in the section of types begins with one of these.
inline constexpr uint8_t storedRecord = 0;
inline constexpr uint8_t storedArray = 1;

enum StoredVariableFlag : uint16_t {
    storedInFrame = 0x04,   // a local that is not static
    storedConstant = 0x20,  // its value lies in the constant data
};

// What the target of a call descriptor is, a ReferenceKind, stands in its lowest bits.
enum CallDescriptorFlag : uint32_t {
    callTargetMask = 0x07,
    callObjectResult = 0x08,
    callClassMember = 0x10,
    callReturnValue = 0x20,
};

constexpr ReferenceKind callTargetOf(uint32_t flags) {
    return ReferenceKind(flags & callTargetMask);
}
