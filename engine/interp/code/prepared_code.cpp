#include "interp/code/prepared_code.h"

#include "core/codes/opcodes.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "core/modules/module_format.h"
#include "core/values/typed_data.h"
#include "interp/code/code_preparer.h"
#include "interp/verifier/code_verifier.h"

orxPreparedCode::orxPreparedCode(orxInstance& instance, orxModule& module, uint16_t procedure)
    : instance(instance),
      module(module),
      procedure(procedure),
      pcode(module.procedures[procedure].code.data()),
      size(uint32_t(module.procedures[procedure].code.size())),
      byOffset(size + 1),
      marks(size + 1),
      depths(size + 1, unknownDepth) {
    constexpr auto initialises = uint16_t(orxDataOperation::Initialise);
    constexpr auto releases = uint16_t(orxDataOperation::Release);
    for (const orxModuleVariable& variable : module.procedures[procedure].locals.variables) {
        if (!(variable.flags & orxStoredInFrame) || !(variable.flags & (initialises | releases))) continue;
        frameVariables.variables.push_back(variable);
        frameVariables.flags |= variable.flags;
    }
    initialisesLocals = frameVariables.flags & initialises;
    releasesLocals = frameVariables.flags & releases;
    Scan();
    if (size >= 2 && orxRead<uint16_t>(pcode) == uint16_t(orxOpcode::ENTER)) ReadEnter();
    auto verifying = std::make_unique<orxCodeVerifier>(*this);
    verifying->Verify();
    ownsVariants = verifying->NeedsOwnVariants();
    if (verifying->HasExternalCalls()) verifier = std::move(verifying);
    entry = At(start);
    Block& before = blocks.emplace_back(Block{orxInstructions(1), {uint16_t(start)}});
    beforeFirstStatement = before.instructions.data();
    before.instructions[0] = {orxHandlerOf(orxOperation::JUMP), 0, 0, int32_t(orxCellOf(entry))};
}

orxPreparedCode::~orxPreparedCode() = default;

void orxPreparedCode::VerifyExternalCall(uint32_t offset, const orxModule& called, uint16_t calledProcedure) {
    std::lock_guard guard(mutex);
    verifier->VerifyExternalCall(offset, called, calledProcedure);
    ownsVariants |= verifier->NeedsOwnVariants();
}

void orxPreparedCode::ReadEnter() {
    start = orxOpcodeLength(orxOpcode::ENTER);
    int descriptors = orxRead<uint16_t>(pcode + 2);
    localBytes = orxRoundToCells(orxRead<uint16_t>(pcode + 4));
    descriptorsStart = localBytes - descriptors * orxDescriptorSize;
    size_t argumentBytes = module.procedures[procedure].parameterTypes.size() * orxCellSize;
    if (descriptorsStart < 0 || orxRead<uint16_t>(pcode + 6) != argumentBytes)
        throw orxError(Message::BadModuleFormat);
}

void orxPreparedCode::Scan() {
    for (uint32_t offset = 0; offset < size; offset += orxInstructionLength(pcode + offset, size - offset)) {
        if (orxInstructionLength(pcode + offset, size - offset) > size - offset)
            throw orxError(Message::BadModuleFormat);
        marks[offset] |= instructionStart;
        ResolveRecordOffset(offset);
        ScanOperands(offset);
    }
    marks[size] |= instructionStart | jumpTarget;
    for (uint32_t offset = 0; offset < size; offset++)
        if (marks[offset] == jumpTarget) throw orxError(Message::BadModuleFormat);
}

// Gives an instruction whose member offset stands in the module's record offsets its plain form. The offset
// is the last operand.
void orxPreparedCode::ResolveRecordOffset(uint32_t offset) {
    orxOpcode opcode{orxRead<uint16_t>(pcode + offset)};
    if (orxPlainForm(opcode) == opcode) return;
    uint8_t* operand = pcode + offset + orxOpcodeLength(opcode) - 2;
    orxWrite<uint16_t>(operand, module.RecordOffset(orxRead<uint16_t>(operand)));
    orxWrite<uint16_t>(pcode + offset, uint16_t(orxPlainForm(opcode)));
}

// Finds what can be jumped to.
void orxPreparedCode::ScanOperands(uint32_t offset) {
    uint32_t operand = offset + 2;
    for (orxOperandKind kind : orxOpcodeOperands(orxRead<uint16_t>(pcode + offset))) {
        if (kind == orxOperandKind::Line || kind == orxOperandKind::SkippedByte) marks[offset] |= jumpTarget;
        if (kind == orxOperandKind::Jump) MarkTarget(operand);
        if (kind == orxOperandKind::JumpTable) {
            uint32_t end = offset + orxInstructionLength(pcode + offset, size - offset);
            for (uint32_t word = operand + 2; word + 2 <= end; word += 2) MarkTarget(word);
        }
        operand += orxOperandWidth(kind);
    }
}

void orxPreparedCode::MarkTarget(uint32_t wordOffset) {
    int64_t target = int64_t{wordOffset} + 2 + orxRead<int16_t>(pcode + wordOffset);
    if (target < 0 || target > size) throw orxError(Message::BadModuleFormat);
    marks[size_t(target)] |= jumpTarget;
}

const orxInstruction* orxPreparedCode::At(uint32_t offset, int cells) {
    std::lock_guard guard(mutex);
    if (offset > size || !(marks[offset] & instructionStart)) throw orxError(Message::BadModuleFormat);
    if (!byOffset[offset]) orxCodePreparer(*this).Prepare(offset, cells);
    while (!openJumps.empty()) {
        OpenJump jump = openJumps.back();
        openJumps.pop_back();
        if (!byOffset[jump.target]) orxCodePreparer(*this).Prepare(jump.target, depths[jump.target]);
        jump.instruction->c = int32_t(orxCellOf(byOffset[jump.target]));
    }
    stackNeed.store(orxFrameStart + localBytes + workingBytes, std::memory_order_relaxed);
    return byOffset[offset];
}

uint16_t orxPreparedCode::OffsetOf(const orxInstruction* instruction) const {
    std::lock_guard guard(mutex);
    for (const Block& block : blocks) {
        size_t distance =
            reinterpret_cast<uintptr_t>(instruction) - reinterpret_cast<uintptr_t>(block.instructions.data());
        size_t index = distance / sizeof(orxInstruction);
        if (index < block.instructions.size()) return block.offsets[index];
    }
    return uint16_t(start);
}

uint32_t orxPreparedCode::StatementFrom(uint32_t offset) const {
    while (offset < size) {
        uint16_t opcode = orxRead<uint16_t>(pcode + offset);
        if (opcode == uint16_t(orxOpcode::STATEMENT) || opcode == uint16_t(orxOpcode::BREAKPT)) break;
        offset += orxInstructionLength(pcode + offset, size - offset);
    }
    return offset < size ? offset : size;
}

void orxPreparedCode::SetBreakpoint(uint32_t offset, bool planted) {
    std::lock_guard guard(mutex);
    orxWrite<uint16_t>(pcode + offset, uint16_t(planted ? orxOpcode::BREAKPT : orxOpcode::STATEMENT));
    if (orxInstruction* statement = byOffset[offset])
        statement->handler = planted ? orxHandlerOf(orxOperation::BREAKPOINT) : statement->b;
}
