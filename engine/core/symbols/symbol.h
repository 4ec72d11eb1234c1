#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/orx.h"

class orxSymbolTable;

enum class orxSymbolKind : uint16_t {
    Named = 0,
    Procedure = 1,  // also a member of a host class
    Parameter = 2,
    FunctionResult = 5,  // the variable named after the Function
    Type = 6,
    Member = 7,  // of a record type
    Constant = 8,
    Variable = 9,
    Placeholder = 10,  // a name that the host was asked about and nobody knows
};

enum class orxStorageKind : uint16_t { None = 0, Global = 1, Module = 2, Local = 4, SetAside = 8 };

using orxUnregisterNotice = ORX_UNREGISTER_CALLBACK;

// Anything with a name. A symbol belongs to the table it was inserted into.
class orxSymbol {
public:
    orxSymbol(orxInstance* instance, std::string_view symbolName,
              orxSymbolKind symbolKind = orxSymbolKind::Named)
        : name(symbolName), kind(symbolKind), owner(instance) {}
    orxSymbol(const orxSymbol&) = delete;
    orxSymbol& operator=(const orxSymbol&) = delete;
    virtual ~orxSymbol() = default;

    virtual void Unbind() {}  // forget what a compile bound
    // Leaves its table when it needs a type that was set aside, and may be deleted then. True when this set
    // another type aside, so that the walk has to be repeated.
    virtual bool Clean(orxUnregisterNotice) { return false; }
    virtual ORX_ERROR Unregister(orxSymbolTable&) { return 0; }
    virtual void MakeCaseSensitive() {}

    std::string name;
    uint16_t hash = 0;          // set by the table
    orxSymbol* next = nullptr;  // in the table's order of insertion
    ORX_DATATYPE type = 0;
    orxSymbolKind kind;
    orxStorageKind storage = orxStorageKind::None;
    orxInstance* owner;
};
