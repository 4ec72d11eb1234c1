#pragma once

#include "core/codes/types.h"
#include "core/symbols/record_member_symbol.h"
#include "core/symbols/symbol_table.h"

// A record type; host classes and dialog types are made from it.
class orxTypeDescriptor : public orxSymbol {
public:
    static constexpr uint16_t notInModule = 0xffff;

    orxTypeDescriptor(orxInstance* instance, std::string_view symbolName, bool isPermanent, orxTypeCode code);

    void Unbind() override;
    bool Clean(orxUnregisterNotice notice) override;
    ORX_ERROR Unregister(orxSymbolTable& table) override;
    void MakeCaseSensitive() override { members.Rehash(); }

    orxSymbolTable members;
    uint16_t handle;
    bool permanent;
    orxOffsetPair size;
    uint16_t registrationFlags = 0;  // 0x100: registered by the host
    // Bound by the compile in progress.
    uint16_t moduleIndex = notInModule;  // in the module's type section
    uint16_t memberFlags = 0xffff;       // of all members together, once it is in the module
};
