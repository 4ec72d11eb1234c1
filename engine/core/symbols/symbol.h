#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/orx.h"

class SymbolTable;

enum class SymbolKind : uint16_t {
    Named = 0,
    Procedure = 1,  // also a member of a host class
    Parameter = 2,
    FunctionResult = 5,  // the variable named after the Function
    Type = 6,
    Member = 7,  // of a record type
    Constant = 8,
    Variable = 9,
    Placeholder = 10,  // the host was asked about the name and doesn't know it
};

enum class StorageKind : uint16_t { None = 0, Global = 1, Module = 2, Local = 4, SetAside = 8 };

using UnregisterNotice = ORX_UNREGISTER_CALLBACK;

// Anything with a name. A symbol belongs to the table it was inserted into.
class Symbol {
public:
    Symbol(orxInstance* instance, std::string_view symbolName, SymbolKind symbolKind = SymbolKind::Named)
        : name(symbolName), kind(symbolKind), owner(instance) {}
    Symbol(const Symbol&) = delete;
    Symbol& operator=(const Symbol&) = delete;
    virtual ~Symbol() = default;

    virtual void Unbind() {}  // forget what a compile bound
    // Leaves its table when it needs a type that was set aside, and may be deleted then. True when this set
    // another type aside, so that the walk has to be repeated.
    virtual bool Clean(UnregisterNotice) { return false; }
    virtual ORX_ERROR Unregister(SymbolTable&) { return 0; }
    virtual void MakeCaseSensitive() {}

    std::string name;
    Symbol* next = nullptr;  // in the table's order of insertion
    ORX_DATATYPE type = 0;
    SymbolKind kind;
    StorageKind storage = StorageKind::None;
    uint32_t line = 0;  // where the macro declares it, by Scanner::LinesRead; 0: the macro doesn't
    orxInstance* owner;
};
