#pragma once

#include <cstdint>

#include "core/codes/opcodes.h"
#include "core/orx.h"

// The six ways to reach a variable; the form with a record member's offset follows each plain form.
struct orxAccessOpcodes {
    orxOpcode local, localMember, module, moduleMember, global, globalMember;
};

// What the compiler has to know of a type with a VarType. HALT stands for "no such instruction".
struct orxBaseType {
    const char* name;
    ORX_DATATYPE type;
    uint16_t size;
    orxOpcode reference;           // GENREF of its width
    const orxAccessOpcodes* load;  // null: reached by address only
    orxOpcode store, pop, pushZero, dereference;
};

// Indexed by VarType, 0 to 12.
extern const orxBaseType orxBaseTypeTable[13];
extern const orxAccessOpcodes orxLoadNotNothing, orxLoadAddress, orxLoadDescriptor;

// The row of a type word, null when it has no VarType (String, records).
const orxBaseType* orxFindBaseType(ORX_DATATYPE type);
