#pragma once

#include <array>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/module/data_pool.h"
#include "compiler/module/module_format.h"
#include "compiler/module/module_types.h"
#include "compiler/module/signatures.h"
#include "compiler/module/string_pool.h"
#include "core/symbols/record_member_symbol.h"

class orxClass;
struct orxProcDescriptor;

// Everything that the module file of one compile will hold.
class orxModuleBuilder : public orxCompilerPart, private orxTypeResolver {
public:
    static constexpr int moduleScope = -2, globalScope = -1;  // else the index of a procedure

    explicit orxModuleBuilder(orxParser& owner);
    ~orxModuleBuilder() override;

    void Init(const char* fileName, uint16_t classHandle);  // null: nothing is written
    void SetErrors() { hasErrors = true; }
    void Write();

    uint16_t AddProcedureName(const char* name);
    struct FinishedProcedure {
        uint16_t index;
        ORX_DATATYPE resultType;
        std::vector<ORX_DATATYPE> parameters;  // record types by module type index
        std::vector<std::string> parameterNames;
        bool isPrivate;
        uint16_t firstLine, lastLine;
        const uint8_t* code;
        uint16_t codeSize;
    };
    void EndProcedure(const FinishedProcedure& procedure);

    void AddVariable(const char* name, const orxModuleVariable& variable, uint16_t size, int scope);
    uint16_t AddType(orxModuleArray array);
    uint16_t AddType(orxModuleRecord record);  // computes its signature
    void AddClass(orxClass& type);             // once a compile

    void AddExternalCall(const char* member, orxProcDescriptor& procedure);  // sets its moduleIndex
    uint16_t AddExternalModule(const char* name);
    uint16_t AddExternalFunction(const char* module, const char* name, ORX_DATATYPE resultType,
                                 const std::vector<ORX_DATATYPE>& parameters);
    uint16_t AddMemberRef(orxClass* type, const char* name, orxProcDescriptor& procedure);

    uint32_t AddConstant(const void* bytes, uint32_t length);
    uint16_t AddDataTypes(const std::vector<ORX_DATATYPE>& types);
    uint16_t AddSizeVector(const void* bytes, uint16_t length);
    uint16_t AddRecordOffset(orxOffsetPair offset);

private:
    const orxModuleArray* Array(uint16_t handle) const override;
    uint32_t RecordSignature(uint16_t handle) const override;
    std::string_view RecordName(uint16_t handle) const override;
    uint16_t ClassNameHash(uint16_t handle) const override;

    struct Content;
    std::unique_ptr<Content> content;
    bool hasErrors = false;
};
