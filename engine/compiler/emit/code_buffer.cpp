/*
 * Gathers one procedure's code in a fixed buffer, where `length` is both the write position and
 * the next offset. EmitStatement opens each statement and closes the one before. Cut and Paste
 * move finished code elsewhere. A procedure that grows too large is dropped, and `isRefused` then
 * turns later patches into no-ops until Restart.
 */
#include "compiler/emit/code_buffer.h"

#include <algorithm>
#include <cstring>

#include "compiler/parser.h"

CodeBuffer::CodeBuffer(Parser& owner) : CompilerPart(owner), bytes(std::make_unique<uint8_t[]>(capacity)) {}

void CodeBuffer::Restart() {
    included.clear();
    length = 0;
    statementStart = -1;
    statementHasPattern = false;
    isRefused = false;
}

void CodeBuffer::RefuseProcedure() {
    compiler.errors.RaiseErrorOnce(Message::ProcedureTooLarge);
    Restart();
    // Set after Restart, which clears the flag.
    isRefused = true;
}

uint16_t CodeBuffer::EmitBytes(const void* data, uint16_t count) {
    Reserve(count);
    uint16_t start = Offset();
    if (count) std::memcpy(bytes.get() + length, data, count);
    length += count;
    return start;
}

void CodeBuffer::PutWord(uint16_t offset, uint16_t value) {
    if (!isRefused) writeAt<uint16_t>(bytes.get() + offset, value);
}

void CodeBuffer::PutJump(uint16_t offset, uint16_t target) {
    // Counted from behind the word: a word at 10 with target 4 gives 4 - 12 = -8.
    int32_t distance = target - (offset + 2);
    if (isRefused) return;
    if (distance == int16_t(distance))
        PutWord(offset, uint16_t(distance));
    else
        RefuseProcedure();
}

uint16_t CodeBuffer::EmitStatement(uint32_t linesAbove) {
    // Runs while `statementStart` still marks the old statement, and before the size check, so
    // that the shortened length counts.
    OptimizeStatement();
    if (length > procedureLimit) RefuseProcedure();
    compiler.storage.ReleaseTemporaries();
    statementStart = int32_t(length);
    if (const char* file = compiler.source.IncludedFile())
        included.push_back({file, std::max(compiler.scanner.Line() - linesAbove, 1u), 0, Offset()});
    return Emit(Opcode::STATEMENT, uint16_t(compiler.SourceLine() - linesAbove - compiler.state.firstLine));
}

CodeFragment CodeBuffer::Cut(uint16_t from) {
    if (from >= length) return {};
    uint16_t count = uint16_t(length - from);
    // The copy lies in the arena because new code overwrites these bytes.
    uint8_t* copy = static_cast<uint8_t*>(compiler.arena.Allocate(count, 1));
    std::memcpy(copy, bytes.get() + from, count);
    length = from;
    return {copy, count};
}

uint16_t CodeBuffer::Paste(const CodeFragment& fragment) {
    return EmitBytes(fragment.bytes, fragment.length);
}
