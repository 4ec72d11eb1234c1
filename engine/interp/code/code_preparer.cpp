#include "interp/code/code_preparer.h"

#include <algorithm>

#include "core/errors/error.h"
#include "interp/ops/routines.h"

void orxCodePreparer::Prepare(uint32_t offset, int cells) {
    for (int i = 0; i < cells; i++) Push(Kind::Stack, 1);
    code.depths[offset] = int16_t(cells);
    for (next = offset; next <= code.size;) {
        current = next;
        next += orxInstructionLength(code.pcode + current, code.size - current);
        if (current == offset || code.marks[current] & orxPreparedCode::jumpTarget) {
            if (code.byOffset[current]) {
                if (depthKnown) {
                    SettleAll();
                    Emit(orxOperation::JUMP);
                    JumpTo(current);
                }
                break;
            }
            BeginAt(current);
        }
        if (!depthKnown) continue;
        if (current == code.size) {
            PrepareRoutine(*orxRoutines::Find(orxOpcode::HALT));
            break;
        }
        operands = code.pcode + current + 2;
        PrepareInstruction(orxOpcode(orxRead<uint16_t>(code.pcode + current)));
    }
    Finish();
}

// Code can be entered here: the stack has to look as it does on every way that leads here.
void orxCodePreparer::BeginAt(uint32_t offset) {
    int16_t& depth = code.depths[offset];
    locksShared = !IsStatement(offset);
    if (IsStatement(offset)) {
        stack.clear();
        hasTexts = false;
        depth = 0;
    } else if (depthKnown) {
        FindCharacters();
        SettleAll();
        if (depth != orxPreparedCode::unknownDepth && depth != Depth())
            throw orxError(Message::BadModuleFormat);
        depth = int16_t(Depth());
    } else {
        if (depth == orxPreparedCode::unknownDepth) return;
        stack.clear();
        for (int i = 0; i < depth; i++) Push(Kind::Stack, 1);
    }
    depthKnown = true;
    producer = -1;
    begun.push_back({offset, block.instructions.size()});
}

void orxCodePreparer::PrepareInstruction(orxOpcode opcode) {
    if (PrepareMove(opcode) || PrepareOperator(opcode) || PrepareCall(opcode)) return;
    // Numbers that no instruction has are passed over.
    if (const orxRoutine* routine = orxRoutines::Find(opcode)) PrepareRoutine(*routine);
}

void orxCodePreparer::Finish() {
    for (size_t i = 0; i < operations.size(); i++) {
        if (operations[i] == noOperation) continue;
        orxInstruction& instruction = block.instructions[i];
        instruction.handler = orxHandlerOf(operations[i]);
        bool isStatement = operations[i] == orxOperation::STATEMENT;
        if (isStatement || operations[i] == orxOperation::BREAKPOINT)
            instruction.b = orxStatementHandlerOf(operations[i + 1]);
        if (isStatement) instruction.handler = instruction.b;
    }
    code.blocks.push_back(std::move(block));
    orxInstruction* instructions = code.blocks.back().instructions.data();
    for (auto [offset, index] : begun) code.byOffset[offset] = instructions + index;
    for (auto [index, target] : jumps) code.openJumps.push_back({instructions + index, target});
}

uint32_t orxCodePreparer::JumpTarget(const uint8_t* word) const {
    return uint32_t(word + 2 - code.pcode + orxRead<int16_t>(word));
}

void orxCodePreparer::JumpTo(uint32_t target, size_t instructionsBack) {
    int cells = IsStatement(target) ? 0 : Depth();
    // No compiler jumps while it passes arguments.
    if (cells && std::ranges::any_of(stack, &Entry::isText)) throw orxError(Message::BadModuleFormat);
    int16_t& depth = code.depths[target];
    if (depth != orxPreparedCode::unknownDepth && depth != cells) throw orxError(Message::BadModuleFormat);
    depth = int16_t(cells);
    jumps.push_back({block.instructions.size() - 1 - instructionsBack, target});
}

bool orxCodePreparer::IsStatement(uint32_t offset) const {
    if (offset >= code.size) return false;
    orxOpcode opcode{orxRead<uint16_t>(code.pcode + offset)};
    return opcode == orxOpcode::STATEMENT || opcode == orxOpcode::BREAKPT || opcode == orxOpcode::BREAKPT_B;
}

orxOpcode orxCodePreparer::Following(uint32_t distance) const {
    uint32_t offset = next + distance;
    if (offset >= code.size || code.marks[offset] & orxPreparedCode::jumpTarget) return orxOpcode::NOP;
    return orxOpcode(orxRead<uint16_t>(code.pcode + offset));
}

int orxCodePreparer::Depth() const {
    return (Top() - code.localBytes) / orxCellSize;
}

void orxCodePreparer::Emit(orxOperation operation, int32_t a, int32_t b, int32_t c) {
    block.instructions.push_back({0, a, b, c});
    block.offsets.push_back(uint16_t(current));
    operations.push_back(operation);
    producer = -1;
    producerToVariable = {};
}

void orxCodePreparer::TakeBack() {
    block.instructions.pop_back();
    block.offsets.pop_back();
    operations.pop_back();
    producer = -1;
}

// Data that the instruction before uses.
void orxCodePreparer::EmitData(uint64_t data, uint64_t more) {
    block.instructions.push_back({int32_t(data), int32_t(data >> 32), int32_t(more), int32_t(more >> 32)});
    block.offsets.push_back(uint16_t(current));
    operations.push_back(noOperation);
}

void orxCodePreparer::EmitResult(orxOperation operation, int bytes, int32_t b, int32_t c) {
    Emit(operation, Top(), b, c);
    Push(Kind::Stack, orxCellsOf(bytes));
    producer = int64_t(block.instructions.size()) - 1;
    producedBytes = bytes;
}

int32_t orxCodePreparer::Top() const {
    return stack.empty() ? code.localBytes : stack.back().position + stack.back().cells * orxCellSize;
}

void orxCodePreparer::Push(Kind kind, int cells, int32_t offset, uint64_t value) {
    if (kind == Kind::Pointer && value == 0) kind = Kind::Frame;
    // What is read from its own place stands there.
    if (kind == Kind::Frame && offset == Top()) kind = Kind::Stack;
    stack.push_back({kind, uint8_t(cells), Top(), offset, value});
    code.workingBytes = std::max(code.workingBytes, Top() - code.localBytes);
}

orxCodePreparer::Entry orxCodePreparer::Pop(int cells) {
    FindCharacters(Top() - cells * orxCellSize);
    if (!stack.empty() && stack.back().cells == cells) {
        Entry entry = stack.back();
        stack.pop_back();
        CopyText(entry);
        return entry;
    }
    // Values of other widths: take them as the cells that they are.
    SettleAll();
    int32_t position = Top() - cells * orxCellSize;
    if (position < code.localBytes) throw orxError(Message::BadModuleFormat);
    while (!stack.empty() && stack.back().position >= position) stack.pop_back();
    while (Top() < position) Push(Kind::Stack, 1);
    if (Top() > position) {
        int32_t start = stack.back().position;
        stack.pop_back();
        for (; start < position; start += orxCellSize) Push(Kind::Stack, 1);
    }
    return {Kind::Stack, uint8_t(cells), position, 0, 0};
}

orxCodePreparer::Entry orxCodePreparer::PopAddress() {
    Entry entry = Pop(1);
    if (entry.kind == Kind::Stack) return {Kind::Pointer, 1, entry.position, entry.position, 0};
    if (entry.kind == Kind::Frame) return {Kind::Pointer, 1, entry.position, entry.offset, 0};
    return entry;
}

int32_t orxCodePreparer::PlaceOf(Entry& entry) {
    if (entry.kind == Kind::Frame) return entry.offset;
    Settle(entry);
    return entry.position;
}

static orxOperation loadFrame(int cells) {
    return cells == 1   ? orxOperation::LOAD_FRAME4
           : cells == 2 ? orxOperation::LOAD_FRAME8
                        : orxOperation::LOAD_FRAME16;
}

// True when the instruction in hand, which copies a String, waits for someone who needs the copy. Only the
// running procedure reaches the Strings of its frame.
bool orxCodePreparer::PutOff(Kind kind, int cells, int32_t copy) {
    if (stack.empty() || stack.back().kind != Kind::FrameAddress) return false;
    int32_t string = Pop(1).offset;
    Push(kind, cells, string, uint64_t(operands - code.pcode));
    stack.back().copy = copy;
    return true;
}

// Of the Strings from a place on the stack on. What an argument does before a call can still change a String
// that another argument is, and its characters with it; so they are found last.
void orxCodePreparer::FindCharacters(int32_t firstPosition) {
    if (!hasTexts) return;
    for (Entry& entry : stack) {
        if (!entry.isText || entry.position < firstPosition) continue;
        Settle(entry);
        Emit(orxOperation::ROUTINE, int32_t(orxOpcode::DEREF_DESCR), entry.position + orxCellSize);
        entry.isText = false;
    }
}

void orxCodePreparer::CopyText(Entry& entry) {
    Kind kind = entry.kind;
    if (kind != Kind::TextCopy && kind != Kind::TextVariant && kind != Kind::TextReference) return;
    orxOpcode opcode = kind == Kind::TextCopy ? orxOpcode::GENREF_DESCR : orxOpcode::CVT_STR_V;
    Emit(orxOperation::ADDRESS_FRAME, entry.position, entry.offset);
    Emit(orxOperation::ROUTINE, int32_t(opcode), entry.position + orxCellSize, int32_t(entry.value));
    if (kind == Kind::TextReference) {
        Emit(orxOperation::MOVE_FRAME, entry.reference, entry.copy);
        Emit(orxOperation::KEEP_VARIANT, entry.reference);
    }
    entry.kind = kind == Kind::TextVariant ? Kind::Frame : Kind::FrameAddress;
    entry.offset = kind == Kind::TextReference ? entry.reference : entry.copy;
    entry.value = 0;
    entry.isResult = kind != Kind::TextReference;
}

void orxCodePreparer::Settle(Entry& entry) {
    CopyText(entry);
    switch (entry.kind) {
        case Kind::Stack: return;
        case Kind::Frame:
            Emit(loadFrame(entry.cells), entry.position, entry.offset);
            if (!code.ownsVariants || entry.cells * orxCellSize != orxVariantSize) break;
            Emit(orxOperation::PROTECT, entry.position);
            entry.isProtected = true;
            break;
        case Kind::Constant:
            if (entry.cells == 1) {
                Emit(orxOperation::SET4, entry.position, int32_t(entry.value));
                break;
            }
            Emit(orxOperation::SET8, entry.position, int32_t(entry.value), int32_t(entry.value >> 32));
            break;
        case Kind::VariantValue:
            Emit(orxOperation::SET8, entry.position, entry.offset);
            Emit(orxOperation::SET8, entry.position + 8, int32_t(entry.value), int32_t(entry.value >> 32));
            break;
        case Kind::FrameAddress: Emit(orxOperation::ADDRESS_FRAME, entry.position, entry.offset); break;
        case Kind::ModuleAddress: Emit(orxOperation::ADDRESS_MODULE, entry.position, entry.offset); break;
        case Kind::Pointer:
            Emit(orxOperation::ADDRESS_POINTER, entry.position, entry.offset, int32_t(entry.value));
            break;
        default: break;
    }
    entry.kind = Kind::Stack;
}

void orxCodePreparer::SettleAll() {
    for (Entry& entry : stack) Settle(entry);
}

// How much of the frame, from its offset on, the value will be read from.
int orxCodePreparer::ReadBytes(const Entry& entry) {
    switch (entry.kind) {
        case Kind::Frame: return entry.cells * orxCellSize;
        case Kind::Pointer: return orxCellSize;
        case Kind::TextCopy:
        case Kind::TextVariant:
        case Kind::TextReference: return orxDescriptorSize;
        default: return 0;
    }
}

void orxCodePreparer::SettleReads(int32_t offset, int bytes) {
    for (Entry& entry : stack) {
        int width = ReadBytes(entry);
        if (width && entry.offset < offset + bytes && offset < entry.offset + width) Settle(entry);
    }
}

void orxCodePreparer::SettleReads() {
    for (Entry& entry : stack)
        if (ReadBytes(entry)) Settle(entry);
}
