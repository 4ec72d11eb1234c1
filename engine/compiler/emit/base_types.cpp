/*
 * Maps variable types to the instructions that load, store, pop, zero and dereference them. Rows
 * of directly loadable types point to a set of six load instructions, chosen by where the variable
 * lives and whether a record offset applies. findBaseType leads from a type word to its row, so
 * code that emits can look up an instruction instead of switching on the type. All of it is
 * constant data.
 */
#include "compiler/emit/base_types.h"

#include "core/codes/types.h"

// The record forms of locals and module variables are built by appending _RECOFF to the plain
// name. The global ones don't follow that pattern, so their name is passed as a fourth argument.
#define ORX_ACCESS(local, module, global, globalMember)                                                 \
    {                                                                                                   \
        Opcode::local, Opcode::local##_RECOFF, Opcode::module, Opcode::module##_RECOFF, Opcode::global, \
            Opcode::globalMember                                                                        \
    }

static const AccessOpcodes load2 = ORX_ACCESS(PUSH_LOC2, PUSH_MD2, PUSH_GLOBAL2, PUSH_GLOBAL2_MEM_RECOFF);
static const AccessOpcodes load4 = ORX_ACCESS(PUSH_LOC4, PUSH_MD4, PUSH_GLOBAL4, PUSH_GLOBAL4_MEM_RECOFF);
static const AccessOpcodes load8 = ORX_ACCESS(PUSH_LOC8, PUSH_MD8, PUSH_GLOBAL8, PUSH_GLOBAL8_MEM_RECOFF);
static const AccessOpcodes loadVariant =
    ORX_ACCESS(PUSH_LOC_V, PUSH_MD_V, PUSH_GLOBAL_V, PUSH_GLOBALV_MEM_RECOFF);
static const AccessOpcodes loadObject =
    ORX_ACCESS(PUSH4_NEW_LOC, PUSH4_NEW_MD, PUSH4_NEW_GLOBAL, PUSH4_NEW_GLOBAL_RECOFF);

const AccessOpcodes loadNotNothing =
    ORX_ACCESS(PUSH4_NONULL_LOC, PUSH4_NONULL_MD, PUSH4_NONULL_GLOBAL, PUSH4_NONULL_GLOBAL_RECOFF);
const AccessOpcodes loadAddress = ORX_ACCESS(PUSHA_LOC, PUSHA_MD, PUSHA_GLOBAL, PUSHA_GLOBAL_MEM_RECOFF);

// String members of records are reached by address, so there are no instructions for their descriptors.
const AccessOpcodes loadDescriptor = {Opcode::PUSHA_LOC_DESCR,    Opcode::HALT,
                                      Opcode::PUSHA_MD_DESCR,     Opcode::HALT,
                                      Opcode::PUSHA_GLOBAL_DESCR, Opcode::HALT};

#undef ORX_ACCESS

using enum Opcode;

// The position of a row is its VarType, so the order is fixed: the blank row 11 keeps variant at
// index 12.
const BaseType baseTypeTable[13] = {
    {"empty", 0, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"null", 8, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"integer", 128, GENREF2, &load2, STORE2, POP, PUSHI_0, DEREF2},
    {"long", 129, GENREF4, &load4, STORE4, POP4, PUSHZ4, DEREF4},
    {"single", 130, GENREF4, &load4, STORE4, POP4, PUSHZ4, DEREF4},
    {"double", 131, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"currency", 132, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"date", 133, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"string", 4, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"object", 0x2008, GENREF4, &loadObject, HALT, POP4, PUSHZ4, PUSH4_NEW_DEREF},
    {"missing", 0x8000, HALT, nullptr, HALT, HALT, HALT, HALT},
    {},
    {"variant", 7, GENREF_V, &loadVariant, STORE_V, POP_V, PUSHZ_V, DEREF_V},
};

const BaseType* findBaseType(ORX_DATATYPE type) {
    // noVarType has to be caught before indexing, since the table has no row for it.
    ORX_VARTYPE varType = scalarTypeToVarType(typeCodeOf(type));
    return varType == noVarType ? nullptr : &baseTypeTable[uint16_t(varType)];
}
