#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/symbols/procedure_descriptor.h"
#include "core/symbols/symbol_table.h"
#include "core/symbols/type_handles.h"

class HostClass;
class TypeDescriptor;
class VariableSymbol;

// What the host is being asked while it registers names during a compile.
enum class RegistrationMoment {
    Ordinary,
    NameCallback,   // whether it knows a name
    BeforeCompile,  // for names that hold for this compile only
};

// All names and types that an instance knows. Names of the host stay; names of a compile are removed when it
// ends.
struct NameScopes {
    explicit NameScopes(orxInstance& instance);
    ~NameScopes();
    void MakeCaseSensitive();
    void EndProcedure();  // forgets what the procedure declared
    void EndCompile();    // forgets what the compile declared, unbinds what the host registered

    bool IsCaseSensitive() const { return registeredNames.IsCaseSensitive(); }
    void ClearDefaultVariable() { defaultVariable = nullptr, defaultVariableClass = nullptr; }

    // Unregistered types stay where their handles find them until nothing needs them any more.
    bool IsSetAside(ORX_DATATYPE type) const;
    void SetAside(TypeDescriptor& type, SymbolTable& from);
    void DropSetAsideTypes();  // which no module uses

    // Loaded modules point to the prototypes of what they call, so a removed one waits until none is loaded.
    void Retire(std::unique_ptr<ProcDescriptor> procedure);
    void DropRetired();

    orxInstance& owner;

    // Declared first, so that they outlive the tables.
    TypeHandles typeHandles;
    std::vector<std::unique_ptr<ProcDescriptor>> retired;
    VariableSymbol* defaultVariable = nullptr;  // its members need no qualification
    HostClass* defaultVariableClass = nullptr;

    SymbolTable localNames;  // of the procedure being compiled
    SymbolTable unitNames;   // of the module being compiled
    // Hosts may bring the constants of whole libraries.
    static constexpr size_t registeredLimit = 1'000'000;
    SymbolTable temporaryNames{false, registeredLimit};   // registered for this compile
    SymbolTable registeredNames{false, registeredLimit};  // built-in routines and what the host registered

    SymbolTable dialogTypes;  // of the procedure being compiled
    SymbolTable unitTypes;
    SymbolTable temporaryTypes;
    SymbolTable registeredTypes;
    SymbolTable setAsideTypes;

    RegistrationMoment moment = RegistrationMoment::Ordinary;

private:
    void KeepTemporariesInUse();
};
