/*
 * Checks instructions one by one against a model of the stack and the frame. VerifyOwn picks a
 * rule by opcode; the rule pops the cells that the instruction takes, tests the places they point
 * to with the Use functions, and pushes cells that describe what is left behind. Operands are read
 * as words, and the order of the pops is the order of the real stack from the top down. Loops are
 * only looked up here: the start and the end of a loop meet through the counter slot and the type
 * of their entry.
 */
#include <algorithm>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "interp/code/prepared_code.h"
#include "interp/verifier/code_verifier.h"

// Rules for instructions that the letters of effects can't describe.

void CodeVerifier::VerifyOwn(Opcode opcode) {
    using enum Opcode;
    const ModulePool& items = code.module.sizeVectors;
    switch (opcode) {
        case STATEMENT:
        case BREAKPT:
        case BREAKPT_B: return;
        case LEAVE:
            // An operand of 0 passes in every procedure; another value needs one whose result is a
            // Variant.
            return Require(Word() == 0 || typeCodeOf(Procedure().resultType) == TypeCode::Variant,
                           "ends a procedure that gives no Variant");
        case BUILTIN: return VerifyBuiltin(Word());
        case CALL: return VerifyCall(Word());
        case CALLX:
        case CALLXM:
            // Nothing is popped here. The state before the call is stored under this instruction,
            // and the path ends, so the code behind it doesn't count as reached from here.
            externalCalls[current].before = state;
            isReached = false;
            return;
        case DECME:
            Require(behindCall == current, "takes an object that no call gave");
            // Top only looks, so the object stays on the stack. The type number moves to the upper
            // half, as ClassOf takes a whole datatype.
            return UseObjectVariable(Top(), data.ClassOf(ORX_DATATYPE(types[0]) << 16), Access::Read);
        case INVOKE:
        case INVOKE_FS:
            // Asking for three bytes first covers the two that are read as a number next. The last
            // argument is what remains of the pool from this position, the limit for the
            // description.
            Require(items.At(Word(), 3), "finds no description of its arguments");
            return VerifyNativeCall(readAt<uint16_t>(items.At(Word(), 2)), items.At(Word(), 3),
                                    items.Size() - Word());
        case INVOKE_NOARGS:
        case INVOKE_NOARGS_FS: return VerifyNativeCall(Word(), nullptr, 0);
        case DYNBIND_COPYBACK:
            PopVariant();
            return Require(state.KeptAt(place.offset).kind == Cell::MemberBinding, "finds no member");
        case DYNBIND_GET:
        case DYNBIND_GETREF:
        case DYNBIND_GETNODEFMEM:
        case DYNBIND_LET:
        case DYNBIND_SET:
        case DYNBIND_CALL: return VerifyLateAccess(opcode);
        case CVT_BYREF_V: return VerifyReference(ORX_VARTYPE(Word()));
        case ARRAY_INDEX:
        case ARRAY_INDEX_SAVE:
        case DYNARRAY_INDEX:
        case DYNARRAY_INDEX_SAVE: return VerifyElement(opcode);
        case REDIM:
        case REDIM_PRESERVE:
            // The array's address lies on top of two cells for each dimension: with an operand of
            // 3, six more cells go.
            UseArray(Pop());
            Require(Word() <= UINT8_MAX, "has too many dimensions");
            return PopCells(2 * Word());
        case COPYBK: return VerifyCopyBack();
        case COPY_REC:
            // The target lies above the source, and both must hold the same number of bytes.
            UseBytes(Pop(), code.module.RecordOffset(Word()), Access::Write);
            return UseBytes(Pop(), code.module.RecordOffset(Word()), Access::Read);
        case CHK_OBJ_BYREF: {  // behind it stands a variable
            Cell variable = Pop();
            UseObjectVariable(variable, code.module.ClassHandle(types[0]), Access::Read);
            // The same address goes back without the by-value flag, because UseObjectVariable
            // refuses to write to a place that has it.
            variable.type &= ~ORX_DATATYPE_BYVAL;
            return Push(variable);
        }
        case PUT_BYTES:
        case GET_BYTES: {
            Cell size = Pop();
            // The range can be checked only if the size is known now, so a computed size is
            // refused.
            Require(size.kind == Cell::Constant, "doesn't know its size");
            // The direction is that of the memory: GET_BYTES fills it, PUT_BYTES reads it.
            UseBytes(Pop(), uint32_t(size.offset), opcode == GET_BYTES ? Access::Write : Access::Read);
            return PopCells(1);
        }
        default:
            // The distance from the first opcode is the loop type, so these opcodes must keep
            // consecutive numbers in the order of loopBytes.
            if (opcode >= FOR_ENTER_I && opcode <= FOR_ENTER_V)
                return VerifyLoopStart(uint16_t(opcode) - int(FOR_ENTER_I));
            if (opcode >= FOR_NEXT_I && opcode <= FOR_NEXT_V)
                return VerifyLoopEnd(uint16_t(opcode) - int(FOR_NEXT_I));
            Refuse("can't stand here");
    }
}

// ---- Arrays and records

void CodeVerifier::VerifyElement(Opcode opcode) {
    using enum Opcode;
    bool isDynamic = opcode == DYNARRAY_INDEX || opcode == DYNARRAY_INDEX_SAVE;
    // The address is on top and the subscripts lie below it, one cell each: an element of an array
    // with two dimensions takes three cells and leaves one.
    Cell address = Pop();
    UseArray(address);
    Cell array = data.Resolve(address);
    int dimensions = isDynamic ? Word() : array.dimensions;
    Require(dimensions > 0, "doesn't know the number of subscripts");
    // This form has no count in its operand, so the one found for the array is recorded under the
    // instruction.
    if (!isDynamic) code.subscripts[current] = uint8_t(dimensions);
    PopCells(dimensions);
    if (opcode == ARRAY_INDEX_SAVE || opcode == DYNARRAY_INDEX_SAVE) UseBytes(place, 2, Access::Write);
    Push(data.Element(array.type));
}

// The path to the value consists of subscripts and members.
void CodeVerifier::VerifyCopyBack() {
    // The order gives the numbers in operands[1], from 0 for Variant to 6 for TextOfVariant.
    enum Kind { Variant, FixedText, String, Word2, Cell4, Cells8, TextOfVariant };
    Cell target = Pop();
    target.offset += member;
    // Each level takes two cells: a subscript, whose value doesn't matter here, and a member,
    // which must be constant because the next type depends on it. Two levels take four cells.
    for (int level = operands[0]; level > 0; level--) {
        Pop();
        Cell behind = Pop();
        Require(behind.kind == Cell::Constant, "doesn't know the member");
        UseArray(target);
        target = data.Element(data.Member(data.Resolve(target)).type);
        // The offset is replaced, not added to, as it counts from the start of the new element.
        target.offset = code.module.RecordOffset(uint16_t(behind.offset));
    }
    switch (operands[1]) {
        // The value is popped first, so that it no longer counts as a Variant on the stack when
        // ChangeVariant looks for those read from the target.
        case Variant: PopVariant(); return ChangeVariant(target);
        case FixedText: UseBytes(target, Word(4), Access::Write); return UseString(Pop(), Access::Read);
        case String: UseString(target, Access::Write); return UseString(Pop(), Access::Read);
        case Word2: UseBytes(target, 2, Access::Write); return PopCells(1);
        case Cell4: UseBytes(target, 4, Access::Write); return PopCells(1);
        case Cells8: UseBytes(target, 8, Access::Write); return PopCells(2);
        case TextOfVariant: return UseString(target, Access::Write);
        default: Refuse("writes back what nobody knows");
    }
}

// The address must allow writing in the width of the type, such as 8 bytes for ORX_VT_DATE. A
// reference then takes its place on the stack, which PopVariant accepts only where its caller
// allows references.
void CodeVerifier::VerifyReference(ORX_VARTYPE type) {
    Cell variable = Pop();
    switch (type) {
        case ORX_VT_STRING: UseString(variable, Access::Write); break;
        case ORX_VT_VARIANT: UseVariant(variable); break;
        case ORX_VT_INTEGER: UseBytes(variable, 2, Access::Write); break;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE: UseBytes(variable, 4, Access::Write); break;
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY:
        case ORX_VT_DATE: UseBytes(variable, 8, Access::Write); break;
        default: Refuse("refers to a value of unknown type");
    }
    state.PushVariant(Cell::VariantReference);
}

// ---- For loops. The loop types follow each other as in the instructions' numbers.

static constexpr int loopOfVariants = 5;
static constexpr uint32_t loopBytes[] = {2, 4, 4, 8, 8, variantSize};

// For Variants the access makes no difference: they are treated as changed even when the loop's
// end reads them.
void CodeVerifier::UseLoopValue(const Cell& address, int loopType, Access access) {
    if (loopType == loopOfVariants)
        ChangeVariant(address);
    else
        UseBytes(address, loopBytes[loopType], access);
}

// The words at 0 and 2 are frame offsets. In VerifyLoopEnd two such offsets stand at 2 and 4,
// behind the counter slot.
void CodeVerifier::VerifyLoopStart(int loopType) {
    for (int operand : {0, 2})
        UseLoopValue({Cell::FrameAddress, 0, SignedWord(operand), 0}, loopType, Access::Write);
    for (int value = 0; value < 3; value++) {
        if (loopType == loopOfVariants)
            PopVariant();
        else
            PopCells(cellsOf(int(loopBytes[loopType])));
    }
    // Not a temporary, as the loop keeps the variable's address for longer than a statement.
    Cell variable = Pop();
    Require(data.Resolve(variable).kind == Cell::Place, "counts in no variable");
    UseLoopValue(variable, loopType, Access::Write);
    Cell slot = Pop();
    // UseBytes refuses to write over a counter slot, so a slot known from the loops skips it and
    // must only have the right type. The search below can't fail, as IsCounterSlot has just made
    // the same one.
    if (!IsCounterSlot(slot)) return UseBytes(slot, cellSize, Access::Write);
    auto loop = std::ranges::find(loops, slot.offset, &Loop::counterSlot);
    Require(loop->type == loopType, "begins a loop of another type");
}

void CodeVerifier::VerifyLoopEnd(int loopType) {
    Require(state.Depth() == 0, "ends a loop in the middle of something else");
    int32_t slot = SignedWord();
    // Another slot must be a whole cell away or be this very slot with the same type. With cells
    // of 4 bytes and a slot at -8, others at -12 or -4 pass, but one at -6 overlaps.
    bool isAlone = std::ranges::all_of(loops, [&](const Loop& other) {
        bool isApart = other.counterSlot <= slot - cellSize || other.counterSlot >= slot + cellSize;
        return isApart || (other.counterSlot == slot && other.type == loopType);
    });
    Require(isAlone && data.IsFree(slot, cellSize), "shares its place with something else");
    for (int operand : {2, 4})
        UseLoopValue({Cell::FrameAddress, 0, SignedWord(operand), 0}, loopType, Access::Read);
}
