#pragma once

#include <cstdint>

#include "core/codes/opcodes.h"
#include "core/orx.h"

// The six ways to reach a variable; the form with a record member's offset follows each plain form.
struct AccessOpcodes {
    Opcode local, localMember, module, moduleMember, global, globalMember;
};

// What the compiler has to know of a type with a VarType. HALT stands for "no such instruction".
struct BaseType {
    const char* name;
    ORX_DATATYPE type;
    Opcode reference;           // GENREF of its width
    const AccessOpcodes* load;  // null: reached by address only
    Opcode store, pop, pushZero, dereference;
};

// Indexed by VarType, 0 to 12.
extern const BaseType baseTypeTable[13];
extern const AccessOpcodes loadNotNothing, loadAddress, loadDescriptor;

// The row of a type word, null when it has no VarType (String, records).
const BaseType* findBaseType(ORX_DATATYPE type);
