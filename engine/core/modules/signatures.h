#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "core/modules/module_types.h"
#include "core/orx.h"

// 32-bit signatures by which modules compare the types, constants and procedures they share.

// What type words name: records and arrays by their place in a module's types, classes by the instance's
// handles.
struct SignatureTypes {
    orxInstance& instance;
    const std::vector<ModuleType>& types;
};

inline constexpr uint32_t signatureStart = 0xffffffff;

uint32_t typeSignatureEx(const SignatureTypes& types, uint32_t crc, ORX_DATATYPE type, bool useRecordName,
                         bool useElementHandle);
uint32_t typeSignature(const SignatureTypes& types, ORX_DATATYPE type);
// `value` are the bytes of the value; of a String its characters.
uint32_t constSignature(ORX_DATATYPE type, const void* value, size_t size);
uint32_t recordSignature(const SignatureTypes& types, const ModuleRecord& record);
uint32_t procSignature(const SignatureTypes& types, std::string_view name, ORX_DATATYPE resultType,
                       const std::vector<ORX_DATATYPE>& parameters);
