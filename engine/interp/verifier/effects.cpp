/*
 * Applies the letters that describe what an instruction pops, stores and pushes. ReadOperands
 * first turns the operands into a place, a member offset and types. ApplyEffect then pops with
 * Take, writes with Store and pushes with Leave, in this order. The steps communicate through
 * place and taken: an address or value that Take pops is what Store writes to or keeps and what
 * Leave may push again.
 */
#include <string_view>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "interp/code/prepared_code.h"
#include "interp/verifier/code_verifier.h"

// The letters of opcode_effects.inc.

void CodeVerifier::ReadOperands(Opcode opcode) {
    // An instruction without an operand for a place starts with a Number, so a letter that needs
    // an address can't use the one of the instruction before.
    place = {};
    member = 0;
    types[0] = types[1] = 0;
    int operand = 0, typeCount = 0;
    for (OperandKind kind : opcodeOperands(opcode)) {
        switch (kind) {
            case OperandKind::Frame: place = {Cell::FrameAddress, 0, SignedWord(operand), 0}; break;
            case OperandKind::Descriptor:
                place = {Cell::FrameAddress, 0, code.descriptorsStart + Word(operand), 0};
                break;
            // This is the variable that the argument's address points to, not the cell in the
            // frame that holds the address.
            case OperandKind::Parameter: place = data.ArgumentAt(SignedWord(operand)); break;
            case OperandKind::ModuleData: place = data.InModule(Word(operand)); break;
            case OperandKind::ModuleDescriptor:
                place = data.InModule(uint32_t(code.module.DescriptorsStart()) + Word(operand));
                break;
            case OperandKind::Global: place = data.GlobalOf(Word(operand)); break;
            case OperandKind::DataTypes: place = {Cell::TypeList, 0, Word(operand), 0}; break;
            case OperandKind::Member: member = Word(operand); break;
            // There is room for two types, so no opcode may have more operands of this kind.
            case OperandKind::Type: types[typeCount++] = Word(operand); break;
            case OperandKind::Lock: CheckLock(Word(operand)); break;
            case OperandKind::LockByte: CheckLock(operands[operand]); break;
            case OperandKind::LockList:
                // The locks are single bytes behind the first word and fill the rest of the
                // instruction.
                for (const uint8_t* lock = operands + 2; lock < code.pcode + next; lock++) CheckLock(*lock);
                break;
            default: break;
        }
        operand += int(operandWidth(kind));
    }
    if (opcode == Opcode::LOCK_MODULEVAR) CheckLock(uint16_t(LockSelector::ModuleData));
}

// A module's data begins with its lock.
void CodeVerifier::CheckLock(uint16_t selector) const {
    // Other selectors need no check here, and a module without data has no lock to look for.
    if (selector != uint16_t(LockSelector::ModuleData) || code.module.dataSize == 0) return;
    Cell first = data.InModule(0);
    Require(first.kind == Cell::Place && typeCodeOf(first.type) == TypeCode::Lock,
            "finds no lock in the module's data");
}

void CodeVerifier::ApplyEffect(Opcode opcode, std::string_view effect) {
    size_t left = effect.find('>'), stored = effect.find('=');
    // Either mark may be missing. Its position is then npos, the largest value, so the smaller one
    // still ends the letters to take.
    std::string_view takes = effect.substr(0, std::min(left, stored));
    // The last letter is the top of the stack, so they are taken from right to left. An effect
    // "ai=2" pops the number into taken, then the address into place, and writes 2 bytes there.
    for (size_t i = takes.size(); i-- > 0;) Take(takes[i]);
    // The member is added only now, because 'a' replaces the whole place with a popped address.
    place.offset += member;
    if (stored != effect.npos) Store(effect[stored + 1]);
    if (left == effect.npos) return;
    for (char letter : effect.substr(left + 1)) Leave(opcode, letter);
}

void CodeVerifier::Take(char letter) {
    switch (letter) {
        // The popped cell stays in taken, with its kind, so that a later '4' can keep it in a slot
        // or a later 'k' can push it back unchanged.
        case 'i':
        case 'k': taken = Pop(); return;
        case 'd': return PopCells(2);
        case 'v': return PopVariant();
        case 'a': place = Pop(); return;
        case 's': return UseString(taken = Pop(), Access::Read);
        case 'S': return UseString(taken = Pop(), Access::Write);
        // The number of bytes comes from the first operand, as this letter has no fixed size.
        case 'f': return UseBytes(Pop(), Word(), Access::Write);
        case 'w': return ChangeVariant(taken = Pop());
        case 'A': return UseArray(Pop());
        case 'R': return UseRecord(Pop(), types[0], code.module);
        case 'o': return UseObject(Pop(), code.module.ClassHandle(types[0]));
        case 'p': return UseObjectVariable(Pop(), code.module.ClassHandle(types[0]), Access::Write);
        default: Refuse("has an effect that nobody knows");
    }
}

void CodeVerifier::Store(char letter) {
    constexpr int cell = cellSize;
    switch (letter) {
        case '0': return Clear(place);
        case 'V': return ChangeVariant(place);
        case 'O': return KeepObject(place, taken, 0);
        // The object isn't on the stack here. It is the one that the state remembers for the slot
        // at this place.
        case 'C': return KeepObject(place, state.KeptAt(place.offset), code.module.ClassHandle(types[0]));
        // A whole cell may hold more than a number, such as an address. If it goes to a slot
        // without a declared type, the state remembers what was written, so that a later read gets
        // the same kind back. In a typed variable, the type says enough.
        case '4':
            UseBytes(place, cell, Access::Write);
            if (data.Resolve(place).kind != Cell::FrameAddress) return;
            state.Keep(place.offset, cell, taken);
            // Slots that receive the address of a value are noted by instruction in the prepared
            // code, beyond the life of this state.
            if (taken.kind == Cell::Place) code.keptAddresses[current] = place.offset;
            return;
        // The digit is the number of bytes, so '2' writes 2.
        default: return UseBytes(place, uint32_t(letter - '0'), Access::Write);
    }
}

void CodeVerifier::Leave(Opcode opcode, char letter) {
    switch (letter) {
        case 'i': return PushNumber(1);
        case 'd': return PushNumber(2);
        case 'v': return state.PushVariant(Cell::Variant);
        case 'c': {
            bool isShort = opcode != Opcode::PUSHI2;
            // The short forms carry their value in the opcode, as the distance from PUSHI_0: the
            // third one after it pushes 3. The value is kept because a constant 0 also counts as
            // Nothing.
            int value = isShort ? uint16_t(opcode) - uint16_t(Opcode::PUSHI_0) : Word();
            return Push({Cell::Constant, 0, value, 0});
        }
        case '0': return Push({Cell::Constant, 0, 0, 0});
        case 'k':
        case 's':
        case 'S':
        case 'w': return Push(taken);
        case '&':
            // An operand that names an invalid place has become a Number by now. It must not be
            // pushed as an address.
            Require(
                place.kind == Cell::Place || place.kind == Cell::FrameAddress || place.kind == Cell::TypeList,
                "names no place");
            return Push(place);
        case '1':
        case '2':
        case '4':
        case '8': return LeaveValue(place, uint32_t(letter - '0'));
        // The Variant is first checked as one that may be changed, then read as with 'V'.
        case 'U': ChangeVariant(place); [[fallthrough]];
        case 'V':
            UseVariant(place);
            // The offset in the frame is recorded as the source, because the copied cells may
            // refer to a String that the variable still owns.
            return state.PushVariant(Cell::Variant,
                                     place.kind == Cell::FrameAddress ? place.offset : Cell::noSource);
        case 'N': return LeaveObjectOf(place);
        case 'o': return PushObject(code.module.ClassHandle(types[0]));
        case 'O': return PushObject(code.module.ClassHandle(types[1]));
        // In a class module, this is an object of the module's own class. Elsewhere there is no
        // such object, and the cell counts as a mere number.
        case 'm': return code.module.IsClassModule() ? PushObject(code.module.classHandle) : PushNumber(1);
        case 't': return Push({Cell::Text, 0, 0, 0});
        case 'x': return Push({Cell::Context, 0, 0, 0});
        case 'e': return Push({Cell::Literal, 0, 0, 0});
        case 'l':
            UseBytes(place, descriptorSize, Access::Write);
            // Nobody may write to a literal, but a String variable can be written. So the slot
            // must lie outside the variables and descriptors, which is where Resolve leaves a
            // FrameAddress as it is.
            Require(data.Resolve(place).kind == Cell::FrameAddress, "puts a literal into a variable");
            state.Keep(place.offset, descriptorSize, {Cell::Literal, 0, 0, 0});
            return Push(place);
        case '$': UseString(place, Access::Write); return Push(place);
        default: Refuse("has an effect that nobody knows");
    }
}
