#pragma once

#include <cstdint>

#include "compiler/emit/operand.h"
#include "compiler/names/procedures.h"
#include "core/symbols/symbol.h"

class orxProcedureSymbol;
class orxTypeDescriptor;

enum orxProcedureAttribute : uint16_t {
    orxPrivateProcedure = 1,
    orxStaticProcedure = 2,
    orxDerivedConstructor = 4,  // a constructor of a derived class
};

// What the grammar's rules of one construct keep for each other. Blocks save the fields they use in their own
// values and put them back at their end.
struct orxStatementState {
    // Procedures
    orxProcedureSymbol* currentProcedure = nullptr;
    int32_t procedureKind = 0;                        // T_SUB or T_FUNCTION
    uint32_t firstLine = 0;                           // line offsets count from it
    uint16_t procedureAttributes = 0;                 // bits of orxProcedureAttribute
    orxProcedureSymbol* declaredProcedure = nullptr;  // by the current Declare
    orxProcedureSource declaredSource;

    // Declarations
    ORX_DATATYPE defaultType = 0;  // of the DEFtype statement being read
    int16_t constantError = 0;     // reported when a constant does not fit
    orxTypeDescriptor* recordType = nullptr;
    bool redimPreserve = false;

    // Blocks
    uint16_t statementOffset = 0;
    int32_t ifFalseJump = -1;
    int32_t ifEndLabel = 0;
    int32_t singleLineDepth = 0;
    int32_t loopExitLabel = 0;  // of the innermost Do, 0 outside
    orxSymbol* selectTemporary = nullptr;
    orxOperand* selectSaved = nullptr;  // a selector that is evaluated for every test
    int32_t caseNextJump = -1;
    int32_t selectEndLabel = 0;
    orxOperand* currentWith = nullptr;

    // A procedure may end within some.
    void ForgetBlocks() {
        singleLineDepth = loopExitLabel = 0;
        selectTemporary = nullptr;
        selectSaved = currentWith = nullptr;
    }
};
