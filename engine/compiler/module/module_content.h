#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "compiler/module/data_pool.h"
#include "compiler/module/string_pool.h"
#include "core/modules/module_types.h"

class HostClass;
struct ProcDescriptor;

// What a module file will hold, collected while its source is compiled. Name lists run parallel to what they
// name.
struct ModuleContent {
    explicit ModuleContent(bool caseSensitive)
        : procedureNames(PoolDuplicates::Refuse, caseSensitive),
          libraries(PoolDuplicates::Reuse, caseSensitive) {}

    struct Variables {
        VariableLayout layout;
        StringPool names{PoolDuplicates::Append};
    };
    struct Procedure {
        std::string name;
        uint32_t signature = 0;
        ORX_DATATYPE resultType = 0;
        std::vector<ORX_DATATYPE> parameters;
        StringPool parameterNames{PoolDuplicates::Append};
        Variables locals;
        uint16_t codeRecord = 0;
        uint16_t firstLine = 0, lastLine = 0;
        uint16_t flags = 0;
        uint16_t codeSize = 0;
    };
    struct CodeRecord {
        uint16_t procedure;
        std::vector<uint8_t> code;
    };
    struct Global {
        ModuleVariable variable;
        uint32_t signature;
        uint16_t size;
    };
    struct ExternalFunction {
        uint32_t signature;
        uint16_t module;
    };
    struct LibraryEntry {
        uint16_t library;
        bool byOrdinal;
        uint16_t ordinalOrName;
    };
    struct CallDescriptor {
        uint16_t resultType = 0;
        uint16_t target = 0;
        uint8_t convention = 0;
        uint8_t invokeKind = 0;
        uint32_t flags = 0;
        ORX_DATATYPE classType = 0;  // of a class member
        uint32_t memberId = 0;       // of an automation member
    };
    struct MemberReference {
        uint16_t classHandle;  // 0: a plain function
        std::string name;      // empty: the default member
        const ProcDescriptor* procedure;
    };

    StringPool procedureNames;
    std::vector<Procedure> procedures;
    std::vector<CodeRecord> codeRecords;

    Variables variables;
    uint16_t dataSize = 0;
    uint16_t descriptorSlots = 0;
    std::vector<Global> globals;
    StringPool globalNames{PoolDuplicates::Append};
    std::vector<ModuleType> types;

    StringPool externalModules{PoolDuplicates::Reuse};
    std::vector<ExternalFunction> externalFunctions;
    StringPool externalFunctionNames{PoolDuplicates::Append};

    StringPool libraries;
    std::vector<LibraryEntry> libraryEntries;
    StringPool entryNames{PoolDuplicates::Append};
    StringPool entryMemberNames{PoolDuplicates::Append};

    std::vector<CallDescriptor> callDescriptors;
    std::vector<const HostClass*> classes;
    uint16_t moduleClass = 0;  // that the module implements
    std::vector<MemberReference> memberReferences;

    DataPool constantData, dataTypes, sizeVectors, recordOffsets;
};
