#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "core/orx.h"

// The code of the procedure being compiled. Offsets count from its start.
class CodeBuffer : public CompilerPart {
public:
    static constexpr uint32_t procedureLimit = 0x8000;           // at the start of a statement
    static constexpr uint32_t capacity = procedureLimit + 1024;  // room for the statement that crosses it

    explicit CodeBuffer(Parser& owner);

    void Restart();  // a procedure begins
    // Its statements that stand in included files.
    const std::vector<ORX_INCLUDED_STATEMENT>& Included() const { return included; }
    const uint8_t* Bytes() const { return bytes.get(); }
    uint16_t Offset() const { return uint16_t(length); }

    // Every emitter gives the offset of what it wrote.
    uint16_t Emit(Opcode opcode) {
        // The instructions with which the patterns of the optimizer begin.
        statementHasPattern |= opcode == Opcode::PUSHA_LOC || opcode == Opcode::PUSHI_1;
        return EmitWord(uint16_t(opcode));
    }
    uint16_t Emit(Opcode opcode, uint16_t word) {
        uint16_t start = Emit(opcode);
        EmitWord(word);
        return start;
    }
    uint16_t Emit(Opcode opcode, uint16_t first, uint16_t second) {
        uint16_t start = Emit(opcode, first);
        EmitWord(second);
        return start;
    }
    uint16_t EmitByte(uint8_t value) { return EmitValue(value); }
    uint16_t EmitWord(uint16_t value) { return EmitValue(value); }
    uint16_t EmitLong(uint32_t value) { return EmitValue(value); }
    uint16_t EmitBytes(const void* data, uint16_t count);
    void PutWord(uint16_t offset, uint16_t value);
    void PutJump(uint16_t offset, uint16_t target);  // jumps count from behind their offset

    // Opens a statement: optimizes the one before, checks the procedure's size, releases the temporaries.
    // It belongs to the current line, or to one above.
    uint16_t EmitStatement(uint32_t linesAbove = 0);
    // Shortens the open statement where the option asks for it; call it before keeping a code offset.
    void OptimizeStatement();

    CodeFragment Cut(uint16_t from);  // takes the code from there to the end out
    uint16_t Paste(const CodeFragment& fragment);

private:
    template <class Value>
    uint16_t EmitValue(Value value) {
        Reserve(sizeof(Value));
        uint16_t start = Offset();
        writeAt<Value>(bytes.get() + length, value);
        length += sizeof(Value);
        return start;
    }
    void Reserve(uint32_t count) {
        if (length + count > capacity) RefuseProcedure();
    }
    // Its code is dropped and the compile goes on. Blocks that are open keep offsets of code that is gone, so
    // nothing is patched in the rest of the procedure.
    void RefuseProcedure();

    std::unique_ptr<uint8_t[]> bytes;
    std::vector<ORX_INCLUDED_STATEMENT> included;
    uint32_t length = 0;
    int32_t statementStart = -1;
    bool statementHasPattern = false;  // an instruction that the optimizer rewrites was written
    bool isRefused = false;            // the procedure is too large
};
