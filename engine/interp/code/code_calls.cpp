#include <algorithm>
#include <limits>
#include <span>

#include "core/codes/builtins.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "interp/code/code_preparer.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

bool orxCodePreparer::PrepareCall(orxOpcode opcode) {
    using enum orxOpcode;
    switch (opcode) {
        case NOP:
        case PUSH_CON8:
        case UNASSIGNED_325: return true;
        case ENTER: throw orxError(Message::BadModuleFormat);  // it stands only at the start
        case STATEMENT: Emit(orxOperation::STATEMENT, Word()); return true;
        case BREAKPT: Emit(orxOperation::BREAKPOINT, Word()); return true;
        case BREAKPT_B: Emit(orxOperation::BREAKPOINT); return true;
        case CALL: {
            if (Word() >= code.module.procedures.size()) throw orxError(Message::BadModuleFormat);
            int arguments = int(code.module.procedures[Word()].parameterTypes.size());
            SettleAll();
            ProtectVariants(arguments);
            Emit(orxOperation::CALL, Word(), Top());
            EmitData(0);
            if (arguments) Pop(arguments);
            return true;
        }
        case LEAVE:
            Emit(orxOperation::LEAVE, Word());
            depthKnown = false;
            return true;
        case BUILTIN: PrepareBuiltin(Word()); return true;
        case INVOKE:
        case INVOKE_FS: {
            const orxModulePool& items = code.module.sizeVectors;
            if (!items.At(Word(), 3)) throw orxError(Message::BadModuleFormat);
            uint32_t rest = items.Size() - Word();
            PrepareInvoke(orxRead<uint16_t>(items.At(Word(), rest)), items.At(Word(), rest), rest);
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
            SettleAll();
            ProtectVariants(PoppedCells(*orxRoutines::Find(opcode)));
            return false;
        case PUSH_CONTEXT: EmitResult(orxOperation::CONTEXT, orxCellSize); return true;
        default: return PrepareElement(opcode) || PrepareLock(opcode);
    }
}

// Few callers pass variables that have locks, so those of parameters are passed over quickly.
bool orxCodePreparer::PrepareLock(orxOpcode opcode) {
    using enum orxOpcode;
    constexpr auto shared = uint8_t(orxLockSelector::ModuleData);
    switch (opcode) {
        case LOCK_GLOBALVAR:
        case LOCK_MODULEVAR: locksShared = true; break;
        case LOCK_TWO_B: locksShared |= operands[0] >= shared || operands[1] >= shared; break;
        case LOCK_PARAM:
        case UNLOCK: break;
        case MAKE_LOCKLIST: PrepareLockList(); return true;
        default: return false;
    }
    if (!locksShared) Emit(orxOperation::PASS_LOCKS);
    Emit(orxOperation::ROUTINE, int32_t(opcode), Top(), int32_t(operands - code.pcode));
    if (opcode == UNLOCK) locksShared = false;
    return true;
}

// Routines outside BASIC are called with the locks, procedures get a list of them.
void orxCodePreparer::PrepareLockList() {
    using enum orxOpcode;
    std::span<const uint8_t> selectors = orxLockSelectors(operands);
    bool namesShared = std::ranges::any_of(
        selectors, [](uint8_t selector) { return selector >= uint8_t(orxLockSelector::ModuleData); });
    switch (Following()) {
        case BUILTIN:
        case INVOKE:
        case INVOKE_FS: lockList = operands; break;
        case CALL:
        case CALLX:
        case CALLXM:
            if (!namesShared) Emit(orxOperation::PASS_LOCKS);
            Emit(orxOperation::ROUTINE, int32_t(MAKE_LOCKLIST), Top(), int32_t(operands - code.pcode));
            break;
        default: throw orxError(Message::BadModuleFormat);
    }
}

void orxCodePreparer::EmitBuiltin(orxBuiltinId id) {
    bool mayWait = orxBuiltinRow(id).work == orxBuiltinWork::MayWait;
    if (const uint8_t* selectors = TakeLockList())
        Emit(orxOperation::LOCKED_BUILTIN, int32_t(id), Top(), int32_t(selectors - code.pcode));
    else
        Emit(orxOperation::BUILTIN, int32_t(id), Top(), mayWait ? -1 : 0);
}

// The context goes to the routine by another way, so its cell stays as it is.
void orxCodePreparer::PrepareBuiltin(uint16_t id) {
    if (id >= orxBuiltinCount) throw orxError(Message::BadModuleFormat);
    const orxBuiltinEntry& entry = orxBuiltinEntries[id];
    if (producer >= 0 && operations.back() == orxOperation::CONTEXT) TakeBack();
    if (PrepareSearch(orxBuiltinId(id))) return;
    PassTexts(orxBuiltinId(id), entry.argumentBytes);
    SettleAll();
    EmitBuiltin(orxBuiltinId(id));
    Pop(entry.argumentBytes / orxCellSize);
    if (entry.resultType == ORX_DATATYPE_VARIANT) Emit(orxOperation::KEEP_RESULT, Top() - orxCellSize);
    if (entry.resultType == ORX_DATATYPE_STRING && !stack.empty()) stack.back().isResult = true;
}

// Routines that only read their Strings get the variables themselves, not copies.
void orxCodePreparer::PassTexts(orxBuiltinId id, int argumentBytes) {
    using enum orxBuiltinId;
    static constexpr orxBuiltinId readers[] = {Asc, Left, Len, LTrim, Mid, MidToEnd, Right, RTrim, Trim};
    if (std::ranges::find(readers, id) == std::end(readers)) return;
    int32_t arguments = Top() - argumentBytes;
    for (Entry& entry : stack)
        if (entry.kind == Kind::TextCopy && entry.position >= arguments) entry.kind = Kind::FrameAddress;
}

// InStr takes Variants. With two Strings and no wish for a comparison it is the routine that takes Strings.
bool orxCodePreparer::PrepareSearch(orxBuiltinId id) {
    bool hasStart = id == orxBuiltinId::InStrFrom;
    if (!hasStart && id != orxBuiltinId::InStr) return false;
    // The result's address, the comparison, two texts, the start, the context.
    size_t count = hasStart ? 6 : 5;
    if (stack.size() < count) return false;
    Entry* entries = &stack[stack.size() - count];
    bool hasOneCellEach = Top() - entries[0].position == int(count) * orxCellSize;
    if (!hasOneCellEach || entries[0].kind != Kind::FrameAddress || entries[1].kind != Kind::Constant ||
        entries[1].value || entries[2].kind != Kind::TextReference || entries[3].kind != Kind::TextReference)
        return false;
    entries[2].kind = entries[3].kind = Kind::FrameAddress;
    for (size_t i = 2; i < count - 1; i++) Settle(entries[i]);
    EmitBuiltin(hasStart ? orxBuiltinId::InStrTextFrom : orxBuiltinId::InStrText);
    int32_t found = entries[1].position;
    Emit(orxOperation::CVT_I_L, found, found);
    Emit(orxOperation::TAG4, entries[0].offset, ORX_VT_LONG, found);
    stack.resize(stack.size() - count + 1);
    return true;
}

void orxCodePreparer::PrepareInvoke(uint16_t reference, const uint8_t* item, uint32_t itemSize) {
    orxNativeCall* call = &code.nativeCalls.emplace_back(
        orxFindNativeCall(code.instance, code.module, reference, item, itemSize));
    call->lockSelectors = TakeLockList();
    FindCharacters();
    SettleAll();
    ProtectVariants(call->argumentBytes / orxCellSize);
    if (call->resultCell) {  // the result needs aligned room behind the arguments
        constexpr int cells = orxVariantSize / orxCellSize + 1;
        Push(Kind::Stack, cells);
        Pop(cells);
    }
    Emit(orxOperation::INVOKE, Top());
    orxWrite<const orxNativeCall*>(&block.instructions.back().b, call);
    if (call->argumentBytes) Pop(call->argumentBytes / orxCellSize);
}

namespace {

// Reading or writing an element is one operation with finding it, where that comes next.
struct ElementAccess {
    orxOpcode opcode;
    int bytes;
    orxOperation operation;  // for an array in the frame
    bool isStore = false;
};
constexpr ElementAccess addressOnly{orxOpcode::NOP, orxCellSize, orxOperation::FRAME_ELEMENT};
constexpr ElementAccess elementAccesses[] = {
    {orxOpcode::DEREF2, 2, orxOperation::LOAD_FRAME_ELEMENT2},
    {orxOpcode::DEREF4, 4, orxOperation::LOAD_FRAME_ELEMENT4},
    {orxOpcode::DEREF8, 8, orxOperation::LOAD_FRAME_ELEMENT8},
    {orxOpcode::STORE2, 2, orxOperation::STORE_FRAME_ELEMENT2, true},
    {orxOpcode::STORE4, 4, orxOperation::STORE_FRAME_ELEMENT4, true},
    {orxOpcode::STORE8, 8, orxOperation::STORE_FRAME_ELEMENT8, true}};

}  // namespace

// Of an array with one dimension.
bool orxCodePreparer::PrepareElement(orxOpcode opcode) {
    constexpr int ofLong = int(orxOperation::FRAME_ELEMENT_L) - int(orxOperation::FRAME_ELEMENT);
    constexpr int ofConstant =
        int(orxOperation::STORE_FRAME_ELEMENT2_K) - int(orxOperation::STORE_FRAME_ELEMENT2);

    bool isFixed = opcode == orxOpcode::ARRAY_INDEX && !stack.empty() && Dimensions(stack.back()) == 1;
    if (!isFixed && !(opcode == orxOpcode::DYNARRAY_INDEX && Word() == 1)) return false;
    Entry array = Pop(1);
    Entry subscript = Pop(1);
    bool isLong = TakeLongSubscript(subscript);
    auto shift = uint32_t(TakeShift(subscript, isLong));

    const ElementAccess* found = std::ranges::find(elementAccesses, Following(), &ElementAccess::opcode);
    const ElementAccess& access = found == std::end(elementAccesses) ? addressOnly : *found;
    if (&access != &addressOnly) next += 2;

    bool isInFrame = array.kind == Kind::FrameAddress, isInModule = array.kind == Kind::ModuleAddress;
    int32_t arrayPlace = isInFrame || isInModule ? array.offset : PlaceOf(array);
    int operation = int(access.operation) - int(orxOperation::FRAME_ELEMENT) + (isLong ? ofLong : 0) +
                    int(isInFrame    ? orxOperation::FRAME_ELEMENT
                        : isInModule ? orxOperation::MODULE_ELEMENT
                                     : orxOperation::POINTER_ELEMENT);
    if (!access.isStore) {
        EmitResult(orxOperation(operation), access.bytes, arrayPlace, PlaceOf(subscript));
        EmitData(0, shift);
        return true;
    }
    Entry value = Pop(orxCellsOf(access.bytes));
    SettleReads();
    int32_t subscriptPlace = PlaceOf(subscript);
    bool isConstant = value.kind == Kind::Constant;
    Emit(orxOperation(operation + (isConstant ? ofConstant : 0)), arrayPlace,
         isConstant ? int32_t(value.value) : PlaceOf(value), subscriptPlace);
    EmitData(value.value, shift);
    return true;
}

// Drops the conversion of an element's number that was made just before, and takes the Long itself.
bool orxCodePreparer::TakeLongSubscript(Entry& subscript) {
    if (producer + 1 != int64_t(block.instructions.size()) || subscript.kind != Kind::Stack) return false;
    const orxInstruction& conversion = block.instructions.back();
    if (operations.back() != orxOperation::CVT_L_I || conversion.a != subscript.position) return false;
    subscript.kind = Kind::Frame;
    subscript.offset = conversion.b;
    TakeBack();
    return true;
}

// The same with the sum or difference of the number and a constant: gives the constant. What doesn't fit the
// number's type is no element's number either.
int32_t orxCodePreparer::TakeShift(Entry& subscript, bool isLong) {
    using enum orxOperation;
    bool isFromHere = !begun.empty() && begun.back().second < block.instructions.size();
    orxOperation operation = isFromHere ? operations.back() : noOperation;
    bool adds = operation == (isLong ? ADD_L_K : ADD_I_K);
    if (!adds && operation != (isLong ? SUB_L_K : SUB_I_K)) return 0;
    const orxInstruction& sum = block.instructions.back();
    int32_t constant = isLong ? sum.c : int16_t(sum.c);
    bool isOnTop = subscript.kind == Kind::Stack ||
                   (subscript.kind == Kind::Frame && subscript.offset == subscript.position);
    if (!isOnTop || sum.a != subscript.position || constant == std::numeric_limits<int32_t>::min()) return 0;
    subscript.kind = Kind::Frame;
    subscript.offset = sum.b;
    TakeBack();
    return adds ? constant : -constant;
}

// How many dimensions a fixed array has; 0 when only its block can tell.
int orxCodePreparer::Dimensions(const Entry& arrayAddress) const {
    const orxVariableLayout* layout;
    int32_t offset;
    if (arrayAddress.kind == Kind::FrameAddress) {
        layout = &code.module.procedures[code.procedure].locals;
        offset = arrayAddress.offset - code.descriptorsStart;
    } else if (arrayAddress.kind == Kind::ModuleAddress) {
        layout = &code.module.variables;
        offset = arrayAddress.offset - code.module.DescriptorsStart();
    } else {
        return 0;
    }
    for (const orxModuleVariable& variable : layout->variables) {
        if (variable.offset != offset || !(variable.type & ORX_DATATYPE_ARRAY)) continue;
        uint16_t type = uint16_t(variable.type >> 16);
        if (type >= code.module.userTypes.size()) return 0;
        const auto* shape = std::get_if<orxModuleArray>(&code.module.userTypes[type]);
        return shape ? int(shape->bounds.size()) : 0;
    }
    return 0;
}

// Whoever runs meanwhile can change the variables that Variants on the stack were read from.
void orxCodePreparer::ProtectVariants(int cellsAbove) {
    for (Entry& entry : stack) {
        bool isBelow = entry.position + orxVariantSize <= Top() - cellsAbove * orxCellSize;
        if (entry.kind != Kind::Stack || entry.cells != 4 || !isBelow || entry.isProtected) continue;
        Emit(orxOperation::PROTECT, entry.position);
        entry.isProtected = true;
    }
}

int orxCodePreparer::PoppedCells(const orxRoutine& routine) const {
    constexpr int bounds = 2, variant = orxVariantSize / orxCellSize;
    using enum orxOpcode;
    switch (routine.opcode) {
        case REDIM:
        case REDIM_PRESERVE: return routine.pops + Word() * bounds;
        case DYNARRAY_INDEX:
        case DYNARRAY_INDEX_SAVE: return routine.pops + Word();
        case DYNBIND_GET:
        case DYNBIND_LET:
        case DYNBIND_GETREF:
        case DYNBIND_SET:
        case DYNBIND_CALL: return routine.pops + Word(2) * variant;
        case DYNBIND_GETNODEFMEM: return routine.pops + Word(4) * variant;
        case COPYBK: {
            constexpr int valueCells[] = {variant, 1, 1, 1, 1, 2, 0};
            if (operands[1] >= std::size(valueCells)) throw orxError(Message::BadModuleFormat);
            return routine.pops + operands[0] * 2 + valueCells[operands[1]];
        }
        default: return routine.pops;
    }
}

// Routines trust the places in the frame that their operands name.
void orxCodePreparer::CheckPlaces(orxOpcode opcode) const {
    int operand = 0;
    for (orxOperandKind kind : orxOpcodeOperands(opcode)) {
        if (kind == orxOperandKind::Frame) FrameOffset(SignedWord(operand), 1);
        if (kind == orxOperandKind::Descriptor)
            FrameOffset(code.descriptorsStart + Word(operand), orxDescriptorSize);
        operand += orxOperandWidth(kind);
    }
}

void orxCodePreparer::PrepareRoutine(const orxRoutine& routine) {
    CheckPlaces(routine.opcode);
    bool endsHere = routine.result == orxResultPlace::Unknown;
    FindCharacters(endsHere ? 0 : Top() - PoppedCells(routine) * orxCellSize);
    SettleAll();
    int32_t operandsOffset = int32_t(operands - code.pcode);
    Emit(routine.control ? orxOperation::CONTROL : orxOperation::ROUTINE, int32_t(routine.opcode), Top(),
         operandsOffset);
    if (int cells = PoppedCells(routine)) Pop(cells);
    switch (routine.result) {
        case orxResultPlace::Stack:
            if (routine.pushes) Push(Kind::Stack, routine.pushes);
            break;
        case orxResultPlace::Descriptor:
            Push(Kind::FrameAddress, 1,
                 FrameOffset(code.descriptorsStart + Word(routine.resultOperand), orxDescriptorSize));
            break;
        case orxResultPlace::Variable:
            Push(Kind::FrameAddress, 1, FrameOffset(SignedWord(routine.resultOperand), orxVariantSize));
            break;
        case orxResultPlace::VariantValue:
            Push(Kind::Frame, 4, FrameOffset(SignedWord(routine.resultOperand), orxVariantSize));
            break;
        case orxResultPlace::Unknown: depthKnown = false; break;
    }
    if (routine.result == orxResultPlace::Descriptor || routine.result == orxResultPlace::VariantValue)
        stack.back().isResult = true;
    // Routines that decide about a jump go on with it or pass over it.
    if (!routine.jumps) return;
    if (routine.opcode == orxOpcode::ON_GOTO) {
        for (const uint8_t* word = operands + 2; word < code.pcode + next; word += 2) {
            Emit(orxOperation::JUMP);
            JumpTo(JumpTarget(word));
        }
    } else {
        Emit(orxOperation::JUMP);
        JumpTo(JumpTarget(code.pcode + next - 2));
    }
}
