#include "compiler/emit/base_types.h"

#include "core/codes/types.h"

#define ORX_ACCESS(local, module, global, globalMember)                                             \
    {                                                                                               \
        orxOpcode::local, orxOpcode::local##_RECOFF, orxOpcode::module, orxOpcode::module##_RECOFF, \
            orxOpcode::global, orxOpcode::globalMember                                              \
    }

static const orxAccessOpcodes load2 = ORX_ACCESS(PUSH_LOC2, PUSH_MD2, PUSH_GLOBAL2, PUSH_GLOBAL2_MEM_RECOFF);
static const orxAccessOpcodes load4 = ORX_ACCESS(PUSH_LOC4, PUSH_MD4, PUSH_GLOBAL4, PUSH_GLOBAL4_MEM_RECOFF);
static const orxAccessOpcodes load8 = ORX_ACCESS(PUSH_LOC8, PUSH_MD8, PUSH_GLOBAL8, PUSH_GLOBAL8_MEM_RECOFF);
static const orxAccessOpcodes loadVariant =
    ORX_ACCESS(PUSH_LOC_V, PUSH_MD_V, PUSH_GLOBAL_V, PUSH_GLOBALV_MEM_RECOFF);
static const orxAccessOpcodes loadObject =
    ORX_ACCESS(PUSH4_NEW_LOC, PUSH4_NEW_MD, PUSH4_NEW_GLOBAL, PUSH4_NEW_GLOBAL_RECOFF);

const orxAccessOpcodes orxLoadNotNothing =
    ORX_ACCESS(PUSH4_NONULL_LOC, PUSH4_NONULL_MD, PUSH4_NONULL_GLOBAL, PUSH4_NONULL_GLOBAL_RECOFF);
const orxAccessOpcodes orxLoadAddress =
    ORX_ACCESS(PUSHA_LOC, PUSHA_MD, PUSHA_GLOBAL, PUSHA_GLOBAL_MEM_RECOFF);

// Descriptors of variables are never members of a record: those are reached by address.
const orxAccessOpcodes orxLoadDescriptor = {orxOpcode::PUSHA_LOC_DESCR,    orxOpcode::HALT,
                                            orxOpcode::PUSHA_MD_DESCR,     orxOpcode::HALT,
                                            orxOpcode::PUSHA_GLOBAL_DESCR, orxOpcode::HALT};

#undef ORX_ACCESS

using enum orxOpcode;

const orxBaseType orxBaseTypeTable[13] = {
    {"empty", 0, 0, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"null", 8, 0, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"integer", 128, 2, GENREF2, &load2, STORE2, POP, PUSHI_0, DEREF2},
    {"long", 129, 4, GENREF4, &load4, STORE4, POP4, PUSHZ4, DEREF4},
    {"single", 130, 4, GENREF4, &load4, STORE4, POP4, PUSHZ4, DEREF4},
    {"double", 131, 8, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"currency", 132, 8, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"date", 133, 8, GENREF8, &load8, STORE8, POP8, PUSHZ8, DEREF8},
    {"string", 4, 4, HALT, nullptr, HALT, HALT, HALT, HALT},
    {"object", 0x2008, 6, GENREF4, &loadObject, HALT, POP4, PUSHZ4, PUSH4_NEW_DEREF},
    {"missing", 0x8000, 0, HALT, nullptr, HALT, HALT, HALT, HALT},
    {},
    {"variant", 7, 16, GENREF_V, &loadVariant, STORE_V, POP_V, PUSHZ_V, DEREF_V},
};

const orxBaseType* orxFindBaseType(ORX_DATATYPE type) {
    ORX_VARTYPE varType = ScalarTypeToVarType(orxTypeCodeOf(type));
    return varType == orxNoVarType ? nullptr : &orxBaseTypeTable[uint16_t(varType)];
}
