#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "core/modules/module_types.h"
#include "core/orx.h"

// 32-bit signatures by which modules compare the types, constants and procedures they share.

// What type words name: records and arrays by their place in a module's types, classes by the instance's
// handles.
struct orxSignatureTypes {
    orxInstance& instance;
    const std::vector<orxModuleType>& types;
};

inline constexpr uint32_t orxSignatureStart = 0xffffffff;

uint32_t orxTypeSignatureEx(const orxSignatureTypes& types, uint32_t crc, ORX_DATATYPE type,
                            bool useRecordName, bool useElementHandle);
uint32_t orxTypeSignature(const orxSignatureTypes& types, ORX_DATATYPE type);
// `value` are the bytes of the value; of a String its characters.
uint32_t orxConstSignature(ORX_DATATYPE type, const void* value, size_t size);
uint32_t orxRecordSignature(const orxSignatureTypes& types, const orxModuleRecord& record);
uint32_t orxProcSignature(const orxSignatureTypes& types, std::string_view name, ORX_DATATYPE resultType,
                          const std::vector<ORX_DATATYPE>& parameters);
