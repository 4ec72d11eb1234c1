/*
 * Turns p-code for calls, locks, array elements and routines into the operations of a block, while
 * `stack` models what the operand stack will hold when they run. PrepareCall deals with its own
 * opcodes and hands the rest to PrepareElement and PrepareLock; false leaves the instruction to
 * the caller. Calls of procedures and native functions spill pending entries into their cells and
 * protect the Variants beneath the arguments before popping these. State passes between
 * instructions in lockList, which the next call takes, and in locksShared, which holds until
 * UNLOCK.
 */
#include <algorithm>
#include <limits>
#include <span>

#include "core/codes/builtins.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "interp/code/code_preparer.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// False doesn't mean that nothing was done: for CALLX, the dynamic bindings and their like, the
// stack is already spilled and protected, but the call itself is not emitted yet.
bool CodePreparer::PrepareCall(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case NOP:
        case PUSH_CON8:
        case UNASSIGNED_325: return true;
        case ENTER: throw orxError(Message::BadModuleFormat);  // it stands only at the start
        case STATEMENT:
        case BREAKPT:
            Emit(opcode == STATEMENT ? Operation::STATEMENT : Operation::BREAKPOINT, Word());
            statement = next;
            appends = false;
            return true;
        case BREAKPT_B: Emit(Operation::BREAKPOINT); return true;
        case CALL: {
            if (Word() >= code.module.procedures.size()) throw orxError(Message::BadModuleFormat);
            int arguments = int(code.module.procedures[Word()].parameterTypes.size());
            SpillAll();
            // This has to follow SpillAll. ProtectVariants looks at entries of Kind::Stack, so a
            // Variant still pending in the frame would be passed over.
            ProtectVariants(arguments);
            Emit(Operation::CALL, Word(), Top());
            EmitData(0);
            if (arguments) Pop(arguments);
            return true;
        }
        case LEAVE:
            Emit(Operation::LEAVE, Word());
            depthKnown = false;
            return true;
        case BUILTIN: PrepareBuiltin(Word()); return true;
        case INVOKE:
        case INVOKE_FS: {
            const ModulePool& items = code.module.sizeVectors;
            // The reference is read from the item's first bytes, so these must lie in the pool.
            // The item's own length isn't known here, and everything up to the pool's end is
            // passed as its limit: an item at 20 in a pool of 100 bytes gets 80.
            if (!items.At(Word(), 3)) throw orxError(Message::BadModuleFormat);
            uint32_t rest = items.Size() - Word();
            PrepareInvoke(readAt<uint16_t>(items.At(Word(), rest)), items.At(Word(), rest), rest);
            return true;
        }
        case INVOKE_NOARGS:
        case INVOKE_NOARGS_FS: PrepareInvoke(Word(), nullptr, 0); return true;
        case CALLX:
        case CALLXM:
        case RUN_IMPLICIT:
        case DYNBIND_GET:
        case DYNBIND_GETREF:
        case DYNBIND_GETNODEFMEM:
            SpillAll();
            ProtectVariants(PoppedCells(*Routines::Find(opcode)));
            return false;
        case PUSH_CONTEXT: EmitResult(Operation::CONTEXT, cellSize); return true;
        default: return PrepareElement(opcode) || PrepareLock(opcode);
    }
}

// Most callers pass variables without locks, for which the code for parameters' locks is skipped.
bool CodePreparer::PrepareLock(Opcode opcode) {
    using enum Opcode;
    constexpr auto shared = uint8_t(LockSelector::ModuleData);
    // locksShared is set before the lock is emitted and cleared after UNLOCK is, so both see the
    // state of their group. LOCK_PARAM and UNLOCK alone each get PASS_LOCKS in front; after a
    // LOCK_MODULEVAR neither does.
    switch (opcode) {
        case LOCK_GLOBALVAR:
        case LOCK_MODULEVAR: locksShared = true; break;
        // One selector in the shared range is enough, and `|=` keeps what an earlier lock of the
        // group has set.
        case LOCK_TWO_B: locksShared |= operands[0] >= shared || operands[1] >= shared; break;
        case LOCK_PARAM:
        case UNLOCK: break;
        case MAKE_LOCKLIST: PrepareLockList(); return true;
        default: return false;
    }
    if (!locksShared) Emit(Operation::PASS_LOCKS);
    Emit(Operation::ROUTINE, int32_t(opcode), Top(), int32_t(operands - code.pcode));
    if (opcode == UNLOCK) locksShared = false;
    return true;
}

// Routines outside of BASIC are called with the locks held. Procedures get a list of them.
void CodePreparer::PrepareLockList() {
    using enum Opcode;
    std::span<const uint8_t> selectors = lockSelectors(operands);
    bool namesShared = std::ranges::any_of(
        selectors, [](uint8_t selector) { return selector >= uint8_t(LockSelector::ModuleData); });
    // A list belongs to the call right behind it, so any other opcode is refused. For BUILTIN and
    // INVOKE nothing is emitted, and the selectors wait for TakeLockList; for the other calls a
    // routine builds the list at run time.
    switch (Following()) {
        case BUILTIN:
        case INVOKE:
        case INVOKE_FS: lockList = operands; break;
        case CALL:
        case CALLX:
        case CALLXM:
            if (!namesShared) Emit(Operation::PASS_LOCKS);
            Emit(Operation::ROUTINE, int32_t(MAKE_LOCKLIST), Top(), int32_t(operands - code.pcode));
            break;
        default: throw orxError(Message::BadModuleFormat);
    }
}

// PrepareBuiltin and PrepareSearch both emit through here, so a waiting lock list is used
// whichever routine is chosen. The locked form carries the selectors' offset in the p-code. The
// plain form has -1 in that field for routines that may wait, and 0 for the others.
void CodePreparer::EmitBuiltin(BuiltinId id) {
    bool mayWait = builtinRow(id).work == BuiltinWork::MayWait;
    if (const uint8_t* selectors = TakeLockList())
        Emit(Operation::LOCKED_BUILTIN, int32_t(id), Top(), int32_t(selectors - code.pcode));
    else
        Emit(Operation::BUILTIN, int32_t(id), Top(), mayWait ? -1 : 0);
}

// The cell for the context is left as it is, as the call adds the context.
void CodePreparer::PrepareBuiltin(uint16_t id) {
    if (id >= builtinCount) throw orxError(Message::BadModuleFormat);
    const BuiltinEntry& entry = builtinEntries[id];
    // The operation is withdrawn but its entry stays on the stack, so the count of argument bytes
    // still fits.
    if (producer >= 0 && block.operations.back() == Operation::CONTEXT) TakeBack();
    // The search has to be tried before SpillAll, as it decides by kinds of entries that a spill
    // would replace.
    if (PrepareSearch(BuiltinId(id))) return;
    PassTexts(BuiltinId(id), entry.argumentBytes);
    Entry result{};  // a Variant's place
    // The address for a Variant result lies in the cell beneath the arguments. With Top() at 40
    // and 8 argument bytes, the arguments start at 32 and the address is at 28. It is noted before
    // SpillAll, after which the entry would no longer tell the frame offset.
    for (const Entry& each : stack)
        if (each.position == Top() - entry.argumentBytes - cellSize) result = each;
    SpillAll();
    EmitBuiltin(BuiltinId(id));
    Pop(entry.argumentBytes / cellSize);
    if (entry.resultType == ORX_DATATYPE_VARIANT) {
        if (stack.empty()) throw orxError(Message::BadModuleFormat);
        Emit(Operation::KEEP_RESULT, Top() - cellSize);
        // With its frame offset restored, the Variant can be read in place by a later load, and
        // isResult lets StoreVariant move it instead of copying.
        if (result.kind == Kind::FrameAddress) stack.back() = result;
        stack.back().isResult = result.kind == Kind::FrameAddress;
    }
    if (entry.resultType == ORX_DATATYPE_STRING && !stack.empty()) stack.back().isResult = true;
}

// Routines that only read get variables in place of copies.
void CodePreparer::PassTexts(BuiltinId id, int argumentBytes) {
    if (builtinRow(id).work != BuiltinWork::Reads) return;
    int32_t arguments = Top() - argumentBytes;
    for (Entry& entry : stack) {
        // Entries beneath the arguments belong to other expressions and keep their copies.
        if (entry.position < arguments) continue;
        if (entry.kind == Kind::TextCopy) LeaveText(entry);
        // `offset` is the variable and `reference` the place meant for its copy, so changing the
        // kind is enough to pass the variable and drop the copy.
        if (entry.kind == Kind::VariantReference) entry.kind = Kind::FrameAddress;
    }
}

// Replaces InStr for Variants by that for Strings, if there are two Strings and no comparison mode.
bool CodePreparer::PrepareSearch(BuiltinId id) {
    // All tests come before the first change, so after false the general path finds the stack as
    // it was.
    bool hasStart = id == BuiltinId::InStrFrom;
    if (!hasStart && id != BuiltinId::InStr) return false;
    // The result's address, the comparison, two texts, the start, the context.
    size_t count = hasStart ? 6 : 5;
    if (stack.size() < count) return false;
    Entry* entries = &stack[stack.size() - count];
    // Six entries must span 24 bytes, say from 16 to a Top() of 40. A wider entry among them would
    // shift the cells that the text routine reads.
    bool hasOneCellEach = Top() - entries[0].position == int(count) * cellSize;
    if (!hasOneCellEach || entries[0].kind != Kind::FrameAddress || entries[1].kind != Kind::Constant ||
        entries[1].value || entries[2].kind != Kind::TextReference || entries[3].kind != Kind::TextReference)
        return false;
    LeaveText(entries[2]);
    LeaveText(entries[3]);
    // The last entry, the context, is left out. With a start, entries 2 to 4 are spilled.
    for (size_t i = 2; i < count - 1; i++) Spill(entries[i]);
    EmitBuiltin(hasStart ? BuiltinId::InStrTextFrom : BuiltinId::InStrText);
    // The result is taken from the comparison's cell, right beneath the arguments. It is widened
    // there and then stored as a Long Variant at the result's address.
    int32_t found = entries[1].position;
    Emit(Operation::CVT_I_L, found, found);
    Emit(Operation::TAG4, entries[0].offset, ORX_VT_LONG, found);
    // Just the result's address remains: of six entries, five go.
    stack.resize(stack.size() - count + 1);
    return true;
}

void CodePreparer::PrepareInvoke(uint16_t reference, const uint8_t* item, uint32_t itemSize) {
    // The instruction keeps a pointer to this element, so nativeCalls must not move its elements
    // when more are added.
    NativeCall* call =
        &code.nativeCalls.emplace_back(findNativeCall(code.instance, code.module, reference, item, itemSize));
    call->lockSelectors = TakeLockList();
    FindCharacters();
    SpillAll();
    ProtectVariants(call->argumentBytes / cellSize);
    if (call->resultCell) {  // the result needs aligned room behind the arguments
        // That is 16 / 4 + 1 = 5 cells, the extra one giving room to shift the start by a cell.
        // Popping them at once leaves Top() as it was for the call.
        constexpr int cells = variantSize / cellSize + 1;
        Push(Kind::Stack, cells);
        Pop(cells);
    }
    Emit(Operation::INVOKE, Top());
    writeAt<const NativeCall*>(&block.instructions.back().b, call);
    if (call->argumentBytes) Pop(call->argumentBytes / cellSize);
}

namespace {

// Joins the computation of an element's address and the following load or store to one operation.
struct ElementAccess {
    Opcode opcode;
    int bytes;
    Operation operation;  // for an array in the frame
    bool isStore = false;
};
// Used if no joinable load or store follows. It stands outside the table, so that a following NOP
// isn't taken in as an access.
constexpr ElementAccess addressOnly{Opcode::NOP, cellSize, Operation::FRAME_ELEMENT};
constexpr ElementAccess elementAccesses[] = {{Opcode::DEREF2, 2, Operation::LOAD_FRAME_ELEMENT2},
                                             {Opcode::DEREF4, 4, Operation::LOAD_FRAME_ELEMENT4},
                                             {Opcode::DEREF8, 8, Operation::LOAD_FRAME_ELEMENT8},
                                             {Opcode::STORE2, 2, Operation::STORE_FRAME_ELEMENT2, true},
                                             {Opcode::STORE4, 4, Operation::STORE_FRAME_ELEMENT4, true},
                                             {Opcode::STORE8, 8, Operation::STORE_FRAME_ELEMENT8, true}};

}  // namespace

bool CodePreparer::PrepareElement(Opcode opcode) {
    // These distances hold only while Operation lists the frame, module and pointer forms in the
    // same order, each with its Long and constant variants equally far away.
    constexpr int ofLong = int(Operation::FRAME_ELEMENT_L) - int(Operation::FRAME_ELEMENT);
    constexpr int ofConstant = int(Operation::STORE_FRAME_ELEMENT2_K) - int(Operation::STORE_FRAME_ELEMENT2);

    if (opcode != Opcode::ARRAY_INDEX && opcode != Opcode::DYNARRAY_INDEX) return false;
    int subscripts = Subscripts(opcode);
    if (subscripts == 2) PrepareTableElement();
    // One and two subscripts have their own operations. For other counts the stack is still
    // untouched here, and the instruction is left to its routine.
    if (subscripts != 1) return subscripts == 2;
    // The array is on top, the subscript beneath it, and for a store the value beneath both.
    Entry array = Pop(1);
    Entry subscript = Pop(1);
    // The conversion was emitted after the sum, so it must be taken back first; the sum is then
    // the last instruction, where TakeShift looks for it.
    bool isLong = TakeLongSubscript(subscript);
    auto shift = uint32_t(TakeShift(subscript, isLong));

    const ElementAccess* found = std::ranges::find(elementAccesses, Following(), &ElementAccess::opcode);
    const ElementAccess& access = found == std::end(elementAccesses) ? addressOnly : *found;
    if (&access != &addressOnly) next += 2;

    bool isInFrame = array.kind == Kind::FrameAddress, isInModule = array.kind == Kind::ModuleAddress;
    int32_t arrayPlace = isInFrame || isInModule ? array.offset : PlaceOf(array);
    Operation find = Operation::POINTER_ELEMENT;
    if (isInFrame) find = Operation::FRAME_ELEMENT;
    if (isInModule) find = Operation::MODULE_ELEMENT;
    // For STORE4 into a module's array with a Long subscript, this is the step from FRAME_ELEMENT
    // to STORE_FRAME_ELEMENT4, plus ofLong, counted from MODULE_ELEMENT.
    int operation = int(access.operation) - int(Operation::FRAME_ELEMENT) + (isLong ? ofLong : 0) + int(find);
    if (!access.isStore) {
        EmitResult(Operation(operation), access.bytes, arrayPlace, PlaceOf(subscript));
        EmitData(0, shift);
        BeginAppending();
        return true;
    }
    Entry value = Pop(cellsOf(access.bytes));
    if (value.maker >= 0) block.takers[size_t(value.maker)] = uint16_t(next - 2);  // the store, not the index
    // Which element is written is known only at run time, so any pending read of the frame is
    // carried out first.
    SpillReads();
    int32_t subscriptPlace = PlaceOf(subscript);
    bool isConstant = value.kind == Kind::Constant;
    Emit(Operation(operation + (isConstant ? ofConstant : 0)), arrayPlace,
         isConstant ? int32_t(value.value) : PlaceOf(value), subscriptPlace);
    // The instruction has just the low 32 bits of a constant; the whole value for STORE8 is here.
    EmitData(value.value, shift);
    return true;
}

// For an array with two dimensions.
void CodePreparer::PrepareTableElement() {
    Entry array = Pop(1);
    Entry second = Pop(1);
    Entry first = Pop(1);
    bool isInFrame = array.kind == Kind::FrameAddress, isInModule = array.kind == Kind::ModuleAddress;
    Operation operation = Operation::POINTER_TABLE_ELEMENT;
    if (isInFrame) operation = Operation::FRAME_TABLE_ELEMENT;
    if (isInModule) operation = Operation::MODULE_TABLE_ELEMENT;
    int bytes = cellSize;
    Opcode access = Following();
    if (access == Opcode::DEREF2 || access == Opcode::DEREF4 || access == Opcode::DEREF8) {
        // The load forms must follow the address form in the order 2, 4, 8. DEREF4 gives width 2,
        // so the operation moves on by 2 and the result has 1 << 2 = 4 bytes. A store isn't joined
        // and uses the address.
        int width = 3;  // as a power of two
        if (access == Opcode::DEREF2) width = 1;
        if (access == Opcode::DEREF4) width = 2;
        operation = Operation(int(operation) + width);
        bytes = 1 << width;
        next += 2;
    }
    int32_t arrayPlace = isInFrame || isInModule ? array.offset : PlaceOf(array);
    int32_t secondPlace = PlaceOf(second);
    EmitResult(operation, bytes, arrayPlace, PlaceOf(first));
    EmitData(0, uint32_t(secondPlace));
}

// Removes the conversion of a Long subscript to Integer, and uses the Long.
bool CodePreparer::TakeLongSubscript(Entry& subscript) {
    // Only the last instruction can be taken back, and it must have written this subscript's cell.
    // The subscript then reads the Long from where the conversion would have read it.
    bool isFresh = producer >= 0 && producer + 1 == int64_t(block.instructions.size());
    if (!isFresh || subscript.kind != Kind::Stack) return false;
    const Instruction& conversion = block.instructions.back();
    if (block.operations.back() != Operation::CVT_L_I || conversion.a != subscript.position) return false;
    subscript.kind = Kind::Frame;
    subscript.offset = conversion.b;
    TakeBack();
    return true;
}

// The same for a subscript plus or minus a constant, which is returned. An overflow is out of the array's
// range, too.
int32_t CodePreparer::TakeShift(Entry& subscript, bool isLong) {
    using enum Operation;
    bool isFromHere = !begun.empty() && begun.back().second < block.instructions.size();
    Operation operation = isFromHere ? block.operations.back() : noOperation;
    bool adds = operation == (isLong ? ADD_L_K : ADD_I_K);
    if (!adds && operation != (isLong ? SUB_L_K : SUB_I_K)) return 0;
    const Instruction& sum = block.instructions.back();
    // An Integer constant sits in the low 16 bits, so 0xFFFF counts as -1.
    int32_t constant = isLong ? sum.c : int16_t(sum.c);
    bool isOnTop = subscript.kind == Kind::Stack ||
                   (subscript.kind == Kind::Frame && subscript.offset == subscript.position);
    // The smallest Long is refused because its negation doesn't fit. For i - 3, the subscript
    // becomes the place of i, and -3 is returned.
    if (!isOnTop || sum.a != subscript.position || constant == std::numeric_limits<int32_t>::min()) return 0;
    subscript.kind = Kind::Frame;
    subscript.offset = sum.b;
    TakeBack();
    return adds ? constant : -constant;
}

// The number of subscripts of an element's instruction. 0: it is never reached.
int CodePreparer::Subscripts(Opcode opcode) const {
    // ARRAY_INDEX has no count in its operands, so it is looked up by the instruction's offset.
    if (opcode != Opcode::ARRAY_INDEX && opcode != Opcode::ARRAY_INDEX_SAVE) return Word();
    auto found = code.subscripts.find(current);
    return found == code.subscripts.end() ? 0 : found->second;
}

// Copies Variants on the stack before a call, which can change their variables.
void CodePreparer::ProtectVariants(int cellsAbove) {
    for (Entry& entry : stack) {
        // The arguments themselves are exempt. With Top() at 48 and two argument cells the limit
        // is 40: a Variant at 24 ends there and is protected, one at 28 is not.
        bool isBelow = entry.position + variantSize <= Top() - cellsAbove * cellSize;
        if (entry.kind != Kind::Stack || entry.cells != 4 || !isBelow || entry.isProtected) continue;
        Emit(Operation::PROTECT, entry.position);
        entry.isProtected = true;
    }
}

// Adds the cells that depend on the operands to the fixed ones: three arguments of DYNBIND_CALL
// add 12. The sum must match what the routine pops at run time, or all later positions are wrong.
// The argument of Word counts bytes.
int CodePreparer::PoppedCells(const Routine& routine) const {
    constexpr int bounds = 2, variant = variantSize / cellSize;
    using enum Opcode;
    switch (routine.opcode) {
        case REDIM:
        case REDIM_PRESERVE: return routine.pops + Word() * bounds;
        case ARRAY_INDEX:
        case ARRAY_INDEX_SAVE:
        case DYNARRAY_INDEX:
        case DYNARRAY_INDEX_SAVE: return routine.pops + Subscripts(routine.opcode);
        case DYNBIND_GET:
        case DYNBIND_LET:
        case DYNBIND_GETREF:
        case DYNBIND_SET:
        case DYNBIND_CALL: return routine.pops + Word(2) * variant;
        case DYNBIND_GETNODEFMEM: return routine.pops + Word(4) * variant;
        case COPYBK: {
            // Indexed by the second operand byte: 0 stands for four cells, 5 for two and 6 for
            // none.
            constexpr int valueCells[] = {variant, 1, 1, 1, 1, 2, 0};
            if (operands[1] >= std::size(valueCells)) throw orxError(Message::BadModuleFormat);
            return routine.pops + operands[0] * 2 + valueCells[operands[1]];
        }
        default: return routine.pops;
    }
}

// Checks the frame offsets in the operands, on which the routines rely.
void CodePreparer::CheckPlaces(Opcode opcode) const {
    int operand = 0;
    for (OperandKind kind : opcodeOperands(opcode)) {
        if (kind == OperandKind::Frame) FrameOffset(SignedWord(operand), 1);
        if (kind == OperandKind::Descriptor)
            FrameOffset(code.descriptorsStart + Word(operand), descriptorSize);
        // Operands that aren't checked advance the offset too, or the next one would be read from
        // the wrong place.
        operand += operandWidth(kind);
    }
}

void CodePreparer::PrepareRoutine(const Routine& routine) {
    CheckPlaces(routine.opcode);
    FindCharacters(Top() - PoppedCells(routine) * cellSize);
    SpillAll();
    int32_t operandsOffset = int32_t(operands - code.pcode);
    // Top() is passed with the arguments still counted, so the Pop has to come later.
    Emit(routine.control ? Operation::CONTROL : Operation::ROUTINE, int32_t(routine.opcode), Top(),
         operandsOffset);
    if (int cells = PoppedCells(routine)) Pop(cells);
    switch (routine.result) {
        case ResultPlace::Stack:
            if (!routine.pushes) break;
            Push(Kind::Stack, routine.pushes);
            // The index of the routine's instruction. PrepareElement uses it to note in
            // block.takers which store takes the value.
            stack.back().maker = int64_t(block.instructions.size()) - 1;
            break;
        case ResultPlace::Descriptor:
            Push(Kind::FrameAddress, 1,
                 FrameOffset(code.descriptorsStart + Word(routine.resultOperand), descriptorSize));
            break;
        case ResultPlace::Variable:
            Push(Kind::FrameAddress, 1, FrameOffset(SignedWord(routine.resultOperand), variantSize));
            break;
        case ResultPlace::VariantValue:
            Push(Kind::Frame, 4, FrameOffset(SignedWord(routine.resultOperand), variantSize));
            break;
        case ResultPlace::Unknown:
            if (hasTexts) code.texts[next] = Texts();
            depthKnown = false;
            break;
    }
    // These two are results that a later store may take over by moving. For ResultPlace::Variable
    // the mark stays off.
    if (routine.result == ResultPlace::Descriptor || routine.result == ResultPlace::VariantValue)
        stack.back().isResult = true;
    // Routines with a condition execute or skip the jump that follows.
    if (!routine.jumps) return;
    if (routine.opcode == Opcode::ON_GOTO) {
        // The first operand word is no target. Each later word gets a jump of its own, so 8
        // operand bytes give three.
        for (const uint8_t* word = operands + 2; word < code.pcode + next; word += 2) {
            Emit(Operation::JUMP);
            JumpTo(JumpTarget(word));
        }
    } else {
        Emit(Operation::JUMP);
        JumpTo(JumpTarget(code.pcode + next - 2));
    }
}
