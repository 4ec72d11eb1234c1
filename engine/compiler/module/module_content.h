#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "compiler/module/data_pool.h"
#include "compiler/module/string_pool.h"
#include "core/modules/module_types.h"

class orxClass;
struct orxProcDescriptor;

// What a module file will hold, collected while its source is compiled. Name lists run parallel to what they
// name.
struct orxModuleContent {
    explicit orxModuleContent(bool caseSensitive)
        : procedureNames(orxPoolDuplicates::Refuse, caseSensitive),
          libraries(orxPoolDuplicates::Reuse, caseSensitive) {}

    struct Variables {
        orxVariableLayout layout;
        orxStringPool names{orxPoolDuplicates::Append};
    };
    struct Procedure {
        std::string name;
        uint32_t signature = 0;
        ORX_DATATYPE resultType = 0;
        std::vector<ORX_DATATYPE> parameters;
        orxStringPool parameterNames{orxPoolDuplicates::Append};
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
        orxModuleVariable variable;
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
        const orxProcDescriptor* procedure;
    };

    orxStringPool procedureNames;
    std::vector<Procedure> procedures;
    std::vector<CodeRecord> codeRecords;

    Variables variables;
    uint16_t dataSize = 0;
    uint16_t descriptorSlots = 0;
    std::vector<Global> globals;
    orxStringPool globalNames{orxPoolDuplicates::Append};
    std::vector<orxModuleType> types;

    orxStringPool externalModules{orxPoolDuplicates::Reuse};
    std::vector<ExternalFunction> externalFunctions;
    orxStringPool externalFunctionNames{orxPoolDuplicates::Append};

    orxStringPool libraries;
    std::vector<LibraryEntry> libraryEntries;
    orxStringPool entryNames{orxPoolDuplicates::Append};
    orxStringPool entryMemberNames{orxPoolDuplicates::Append};

    std::vector<CallDescriptor> callDescriptors;
    std::vector<const orxClass*> classes;
    uint16_t moduleClass = 0;  // that the module implements
    std::vector<MemberReference> memberReferences;

    orxDataPool constantData, dataTypes, sizeVectors, recordOffsets;
};
