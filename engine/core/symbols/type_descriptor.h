#pragma once

#include "core/codes/types.h"
#include "core/symbols/record_member_symbol.h"
#include "core/symbols/symbol_table.h"

// What a value of the type takes up in a variable.
OffsetPair sizeOfType(orxInstance& instance, ORX_DATATYPE type);

// A record type; host classes and dialog types are made from it.
class TypeDescriptor : public Symbol {
public:
    static constexpr uint16_t notInModule = 0xffff;
    static constexpr uint16_t notCollected = 0xffff;

    TypeDescriptor(orxInstance* instance, std::string_view symbolName, bool isPermanent, TypeCode code);
    ~TypeDescriptor() override;

    void Unbind() override;
    bool Clean(UnregisterNotice notice) override;
    ORX_ERROR Unregister(SymbolTable& table) override;
    void MakeCaseSensitive() override { members.MakeCaseSensitive(); }
    virtual bool IsInUse() const { return false; }  // by loaded modules or objects
    virtual void KeepForObjects() {}                // that Variants may hold, which don't count as users

    SymbolTable members;
    uint16_t handle;
    bool permanent;
    bool wasUsed = false;  // by modules: their objects keep the handle
    OffsetPair size;
    uint16_t registrationFlags = 0;  // 0x100: registered by the host
    // Bound by the compile in progress.
    uint16_t moduleIndex = notInModule;   // in the module's type section
    uint16_t memberFlags = notCollected;  // of all members together, once it is in the module
};
