#pragma once

#include <memory>
#include <string_view>

#include "core/symbols/symbol_table.h"
#include "core/symbols/type_handles.h"

class orxClass;
class orxVariableSymbol;

// All names and types that an instance knows. The host's stay, those of a compile go with it.
struct orxNameScopes {
    explicit orxNameScopes(bool caseSensitive = false);
    void MakeCaseSensitive();
    void EndProcedure();  // forgets what the procedure declared
    void EndCompile();    // forgets what the compile declared, unbinds what the host registered

    orxTypeHandles typeHandles;  // outlives the tables below

    orxSymbolTable localNames;       // of the procedure being compiled
    orxSymbolTable unitNames;        // of the module being compiled
    orxSymbolTable temporaryNames;   // registered for this compile
    orxSymbolTable registeredNames;  // built-in routines and what the host registered

    orxSymbolTable dialogTypes;  // of the procedure being compiled
    orxSymbolTable unitTypes;
    orxSymbolTable temporaryTypes;
    orxSymbolTable registeredTypes;
    orxSymbolTable setAsideTypes;  // unregistered, until what depends on them is gone

    orxSymbolTable libraries{true};

    orxVariableSymbol* defaultVariable = nullptr;  // its members need no qualification
    orxClass* defaultVariableClass = nullptr;
};
