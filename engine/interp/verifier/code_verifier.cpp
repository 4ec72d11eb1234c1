/*
 * Follows the paths through a procedure's p-code and carries the state of the stack along them.
 * Verify notes the loops and then goes through the instructions in order: VerifyAt fixes the
 * position, Enter settles the state there, and VerifyInstruction applies the effect and hands the
 * new state to the jump targets. A state for a target ahead waits in comingStates until Enter
 * records it in knownStates, with which later arrivals are compared. VerifyRest takes the same
 * steps from the middle of a statement.
 */
#include "interp/verifier/code_verifier.h"

#include <string>

#include "core/codes/keyword_ids.h"
#include "core/codes/opcode_effects.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "interp/code/prepared_code.h"

// Both members refer to the prepared code, so it must outlive the verifier. Its layout has to be
// settled by now, because the data map builds its tables from the start of the descriptors.
CodeVerifier::CodeVerifier(PreparedCode& preparedCode) : code(preparedCode), data(preparedCode) {}

const ModuleProcedure& CodeVerifier::Procedure() const {
    return code.module.procedures[code.procedure];
}

void CodeVerifier::Refuse(const char* reason) const {
    const char* name = current < code.size ? opcodeName(readAt<uint16_t>(code.pcode + current)) : "end";
    throw orxError(Message::BadModuleFormat, "Module " + code.module.name + " is damaged: " + name + " at " +
                                                 std::to_string(current) + " of " + Procedure().name + " " +
                                                 reason);
}

void CodeVerifier::Verify() {
    NoteLoops();
    isReached = true;
    for (uint32_t offset = code.start; offset < code.size; offset = next) VerifyAt(offset);
}

void CodeVerifier::NoteLoops() {
    for (uint32_t offset = code.start; offset < code.size;) {
        // The loop type is the distance from FOR_NEXT_I, so the opcodes up to FOR_NEXT_V must stay
        // in one row: FOR_NEXT_I gives 0, the opcode after it 1. This pass comes first because the
        // end of a loop lies behind its start.
        int loopType = readAt<uint16_t>(code.pcode + offset) - int(Opcode::FOR_NEXT_I);
        if (loopType >= 0 && loopType <= int(Opcode::FOR_NEXT_V) - int(Opcode::FOR_NEXT_I))
            loops.push_back({readAt<int16_t>(code.pcode + offset + 2), loopType});
        offset += instructionLength(code.pcode + offset, code.size - offset);
    }
}

// The rest of the statement after a call, with the targets of its jumps.
void CodeVerifier::VerifyRest() {
    for (;;) {
        while (isReached && next < code.size && !IsStatement(next)) VerifyAt(next);
        // Jumps inside a statement only go forward and the map is sorted, so no other waiting path
        // can still lead to the lowest target. With isReached cleared, Enter takes over the
        // waiting state instead of merging it with that of the path that just ended.
        if (comingStates.empty()) return;
        isReached = false;
        VerifyAt(comingStates.begin()->first);
    }
}

void CodeVerifier::VerifyAt(uint32_t offset) {
    current = offset;
    next = offset + instructionLength(code.pcode + offset, code.size - offset);
    operands = code.pcode + offset + 2;
    Enter();
    // Code that no path has reached is only measured, to find the next instruction.
    if (isReached) VerifyInstruction(Opcode(readAt<uint16_t>(code.pcode + offset)));
}

// Merges the states of all paths to the instruction.
void CodeVerifier::Enter() {
    // The stack is empty here on each path, so nothing has to be merged, and code behind a jump
    // counts as reached again.
    if (IsStatement(current)) {
        comingStates.erase(current);
        state.Clear();
        isReached = true;
        return;
    }
    auto coming = comingStates.find(current);
    bool isAwaited = coming != comingStates.end();
    if (!isAwaited && !(code.marks[current] & PreparedCode::jumpTarget)) return;
    // The code from here on was already verified with the known state. It is enough that the
    // present state fits into it, and this path ends.
    if (isReached && knownStates.contains(current)) {
        Join(knownStates[current]);
        isReached = false;
        return;
    }
    if (isAwaited) {
        bool changed = false;
        if (isReached)
            Require(state.Merge(coming->second, changed), "finds different stacks");
        else
            state = std::move(coming->second);
        comingStates.erase(coming);
        isReached = true;
    }
    if (isReached) knownStates[current] = state;
}

// These instructions may drop the last reference to an object that is still on the stack.
static bool mayDropObjects(Opcode opcode) {
    using enum Opcode;
    return opcode == STORE_OBJ || opcode == STORE_V || opcode == COPY_RECSTR || opcode == ERASE ||
           opcode == REDIM || opcode == REDIM_PRESERVE;
}

static uint16_t keywordOf(Opcode opcode) {
    using enum Opcode;
    if ((opcode >= PUT_BYTES && opcode <= PUT_TERM) || opcode == PUT_RECORD) return keywordId::Put;
    if ((opcode >= GET_BYTES && opcode <= GET_TERM) || opcode == GET_RECORD) return keywordId::Get;
    return keywordId::AlwaysOn;
}

void CodeVerifier::VerifyInstruction(Opcode opcode) {
    if (uint16_t(opcode) >= opcodeCount) return;  // it is skipped
    if (code.instance.IsForbidden(keywordOf(opcode))) throw orxError(Message::FunctionNotSupportedByHost);
    const char* effect = opcodeEffects[uint16_t(opcode)];
    Require(effect, "was never made plain");
    // The operands come first, as the effect works on the place and types that they name. The
    // jumps come last, because their targets receive the state that the instruction leaves.
    ReadOperands(opcode);
    if (*effect == '*')
        VerifyOwn(opcode);
    else
        ApplyEffect(opcode, effect);
    Require(!mayDropObjects(opcode) || !state.HasObjects(), "changes a variable while it uses an object");
    CheckLocks(opcode);
    FollowJumps(opcode);
}

// A statement must release the locks of its variables before it jumps away.
void CodeVerifier::CheckLocks(Opcode opcode) {
    using enum Opcode;
    if (opcode >= LOCK_GLOBALVAR && opcode <= LOCK_TWO_B) isLocked = true;
    if (opcode == UNLOCK) isLocked = false;
    if (!isLocked) return;
    bool leadsAway = opcode == HALT || opcode == STOP || opcode == LEAVE || opcode == RESUME_NEXT;
    for (OperandKind kind : opcodeOperands(opcode))
        leadsAway |= kind == OperandKind::Jump || kind == OperandKind::JumpTable ||
                     kind == OperandKind::Handler || kind == OperandKind::Procedure ||
                     kind == OperandKind::ExternalProcedure || kind == OperandKind::ExternalModule;
    // While a lock is held, the code must be a straight line: the next instruction exists, belongs
    // to the same statement and is no jump target. So no other path can enter between a lock and
    // its UNLOCK, or at the UNLOCK itself.
    bool isFollowed =
        next < code.size && !IsStatement(next) && !(code.marks[next] & PreparedCode::jumpTarget);
    Require(!leadsAway && isFollowed, "keeps a lock");
}

void CodeVerifier::FollowJumps(Opcode opcode) {
    uint32_t operand = current + 2;
    for (OperandKind kind : opcodeOperands(opcode)) {
        if (kind == OperandKind::Jump) LeadTo(JumpTarget(operand));
        if (kind == OperandKind::JumpTable) {
            Require(Word() >= 2, "has no list of jumps");
            // The targets follow the first word and reach up to the next instruction. With the
            // operand at 12 and the next instruction at 18, they are the words at 14 and 16.
            for (uint32_t word = operand + 2; word + 2 <= next; word += 2) LeadTo(JumpTarget(word));
        }
        if (kind == OperandKind::Handler) CheckHandler(opcode);
        operand += operandWidth(kind);
    }
    using enum Opcode;
    // Behind these opcodes the code is reached only by a jump or as a new statement.
    isReached &=
        opcode != JUMP && opcode != LEAVE && opcode != HALT && opcode != RESUME && opcode != RESUME_NEXT;
}

void CodeVerifier::CheckHandler(Opcode opcode) const {
    bool isMode = opcode == Opcode::RESUME ? Word() == resumeRepeats
                                           : Word() >= firstOnErrorMode && Word() <= onErrorRaise;
    // The sum wraps at 16 bits, which allows handlers further up: with next at 100, the word 65520
    // leads to 84. The mark of an instruction start is tested before the opcode, so that operand
    // bytes that look like a STATEMENT don't pass.
    uint32_t target = uint16_t(next + Word());
    bool isStatement =
        target < code.size && code.marks[target] & PreparedCode::instructionStart && IsStatement(target);
    Require(isMode || target == code.size || isStatement, "leads to no statement");
}

uint32_t CodeVerifier::JumpTarget(uint32_t wordOffset) const {
    // The distance is signed and counts from the end of its own word: 6 in the word at 10 leads to
    // 18, and -4 to 8.
    return uint32_t(int32_t(wordOffset) + 2 + readAt<int16_t>(code.pcode + wordOffset));
}

void CodeVerifier::LeadTo(uint32_t target) {
    // Enter clears the state at a statement, so a jump to one has no state to hand on and may go
    // in either direction.
    if (target >= code.size || IsStatement(target)) return;
    // Every loop needs a statement, at which the host can halt it.
    Require(target > current, "goes back to the middle of a statement");
    if (auto known = knownStates.find(target); known != knownStates.end()) return Join(known->second);
    bool changed = false;
    // The first jump to a target stores a copy of the state, and further ones are merged into it.
    // A change does no harm here, because the target is verified later, with the merged state.
    auto [coming, isNew] = comingStates.try_emplace(target, state);
    if (!isNew) Require(coming->second.Merge(state, changed), "leads to where the stack is another");
}

// For a jump to verified code, whose state must not change by it.
void CodeVerifier::Join(CodeState known) const {
    // The merge works on a copy. If it changed anything, the code behind the target would have
    // been verified with narrower assumptions than this path fulfills.
    bool changed = false;
    Require(known.Merge(state, changed) && !changed, "leads to where the stack is another");
}

bool CodeVerifier::IsStatement(uint32_t offset) const {
    Opcode opcode{readAt<uint16_t>(code.pcode + offset)};
    return opcode == Opcode::STATEMENT || opcode == Opcode::BREAKPT || opcode == Opcode::BREAKPT_B;
}
