#include "interp/code/code_preparer.h"

#include <algorithm>

#include "core/errors/error.h"
#include "interp/ops/routines.h"

void CodePreparer::Prepare(uint32_t offset, int cells) {
    for (int i = 0; i < cells; i++) Push(Kind::Stack, 1);
    code.depths[offset] = int16_t(cells);
    FindTexts(offset);
    for (next = offset; next <= code.size;) {
        current = next;
        next += instructionLength(code.pcode + current, code.size - current);
        if (current == offset || code.marks[current] & PreparedCode::jumpTarget) {
            if (code.byOffset[current]) {
                if (depthKnown) {
                    SpillAll();
                    Emit(Operation::JUMP);
                    JumpTo(current);
                }
                break;
            }
            BeginAt(current);
        }
        if (!depthKnown) continue;
        if (current == code.size) {
            PrepareRoutine(*Routines::Find(Opcode::HALT));
            break;
        }
        operands = code.pcode + current + 2;
        PrepareInstruction(Opcode(readAt<uint16_t>(code.pcode + current)));
    }
    Finish();
}

// At a jump target, the stack has to be the same for all jumps that lead there.
void CodePreparer::BeginAt(uint32_t offset) {
    locksShared = !IsStatement(offset);
    if (IsStatement(offset)) {
        stack.clear();
        hasTexts = false;
        code.depths[offset] = 0;
    } else if (depthKnown) {
        SpillAll();
        NoteStack(offset, Depth());
    } else {
        if (code.depths[offset] == PreparedCode::unknownDepth) return;
        stack.clear();
        for (int i = 0; i < code.depths[offset]; i++) Push(Kind::Stack, 1);
        FindTexts(offset);
    }
    depthKnown = true;
    producer = -1;
    begun.push_back({offset, block.instructions.size()});
}

void CodePreparer::PrepareInstruction(Opcode opcode) {
    if (PrepareMove(opcode) || PrepareOperator(opcode) || PrepareCall(opcode)) return;
    // Unknown opcodes are skipped.
    if (const Routine* routine = Routines::Find(opcode)) PrepareRoutine(*routine);
}

void CodePreparer::Finish() {
    for (size_t i = 0; i < block.operations.size(); i++) {
        if (block.operations[i] == noOperation) continue;
        Instruction& instruction = block.instructions[i];
        instruction.handler = handlerOf(block.operations[i]);
        bool isStatement = block.operations[i] == Operation::STATEMENT;
        if (isStatement || block.operations[i] == Operation::BREAKPOINT)
            instruction.b = statementHandlerOf(block.operations[i + 1]);
        if (isStatement) instruction.handler = instruction.b;
    }
    code.blocks.push_back(std::move(block));
    Instruction* instructions = code.blocks.back().instructions.data();
    for (auto [offset, index] : begun) code.byOffset[offset] = instructions + index;
    for (auto [index, target] : jumps) code.openJumps.push_back({instructions + index, target});
}

uint32_t CodePreparer::JumpTarget(const uint8_t* word) const {
    return uint32_t(word + 2 - code.pcode + readAt<int16_t>(word));
}

void CodePreparer::JumpTo(uint32_t target, size_t instructionsBack) {
    NoteStack(target, IsStatement(target) ? 0 : Depth());
    jumps.push_back({block.instructions.size() - 1 - instructionsBack, target});
}

std::vector<int32_t> CodePreparer::Texts() const {
    std::vector<int32_t> positions;
    for (const Entry& entry : stack)
        if (entry.isText) positions.push_back(entry.position);
    return positions;
}

void CodePreparer::NoteStack(uint32_t offset, int cells) {
    std::vector<int32_t> texts = cells ? Texts() : std::vector<int32_t>();
    int16_t& depth = code.depths[offset];
    auto known = code.texts.find(offset);
    bool isSame = known == code.texts.end() ? texts.empty() : texts == known->second;
    if (depth != PreparedCode::unknownDepth && (depth != cells || !isSame))
        throw orxError(Message::BadModuleFormat);
    depth = int16_t(cells);
    if (!texts.empty()) code.texts[offset] = std::move(texts);
}

// Marks them on a stack that was built anew.
void CodePreparer::FindTexts(uint32_t offset) {
    auto known = code.texts.find(offset);
    hasTexts = known != code.texts.end();
    if (!hasTexts) return;
    for (Entry& entry : stack) entry.isText = std::ranges::count(known->second, entry.position) > 0;
}

bool CodePreparer::IsStatement(uint32_t offset) const {
    if (offset >= code.size) return false;
    Opcode opcode{readAt<uint16_t>(code.pcode + offset)};
    return opcode == Opcode::STATEMENT || opcode == Opcode::BREAKPT || opcode == Opcode::BREAKPT_B;
}

Opcode CodePreparer::Following(uint32_t distance) const {
    uint32_t offset = next + distance;
    if (offset >= code.size || code.marks[offset] & PreparedCode::jumpTarget) return Opcode::NOP;
    return Opcode(readAt<uint16_t>(code.pcode + offset));
}

int CodePreparer::Depth() const {
    return (Top() - code.localBytes) / cellSize;
}

void CodePreparer::Emit(Operation operation, int32_t a, int32_t b, int32_t c) {
    block.instructions.push_back({0, a, b, c});
    block.offsets.push_back(uint16_t(current));
    block.takers.push_back(0);
    block.operations.push_back(operation);
    producer = -1;
    producerToVariable = {};
}

void CodePreparer::TakeBack() {
    block.instructions.pop_back();
    block.offsets.pop_back();
    block.takers.pop_back();
    block.operations.pop_back();
    producer = -1;
}

// Data of the previous instruction.
void CodePreparer::EmitData(uint64_t data, uint64_t more) {
    block.instructions.push_back({int32_t(data), int32_t(data >> 32), int32_t(more), int32_t(more >> 32)});
    block.offsets.push_back(uint16_t(current));
    block.takers.push_back(0);
    block.operations.push_back(noOperation);
}

void CodePreparer::EmitResult(Operation operation, int bytes, int32_t b, int32_t c) {
    Emit(operation, Top(), b, c);
    Push(Kind::Stack, cellsOf(bytes));
    producer = stack.back().maker = int64_t(block.instructions.size()) - 1;
    producedBytes = bytes;
}

int32_t CodePreparer::Top() const {
    return stack.empty() ? code.localBytes : stack.back().position + stack.back().cells * cellSize;
}

void CodePreparer::Push(Kind kind, int cells, int32_t offset, uint64_t value) {
    if (kind == Kind::Pointer && value == 0) kind = Kind::Frame;
    // A value in its own cell needs no code.
    if (kind == Kind::Frame && offset == Top()) kind = Kind::Stack;
    stack.push_back({kind, uint8_t(cells), Top(), offset, value});
    code.workingBytes = std::max(code.workingBytes, Top() - code.localBytes);
}

CodePreparer::Entry CodePreparer::Take() {
    Entry entry = stack.back();
    stack.pop_back();
    if (entry.maker >= 0) block.takers[size_t(entry.maker)] = uint16_t(current);
    return entry;
}

CodePreparer::Entry CodePreparer::Pop(int cells) {
    FindCharacters(Top() - cells * cellSize);
    if (!stack.empty() && stack.back().cells == cells) {
        Entry entry = Take();
        CopyText(entry);
        return entry;
    }
    // Values of other widths are taken as cells.
    SpillAll();
    int32_t position = Top() - cells * cellSize;
    if (position < code.localBytes) throw orxError(Message::BadModuleFormat);
    while (!stack.empty() && stack.back().position >= position) Take();
    while (Top() < position) Push(Kind::Stack, 1);
    if (Top() > position) {
        int32_t start = stack.back().position;
        stack.pop_back();
        for (; start < position; start += cellSize) Push(Kind::Stack, 1);
    }
    return {Kind::Stack, uint8_t(cells), position, 0, 0};
}

CodePreparer::Entry CodePreparer::PopAddress() {
    Entry entry = Pop(1);
    if (entry.kind == Kind::Stack) return {Kind::Pointer, 1, entry.position, entry.position, 0};
    if (entry.kind == Kind::Frame) return {Kind::Pointer, 1, entry.position, entry.offset, 0};
    return entry;
}

int32_t CodePreparer::PlaceOf(Entry& entry) {
    if (entry.kind == Kind::Frame) return entry.offset;
    Spill(entry);
    return entry.position;
}

static Operation loadFrame(int cells) {
    if (cells == 1) return Operation::LOAD_FRAME4;
    return cells == 2 ? Operation::LOAD_FRAME8 : Operation::LOAD_FRAME16;
}

// Delays the copy of a String until it is needed. Strings of the frame are changed by the running procedure
// alone; others are read under their locks.
void CodePreparer::PutOff(Kind kind, int cells, int32_t copy) {
    Entry string = Pop(1);
    bool isInCell = string.kind != Kind::FrameAddress;
    if (isInCell) {
        Spill(string);
        Emit(Operation::LEND_TEXT, string.position);
    }
    Push(kind, cells, isInCell ? string.position : string.offset, uint64_t(operands - code.pcode));
    stack.back().copy = copy;
    stack.back().isInCell = isInCell;
}

void CodePreparer::LeaveText(Entry& entry) {
    entry.kind = entry.isInCell ? Kind::Stack : Kind::FrameAddress;
    entry.isInCell = false;
}

// Finds the characters of the Strings from this place of the stack on. This is done last, as computing an
// argument can change the String of another one.
void CodePreparer::FindCharacters(int32_t firstPosition) {
    if (!hasTexts) return;
    for (Entry& entry : stack) {
        if (!entry.isText || entry.position < firstPosition) continue;
        Spill(entry);
        Emit(Operation::ROUTINE, int32_t(Opcode::DEREF_DESCR), entry.position + cellSize);
        entry.isText = false;
    }
}

void CodePreparer::CopyText(Entry& entry) {
    Kind kind = entry.kind;
    if (kind == Kind::VariantReference) {
        Emit(Operation::ASSIGN_FRAME, entry.reference, entry.offset);
        Emit(Operation::KEEP_VARIANT, entry.reference);
        entry.kind = Kind::FrameAddress;
        entry.offset = entry.reference;
    }
    if (kind != Kind::TextCopy && kind != Kind::TextVariant && kind != Kind::TextReference) return;
    Opcode opcode = kind == Kind::TextCopy ? Opcode::GENREF_DESCR : Opcode::CVT_STR_V;
    if (!entry.isInCell) Emit(Operation::ADDRESS_FRAME, entry.position, entry.offset);
    Emit(Operation::ROUTINE, int32_t(opcode), entry.position + cellSize, int32_t(entry.value));
    if (kind == Kind::TextReference) {
        Emit(Operation::MOVE_FRAME, entry.reference, entry.copy);
        Emit(Operation::KEEP_VARIANT, entry.reference);
    }
    entry.kind = kind == Kind::TextVariant ? Kind::Frame : Kind::FrameAddress;
    entry.offset = kind == Kind::TextReference ? entry.reference : entry.copy;
    entry.value = 0;
    entry.isInCell = false;
    entry.isResult = kind != Kind::TextReference;
}

void CodePreparer::Spill(Entry& entry) {
    CopyText(entry);
    switch (entry.kind) {
        case Kind::Stack: return;
        case Kind::Frame:
            Emit(loadFrame(entry.cells), entry.position, entry.offset);
            if (!code.ownsVariants || entry.cells * cellSize != variantSize) break;
            Emit(Operation::PROTECT, entry.position);
            entry.isProtected = true;
            break;
        case Kind::Constant:
            if (entry.cells == 1) {
                Emit(Operation::SET4, entry.position, int32_t(entry.value));
                break;
            }
            Emit(Operation::SET8, entry.position, int32_t(entry.value), int32_t(entry.value >> 32));
            break;
        case Kind::VariantValue:
            Emit(Operation::SET8, entry.position, entry.offset);
            Emit(Operation::SET8, entry.position + 8, int32_t(entry.value), int32_t(entry.value >> 32));
            break;
        case Kind::FrameAddress: Emit(Operation::ADDRESS_FRAME, entry.position, entry.offset); break;
        case Kind::ModuleAddress: Emit(Operation::ADDRESS_MODULE, entry.position, entry.offset); break;
        case Kind::Pointer:
            Emit(Operation::ADDRESS_POINTER, entry.position, entry.offset, int32_t(entry.value));
            break;
        default: break;
    }
    entry.kind = Kind::Stack;
}

void CodePreparer::SpillAll() {
    for (Entry& entry : stack) Spill(entry);
}

// The number of bytes of the frame from which the value will be read.
int CodePreparer::ReadBytes(const Entry& entry) {
    switch (entry.kind) {
        case Kind::Frame: return entry.cells * cellSize;
        case Kind::Pointer: return cellSize;
        case Kind::TextCopy:
        case Kind::TextVariant:
        case Kind::TextReference: return descriptorSize;
        case Kind::VariantReference: return variantSize;
        default: return 0;
    }
}

void CodePreparer::SpillReads(int32_t offset, int bytes) {
    for (Entry& entry : stack) {
        int width = ReadBytes(entry);
        if (width && entry.offset < offset + bytes && offset < entry.offset + width) Spill(entry);
    }
}

void CodePreparer::SpillReads() {
    for (Entry& entry : stack)
        if (ReadBytes(entry)) Spill(entry);
}
