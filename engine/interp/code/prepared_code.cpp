/*
 * Turns the p-code of one procedure into instructions that the interpreter's loop can run. The
 * constructor checks the p-code, marks instruction starts and jump targets, reads the frame's
 * layout and has the code verified. After that, At prepares code when a position is first asked
 * for, together with all that its jumps reach. BlockOf and OffsetOf lead back from an instruction
 * to its p-code offset. What changes after construction is guarded by the mutex, which is not
 * recursive.
 */
#include "interp/code/prepared_code.h"

#include "core/codes/opcodes.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "core/modules/module_format.h"
#include "core/values/typed_data.h"
#include "interp/code/code_preparer.h"
#include "interp/verifier/code_verifier.h"

// Created at the first call and shared by the code of all procedures.
orxHeap& heapOfCode() {
    static HeapHolder holder("preparedCode");
    return holder.Heap();
}

// The tables by offset have size + 1 entries because the end of the code is a position too. The
// order of the steps matters: Scan proves that the instructions fit into the code, which the later
// walks rely on, and ReadEnter sets the start and localBytes that NoteLoops needs.
PreparedCode::PreparedCode(orxInstance& instance, Module& module, uint16_t procedure)
    : instance(instance),
      module(module),
      procedure(procedure),
      pcode(module.procedures[procedure].code.data()),
      size(uint32_t(module.procedures[procedure].code.size())),
      byOffset(size + 1),
      marks(size + 1),
      depths(size + 1, unknownDepth) {
    constexpr auto initialises = uint16_t(DataOperation::Initialise);
    constexpr auto releases = uint16_t(DataOperation::Release);
    for (const ModuleVariable& variable : module.procedures[procedure].locals.variables) {
        if (!(variable.flags & storedInFrame) || !(variable.flags & (initialises | releases))) continue;
        frameVariables.variables.push_back(variable);
        frameVariables.flags |= variable.flags;
    }
    // The flags were combined from all the variables kept above, so a single one that needs the
    // work is enough.
    initialisesLocals = frameVariables.flags & initialises;
    releasesLocals = frameVariables.flags & releases;
    Scan();
    if (size >= 2 && readAt<uint16_t>(pcode) == uint16_t(Opcode::ENTER)) ReadEnter();
    NoteLoops();
    auto verifying = std::make_unique<CodeVerifier>(*this);
    verifying->Verify();
    // VerifyExternalCall uses the verifier without a check, so it may only be called for code that
    // has external calls.
    if (verifying->HasExternalCalls()) verifier = std::move(verifying);
    entry = At(start);
    // A block of one instruction that jumps to the entry. Its recorded offset is the start, so
    // OffsetOf works for it as for any other.
    Block& before =
        blocks.emplace_back(Block{Instructions(1), {Operation::STATEMENT}, {uint16_t(start)}, {0}});
    beforeFirstStatement = before.instructions.data();
    before.instructions[0] = {handlerOf(Operation::JUMP), 0, 0, int32_t(orxCellOf(entry))};
}

PreparedCode::~PreparedCode() {
    for (ORX_BSTR literal : literals) OrxFreeString(literal);
}

void PreparedCode::VerifyExternalCall(uint32_t offset, const Module& called, uint16_t calledProcedure) {
    std::lock_guard guard(mutex);
    verifier->VerifyExternalCall(offset, called, calledProcedure);
}

// Scan must have run, as the operands are read without a check of the size. The descriptors take
// the last bytes of the locals: three of them begin at localBytes - 3 * descriptorSize.
void PreparedCode::ReadEnter() {
    start = opcodeLength(Opcode::ENTER);
    int descriptors = readAt<uint16_t>(pcode + 2);
    localBytes = roundToCells(readAt<uint16_t>(pcode + 4));
    descriptorsStart = localBytes - descriptors * descriptorSize;
    size_t argumentBytes = module.procedures[procedure].parameterTypes.size() * cellSize;
    // A negative start means more descriptors than the locals have room for. The arguments must
    // take exactly one cell per parameter.
    if (descriptorsStart < 0 || readAt<uint16_t>(pcode + 6) != argumentBytes)
        throw orxError(Message::BadModuleFormat);
}

void PreparedCode::NoteLoops() {
    for (uint32_t offset = start; offset < size; offset += instructionLength(pcode + offset, size - offset)) {
        Opcode opcode{readAt<uint16_t>(pcode + offset)};
        // Relies on the FOR_NEXT opcodes being numbered without others between them.
        if (opcode < Opcode::FOR_NEXT_I || opcode > Opcode::FOR_NEXT_V) continue;
        int32_t slot = readAt<int16_t>(pcode + offset + 2);
        // The whole cell must lie in the locals, so the last valid slot is localBytes - cellSize.
        if (slot < 0 || slot + cellSize > localBytes) throw orxError(Message::BadModuleFormat);
        counterSlots.push_back(slot);
    }
}

void PreparedCode::Scan() {
    for (uint32_t offset = 0; offset < size; offset += instructionLength(pcode + offset, size - offset)) {
        if (instructionLength(pcode + offset, size - offset) > size - offset)
            throw orxError(Message::BadModuleFormat);
        // Added to the mark, not assigned, because an earlier jump may have marked this offset as
        // its target.
        marks[offset] |= instructionStart;
        // This changes the opcode in place, and the loop then measures the instruction again; both
        // forms must have the same length.
        ResolveRecordOffset(offset);
        ScanOperands(offset);
    }
    // The end counts as an instruction, so a jump there is valid.
    marks[size] |= instructionStart | jumpTarget;
    // A target at an instruction has both bits, 3. A mark of 2 alone is a jump into the middle of
    // an instruction.
    for (uint32_t offset = 0; offset < size; offset++)
        if (marks[offset] == jumpTarget) throw orxError(Message::BadModuleFormat);
}

// Replaces an instruction with an index into the module's record offsets, its last operand, by the one with
// the offset itself.
void PreparedCode::ResolveRecordOffset(uint32_t offset) {
    Opcode opcode{readAt<uint16_t>(pcode + offset)};
    // A plain form is its own plain form. As the module's own p-code is rewritten, preparing it a
    // second time changes nothing here.
    if (plainForm(opcode) == opcode) return;
    uint8_t* operand = pcode + offset + opcodeLength(opcode) - 2;
    writeAt<uint16_t>(operand, module.RecordOffset(readAt<uint16_t>(operand)));
    writeAt<uint16_t>(pcode + offset, uint16_t(plainForm(opcode)));
}

// Finds the jump targets.
void PreparedCode::ScanOperands(uint32_t offset) {
    uint32_t operand = offset + 2;
    for (OperandKind kind : opcodeOperands(readAt<uint16_t>(pcode + offset))) {
        if (kind == OperandKind::Line || kind == OperandKind::SkippedByte) marks[offset] |= jumpTarget;
        if (kind == OperandKind::Jump) MarkTarget(operand);
        if (kind == OperandKind::JumpTable) {
            uint32_t end = offset + instructionLength(pcode + offset, size - offset);
            // The first word of the table is no jump; each word behind it is one.
            for (uint32_t word = operand + 2; word + 2 <= end; word += 2) MarkTarget(word);
        }
        operand += operandWidth(kind);
    }
}

// A distance counts from the end of its own word: 6 in the word at 10 leads to 18, and -12 to 0.
// The 64-bit sum cannot wrap before the check.
void PreparedCode::MarkTarget(uint32_t wordOffset) {
    int64_t target = int64_t{wordOffset} + 2 + readAt<int16_t>(pcode + wordOffset);
    if (target < 0 || target > size) throw orxError(Message::BadModuleFormat);
    marks[size_t(target)] |= jumpTarget;
}

// The number of cells matters only if the position is not prepared yet; otherwise the existing
// instruction is returned.
const Instruction* PreparedCode::At(uint32_t offset, int cells) {
    std::lock_guard guard(mutex);
    if (offset > size || !(marks[offset] & instructionStart)) throw orxError(Message::BadModuleFormat);
    if (!byOffset[offset]) CodePreparer(*this).Prepare(offset, cells);
    // Preparing a target can add further open jumps, so this runs until none is left. Only then
    // does every jump have an address and may the code be run.
    while (!openJumps.empty()) {
        OpenJump jump = openJumps.back();
        openJumps.pop_back();
        if (!byOffset[jump.target]) CodePreparer(*this).Prepare(jump.target, depths[jump.target]);
        jump.instruction->c = int32_t(orxCellOf(byOffset[jump.target]));
    }
    stackNeed.store(frameStart + localBytes + workingBytes, std::memory_order_relaxed);
    return byOffset[offset];
}

const PreparedCode::Block* PreparedCode::BlockOf(const Instruction* instruction) const {
    std::lock_guard guard(mutex);
    auto has = [&](const Block& block) {
        // For an instruction below the block the unsigned difference wraps to a huge number, so
        // one comparison checks both ends. A distance of 48 bytes is index 3.
        size_t distance =
            reinterpret_cast<uintptr_t>(instruction) - reinterpret_cast<uintptr_t>(block.instructions.data());
        return distance / sizeof(Instruction) < block.instructions.size();
    };
    auto found = std::ranges::find_if(blocks, has);
    return found == blocks.end() ? nullptr : &*found;
}

// An instruction that is in no block gives the start of the code.
uint16_t PreparedCode::OffsetOf(const Instruction* instruction) const {
    const Block* block = BlockOf(instruction);
    return block ? block->offsets[size_t(instruction - block->instructions.data())] : uint16_t(start);
}

std::vector<int32_t> PreparedCode::KeptAddresses(const Instruction* statement) const {
    uint32_t begin = OffsetOf(statement);
    // The search begins behind the statement itself, or it would end at once.
    uint32_t end = StatementFrom(begin + instructionLength(pcode + begin, size - begin));
    std::vector<int32_t> places;
    // Locked only now, because OffsetOf takes the same mutex.
    std::lock_guard guard(mutex);
    for (auto kept = keptAddresses.lower_bound(begin); kept != keptAddresses.end() && kept->first < end;
         ++kept)
        places.push_back(kept->second);
    return places;
}

// The offset must be the start of an instruction. BREAKPT counts as a statement, since
// SetBreakpoint writes it over STATEMENT.
uint32_t PreparedCode::StatementFrom(uint32_t offset) const {
    while (offset < size) {
        uint16_t opcode = readAt<uint16_t>(pcode + offset);
        if (opcode == uint16_t(Opcode::STATEMENT) || opcode == uint16_t(Opcode::BREAKPT)) break;
        offset += instructionLength(pcode + offset, size - offset);
    }
    return offset < size ? offset : size;
}

// The offset must be that of a statement, as its opcode is overwritten. The change in the p-code
// keeps the breakpoint for a statement that is not prepared yet; a prepared one also gets another
// handler, and takes the usual one back from b when the breakpoint is removed.
void PreparedCode::SetBreakpoint(uint32_t offset, bool planted) {
    std::lock_guard guard(mutex);
    writeAt<uint16_t>(pcode + offset, uint16_t(planted ? Opcode::BREAKPT : Opcode::STATEMENT));
    if (Instruction* statement = byOffset[offset])
        statement->handler = planted ? handlerOf(Operation::BREAKPOINT) : statement->b;
}
