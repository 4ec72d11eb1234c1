#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

class VariableSymbol;

struct ForRecord {
    VariableSymbol* variable = nullptr;
    uint16_t counterSlot = 0, limitSlot = 0, stepSlot = 0;
    ORX_DATATYPE loopType = 0;  // 0: the For could not be compiled
    uint16_t exitJump = 0;
    uint16_t bodyStart = 0;
    int32_t exitLabel = 0;
    uint8_t lockId = 0;
    uint32_t line = 0;  // Scanner::LinesRead
    ForRecord* outer = nullptr;
};

// For ... Next. `innermost` is the stack of open loops.
class ForLoops : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    ForRecord* innermost = nullptr;

    void Push();
    VariableSymbol* BeginForVariable(const char* name,
                                     ORX_DATATYPE suffixType);  // null: refused
    void EmitForEnter();
    void EmitNext(const char* name);  // null closes the innermost loop

    // A block keeps the id of the loop around it and checks at its end that no loop was left open.
    int32_t CurrentBlockId() const { return innermost ? innermost->exitLabel : 0; }
    void CheckSameBlock(int32_t idAtStart);

private:
    void Pop();
    uint16_t HiddenSlot(ORX_DATATYPE type);
};
