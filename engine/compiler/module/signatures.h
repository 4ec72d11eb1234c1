#pragma once

#include <cstdint>
#include <string_view>

#include "core/orx.h"

// 32-bit signatures by which modules compare the types, constants and procedures they share.

struct orxModuleArray;
struct orxModuleRecord;

// Where signatures find what a type word's handle names.
class orxTypeResolver {
public:
    virtual ~orxTypeResolver() = default;
    virtual const orxModuleArray* Array(uint16_t handle) const = 0;
    virtual uint32_t RecordSignature(uint16_t handle) const = 0;
    virtual std::string_view RecordName(uint16_t handle) const = 0;
    virtual uint16_t ClassNameHash(uint16_t handle) const = 0;
};

inline constexpr uint32_t orxSignatureStart = 0xffffffff;
uint32_t orxCrc32(uint32_t crc, const void* bytes, size_t count);

uint32_t orxTypeSignatureEx(const orxTypeResolver& types, uint32_t crc, ORX_DATATYPE type, bool useRecordName,
                            bool useElementHandle);
uint32_t orxTypeSignature(const orxTypeResolver& types, ORX_DATATYPE type);
// A String's value is its characters.
uint32_t orxConstSignature(ORX_DATATYPE type, const void* value, uint16_t size);
uint32_t orxRecordSignature(const orxTypeResolver& types, const orxModuleRecord& record);
uint32_t orxProcSignature(const orxTypeResolver& types, std::string_view name, ORX_DATATYPE resultType,
                          const ORX_DATATYPE* parameters, size_t count);
