#pragma once

#include <cstdint>

#include "core/codes/calls.h"

// Compiled module files: a header of 11 bytes, then records {0, payload length, payload}; a payload begins
// with the tag of its section.

inline constexpr uint32_t orxModuleMagic = 0x51544e56;
inline constexpr uint16_t orxModuleVersion = 4;
inline constexpr uint16_t orxModuleSubVersion = 2;
inline constexpr uint8_t orxModulePlatform = 1;
inline constexpr uint32_t orxModuleHeaderSize = 11;
inline constexpr uint32_t orxRecordFrameSize = 6;
inline constexpr uint32_t orxLongestPayload = 65535;
inline constexpr uint16_t orxNoMemberName = 0xffff;

// Two padding words hold a checksum of all values in the file: in the first record of the record offsets as
// it is, in that of the module variables inverted. Where they don't match each other, there is no checksum.
inline constexpr uint32_t orxChecksumInRecordOffsets = 2;
inline constexpr uint32_t orxChecksumInVariables = 10;

enum class orxModuleSection : uint16_t {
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
inline constexpr uint8_t orxStoredRecord = 0;
inline constexpr uint8_t orxStoredArray = 1;

enum orxStoredVariableFlag : uint16_t {
    orxStoredInFrame = 0x04,   // a local that is not static
    orxStoredConstant = 0x20,  // its value lies in the constant data
};

// What the target of a call descriptor is, an orxReferenceKind, stands in its lowest bits.
enum orxCallDescriptorFlag : uint32_t {
    orxCallTargetMask = 0x07,
    orxCallObjectResult = 0x08,
    orxCallClassMember = 0x10,
    orxCallReturnValue = 0x20,
};

constexpr orxReferenceKind orxCallTargetOf(uint32_t flags) {
    return orxReferenceKind(flags & orxCallTargetMask);
}
