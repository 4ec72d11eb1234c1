#pragma once

#include <cstdint>

#include "compiler/emit/operand.h"
#include "compiler/names/procedures.h"
#include "core/symbols/symbol.h"

class ProcedureSymbol;
class TypeDescriptor;

enum ProcedureAttribute : uint16_t {
    privateProcedure = 1,
    staticProcedure = 2,
    derivedConstructor = 4,  // a constructor of a derived class
};

// What the grammar's rules of one construct keep for each other. Blocks save the fields they use in their own
// values and put them back at their end.
struct StatementState {
    // Procedures
    ProcedureSymbol* currentProcedure = nullptr;
    int32_t procedureKind = 0;                     // T_SUB or T_FUNCTION
    uint32_t firstLine = 0;                        // line offsets count from it
    uint16_t procedureAttributes = 0;              // bits of ProcedureAttribute
    ProcedureSymbol* declaredProcedure = nullptr;  // by the current Declare
    ProcedureSource declaredSource;

    bool isOutsideReported = false;  // statements between the last procedure and the next one

    // Declarations
    ORX_DATATYPE defaultType = 0;  // of the DEFtype statement being read
    int16_t constantError = 0;     // reported when a constant does not fit
    TypeDescriptor* recordType = nullptr;
    bool redimPreserve = false;

    // Blocks
    uint16_t statementOffset = 0;
    int32_t ifFalseJump = -1;
    int32_t ifEndLabel = 0;
    int32_t singleLineDepth = 0;
    int32_t loopExitLabel = 0;  // of the innermost Do, 0 outside
    Symbol* selectTemporary = nullptr;
    Operand* selectSaved = nullptr;  // a selector that is evaluated for every test
    int32_t caseNextJump = -1;
    int32_t selectEndLabel = 0;
    Operand* currentWith = nullptr;

    // A procedure may end within some.
    void ForgetBlocks() {
        singleLineDepth = loopExitLabel = 0;
        selectTemporary = nullptr;
        selectSaved = currentWith = nullptr;
    }
};
