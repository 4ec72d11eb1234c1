#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/errors/error_sink.h"
#include "core/modules/module_types.h"
#include "core/modules/signatures.h"
#include "core/symbols/record_member_symbol.h"

class HostClass;
class DataPool;
class StringPool;
struct ModuleContent;
struct ProcDescriptor;

// Collects everything that the module file of one compile will hold. Errors go to the sink; an error that
// leaves the module unfinished ends the compile.
class ModuleBuilder {
public:
    static constexpr int moduleScope = -2, globalScope = -1;  // else the index of a procedure

    ModuleBuilder(orxInstance& owner, ErrorSink& sink);
    ~ModuleBuilder();
    ModuleBuilder(const ModuleBuilder&) = delete;
    ModuleBuilder& operator=(const ModuleBuilder&) = delete;

    void Init(const char* outputFile, uint16_t classHandle);  // null: nothing is written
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

    bool HasRoomForGlobalConstant() const;  // and for many variables behind it
    void AddVariable(const char* name, const ModuleVariable& variable, uint16_t size, int scope);
    uint16_t AddType(ModuleArray array);
    uint16_t AddType(ModuleRecord record);  // computes its signature
    void AddClassOf(ORX_DATATYPE type);     // once a compile; does nothing for a type without a class

    void AddExternalCall(const char* member, ProcDescriptor& procedure);  // sets its moduleIndex
    uint16_t AddExternalModule(const char* name);
    uint16_t AddExternalFunction(const char* module, const char* name, ORX_DATATYPE resultType,
                                 const std::vector<ORX_DATATYPE>& parameters);
    uint16_t AddMemberRef(HostClass* type, const char* name, ProcDescriptor& procedure);

    uint32_t AddConstant(const void* bytes, uint32_t length);
    uint16_t AddDataTypes(const std::vector<ORX_DATATYPE>& types);
    uint16_t AddSizeVector(const void* bytes, uint16_t length);
    uint16_t AddRecordOffset(OffsetPair offset);

private:
    uint16_t AddLibraryEntry(const char* member, const ProcDescriptor& procedure);
    void AddLocal(const char* name, const ModuleVariable& variable, uint16_t size, uint16_t procedure);
    void AddClass(HostClass& type);
    SignatureTypes Types() const;
    uint16_t AddName(StringPool& names, std::string_view name);
    uint16_t AddItem(DataPool& pool, const void* bytes, size_t length);
    void Fail(int16_t error);

    orxInstance& instance;
    ErrorSink& errors;
    std::unique_ptr<ModuleContent> content;
    std::string fileName;
    bool hasErrors = false;
};
