#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/symbols/symbol_table.h"
#include "core/values/typed_data.h"

class HostClass;

// What a module says of a Global that it declares. Its type words name the module's own types.
struct GlobalDeclaration {
    std::string_view name;
    const ModuleVariable& variable;
    uint32_t signature;
    uint16_t size;
    const DataTypes& types;
    std::string_view constant;  // the value's bytes, of a String its characters; empty for a variable
};

// It owns its value, which lies in script memory and never moves.
class SharedGlobal : public Symbol {
public:
    // `dataType` names the instance's classes, and records and arrays among the types of the Globals.
    SharedGlobal(orxInstance* instance, std::string_view globalName, ORX_DATATYPE dataType,
                 uint16_t dataFlags, uint16_t dataSize);
    ~SharedGlobal() override;

    ORX_ERROR Apply(DataOperation operation);

    uint16_t flags;  // of a ModuleVariable
    uint16_t size;
    uint32_t signature = 0;
    uint32_t users = 0;  // loaded modules that declare it
    bool isOfHost = false;
    uint8_t* value;

private:
    HostClass* ObjectClass() const;  // of an object, or the objects of an array
};

// The Global variables of the modules and of the host, which all modules of an instance share.
// Errors are thrown.
class SharedGlobals {
public:
    static constexpr std::size_t valueLimit = 65536;  // bytes of all values together

    explicit SharedGlobals(orxInstance& owner);
    void MakeCaseSensitive() { globals.MakeCaseSensitive(); }

    SharedGlobal* Find(std::string_view name) const { return static_cast<SharedGlobal*>(globals.Find(name)); }
    const SymbolTable& All() const { return globals; }
    DataTypes Types() const { return {ORX_NO_MODULE, &types, nullptr}; }

    // 904 or 905 when there is one of that name and another type.
    void Check(const GlobalDeclaration& declaration) const;
    // The Global of that name, made when there is none. It can't be freed before each module released it.
    SharedGlobal& Declare(const GlobalDeclaration& declaration);
    void Release(std::string_view name);

    // Creates the Global or replaces its value. `value` and `flags` are those of OrxCreateGlobalEx.
    void SetFromHost(std::string_view name, ORX_DATATYPE type, const void* value, uint16_t flags);
    void Free(SharedGlobal& global);
    void FreeAll(bool alsoThoseOfHost = true);  // that no module uses, with their record types
    bool AreInUse() const;

private:
    SharedGlobal& Insert(std::unique_ptr<SharedGlobal> global);
    ORX_DATATYPE Import(const DataTypes& from, ORX_DATATYPE type);
    void CheckRecord(const DataTypes& from, ORX_DATATYPE type) const;
    const ModuleRecord* FindRecord(std::string_view name, uint16_t& index) const;
    uint16_t ImportRecord(const DataTypes& from, const ModuleRecord& record);

    orxInstance& instance;
    std::vector<ModuleType> types;
    SymbolTable globals;  // after the types, which its values need to the end
    std::size_t usedBytes = 0;
};
