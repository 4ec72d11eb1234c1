/*
 * Prepares constants, loads, stores and addresses, mostly by changing entries of `stack` rather
 * than emitting code. A load from the frame just notes the offset, and a value is copied when
 * something needs it in a cell. So code that writes to the frame first calls SpillReads, which
 * saves pending reads of the place. Stores also look at `producer`, the instruction that made the
 * latest value, and let it write straight into the variable if nothing came between. PrepareMove
 * tries the groups in turn until one accepts the opcode.
 */
#include <array>
#include <bit>

#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "interp/code/code_preparer.h"
#include "interp/ops/strings.h"

// The operands of load instructions, by opcode. Width 0 pushes the address.
struct LoadRule {
    // The area of opcodes without a rule is zero, which has to be OperandArea::None for IsLoad to
    // tell them apart.
    OperandArea area;
    uint8_t bytes;
};
static constexpr auto loadRules = [] {
    std::array<LoadRule, opcodeCount> rules{};
    auto set = [&](Opcode opcode, OperandArea area, uint8_t bytes) {
        rules[uint16_t(opcode)] = {area, bytes};
    };
    using enum Opcode;
    set(PUSH_LOC1, OperandArea::Local, 1);
    set(PUSH_LOC2, OperandArea::Local, 2);
    set(PUSH_LOC4, OperandArea::Local, 4);
    set(PUSH_LOC8, OperandArea::Local, 8);
    set(PUSH_LOC_V, OperandArea::Local, 16);
    set(PUSHA_LOC, OperandArea::Local, 0);
    set(PUSHA_LOC_DESCR, OperandArea::LocalDescriptor, 0);
    set(PUSH_PARAM1, OperandArea::Parameter, 1);
    set(PUSH_PARAM2, OperandArea::Parameter, 2);
    set(PUSH_PARAM4, OperandArea::Parameter, 4);
    set(PUSH_PARAM8, OperandArea::Parameter, 8);
    set(PUSH_PARAMV, OperandArea::Parameter, 16);
    set(PUSH_ADDR, OperandArea::Parameter, 0);
    set(PUSH_ADDR_MEM, OperandArea::ParameterMember, 0);
    set(PUSH_MD1, OperandArea::Module, 1);
    set(PUSH_MD2, OperandArea::Module, 2);
    set(PUSH_MD4, OperandArea::Module, 4);
    set(PUSH_MD8, OperandArea::Module, 8);
    set(PUSH_MD_V, OperandArea::Module, 16);
    set(PUSHA_MD, OperandArea::Module, 0);
    set(PUSHA_MD_DESCR, OperandArea::ModuleDescriptor, 0);
    set(PUSH_GLOBAL1, OperandArea::Global, 1);
    set(PUSH_GLOBAL2, OperandArea::Global, 2);
    set(PUSH_GLOBAL4, OperandArea::Global, 4);
    set(PUSH_GLOBAL8, OperandArea::Global, 8);
    set(PUSH_GLOBAL_V, OperandArea::Global, 16);
    set(PUSHA_GLOBAL, OperandArea::Global, 0);
    set(PUSHA_GLOBAL_DESCR, OperandArea::Global, 0);
    set(PUSH_GLOBAL1_MEM, OperandArea::GlobalMember, 1);
    set(PUSH_GLOBAL2_MEM, OperandArea::GlobalMember, 2);
    set(PUSH_GLOBAL4_MEM, OperandArea::GlobalMember, 4);
    set(PUSH_GLOBAL8_MEM, OperandArea::GlobalMember, 8);
    set(PUSH_GLOBALV_MEM, OperandArea::GlobalMember, 16);
    set(PUSHA_GLOBAL_MEM, OperandArea::GlobalMember, 0);
    set(PUSHA_CON, OperandArea::DataTypes, 0);
    set(DEREF1, OperandArea::Popped, 1);
    set(DEREF2, OperandArea::Popped, 2);
    set(DEREF4, OperandArea::Popped, 4);
    set(DEREF8, OperandArea::Popped, 8);
    set(DEREF_V, OperandArea::Popped, 16);
    return rules;
}();

// The form of an operation for a width, in the order 1, 2, 4, 8, 16.
static Operation forWidth(Operation narrowest, int bytes) {
    // The forms must be consecutive in Operation and the width a power of two: 1 adds 0, 4 adds 2
    // and 16 adds 4.
    return Operation(int(narrowest) + std::countr_zero(unsigned(bytes)));
}

// A group that returns false must leave the stack usable for the next ones and for the caller.
// PrepareText does so for strings that it can't move or clear directly.
bool CodePreparer::PrepareMove(Opcode opcode) {
    return PrepareAppending(opcode) || PrepareConstant(opcode) || PrepareLoad(opcode) ||
           PrepareObject(opcode) || PrepareStore(opcode) || PrepareText(opcode) || PrepareReference(opcode) ||
           PrepareAddress(opcode);
}

// Nothing is emitted for constants, so a later store or operation can take the value into its own
// instruction. For a VariantValue the offset field holds the type and the value field its content.
bool CodePreparer::PrepareConstant(Opcode opcode) {
    using enum Opcode;
    // The opcodes of this range are consecutive, so PUSHI_5 is 5 above PUSHI_0 and pushes 5.
    if (opcode >= PUSHI_0 && opcode <= PUSHI_31) {
        Push(Kind::Constant, 1, 0, uint16_t(opcode) - uint16_t(PUSHI_0));
        return true;
    }
    switch (opcode) {
        case PUSHI2: Push(Kind::Constant, 1, 0, Word()); return true;
        case PUSHI4: Push(Kind::Constant, 1, 0, readAt<uint32_t>(operands)); return true;
        case PUSHI8:
        case PUSHCY: Push(Kind::Constant, 2, 0, readAt<uint64_t>(operands)); return true;
        case PUSHZ4: Push(Kind::Constant, 1); return true;
        case PUSHZ8: Push(Kind::Constant, 2); return true;
        case PUSHZ_V: Push(Kind::VariantValue, 4, ORX_VT_EMPTY); return true;
        case PUSH_NULL: Push(Kind::VariantValue, 4, ORX_VT_NULL); return true;
        case PUSH_MISSING: Push(Kind::VariantValue, 4, ORX_VT_ERROR, parameterNotFound); return true;
        case NULL_STRING: Push(Kind::Constant, 1, 0, orxCellOf(emptyText())); return true;
        case CONST_STRING: PushText(Word(2)); return true;
        case CONST_STRING_L: PushText(readAt<uint32_t>(operands + 2)); return true;
        default: return false;
    }
}

// A descriptor in the frame points to the literal in the module's pool.
void CodePreparer::PushText(uint32_t poolOffset) {
    // The pool has a length of two bytes, then the text and one more byte. Both parts must lie in
    // the pool; a missing length skips the second look and ends in the same error.
    const uint8_t* length = code.module.constantData.At(poolOffset, 2);
    const uint8_t* text =
        length ? code.module.constantData.At(poolOffset + 2, readAt<uint16_t>(length) + 1u) : nullptr;
    if (!text) throw orxError(Message::BadModuleFormat);
    int32_t descriptor = FrameOffset(SignedWord(), descriptorSize);
    // The descriptor's place may have been used before, and an entry may still have to read the
    // earlier content.
    SpillReads(descriptor, descriptorSize);
    // The low half has the length in its upper 16 bits, so a length of 5 gives 0x50000, and the
    // high half has the text's address. The text isn't copied, so the pool must stay where it is
    // as long as the prepared code is used.
    Emit(Operation::SET8, descriptor, readAt<uint16_t>(length) << 16, int32_t(orxCellOf(text)));
    Push(Kind::FrameAddress, 1, descriptor);
    stack.back().literal = length;
}

// Offsets above 0 are locals, and negative ones arguments and the result.
int32_t CodePreparer::FrameOffset(int32_t offset, int bytes) const {
    int arguments = int(code.module.procedures[code.procedure].parameterTypes.size());
    // The whole extent must fit: with 24 bytes of locals, 8 bytes at 16 are accepted and at 20
    // refused. Callers use the returned offset without further tests.
    if (offset < resultOffset(arguments, 8) || offset + bytes > code.localBytes)
        throw orxError(Message::BadModuleFormat);
    return offset;
}

int32_t CodePreparer::ModuleOffset(int32_t offset, int bytes) const {
    // There is no test for negative offsets, as the operands come from unsigned words.
    if (offset + bytes > code.module.dataSize) throw orxError(Message::BadModuleFormat);
    return offset;
}

// Describes where the operand lies without emitting code for it. A frame or module address has its
// place in `offset`. A Pointer has there the frame cell that holds the address, and in `value` the
// distance to add to it. A Constant has the whole address in `value`.
CodePreparer::Entry CodePreparer::AddressIn(OperandArea area, int bytes) {
    auto address = [](Kind kind, int32_t offset, uint64_t value = 0) {
        return Entry{kind, 1, 0, offset, value};
    };
    switch (area) {
        case OperandArea::Local: return address(Kind::FrameAddress, FrameOffset(SignedWord(), bytes));
        case OperandArea::LocalDescriptor:
            return address(Kind::FrameAddress, FrameOffset(code.descriptorsStart + Word(), descriptorSize));
        // What is checked is the cell with the parameter's address, not the width of the value,
        // which lies elsewhere.
        case OperandArea::Parameter: return address(Kind::Pointer, FrameOffset(SignedWord(), cellSize));
        case OperandArea::ParameterMember:
            return address(Kind::Pointer, FrameOffset(SignedWord(), cellSize), Word(2));
        case OperandArea::Module: return address(Kind::ModuleAddress, ModuleOffset(Word(), bytes));
        case OperandArea::ModuleDescriptor:
            return address(Kind::ModuleAddress,
                           ModuleOffset(code.module.DescriptorsStart() + Word(), descriptorSize));
        // The storage's address becomes part of the prepared code, so it has to stay the same
        // while that code is in use.
        case OperandArea::Global: return address(Kind::Constant, 0, orxCellOf(GlobalStorage(Word())));
        case OperandArea::GlobalMember:
            return address(Kind::Constant, 0, orxCellOf(GlobalStorage(Word())) + Word(2));
        case OperandArea::DataTypes: {
            const uint8_t* types = code.module.dataTypes.At(Word(), cellSize);
            if (!types) throw orxError(Message::BadModuleFormat);
            return address(Kind::Constant, 0, orxCellOf(types));
        }
        default: return PopAddress();
    }
}

void* CodePreparer::GlobalStorage(uint16_t number) const {
    // Numbers start at 1, so number 1 is globals[0], and 0 is refused before the subtraction.
    if (number == 0 || number > code.module.globals.size()) throw orxError(Message::BadModuleFormat);
    return code.module.globals[number - 1].storage;
}

bool CodePreparer::IsLoad(Opcode opcode) {
    // The range test comes first, as the opcode is the index into the table.
    return uint16_t(opcode) < opcodeCount && loadRules[uint16_t(opcode)].area != OperandArea::None;
}

bool CodePreparer::PrepareLoad(Opcode opcode) {
    if (!IsLoad(opcode)) return false;
    auto [area, bytes] = loadRules[uint16_t(opcode)];
    Entry address = AddressIn(area, bytes);
    if (bytes)
        Load(address, bytes);
    else
        Push(address);
    // A store can take over the result of a routine.
    if (bytes == variantSize && stack.back().kind == Kind::Frame) stack.back().isResult = address.isResult;
    BeginAppending();
    return true;
}

void CodePreparer::Load(Entry address, int bytes) {
    // Single bytes are extended, so they aren't read in place.
    int width = bytes == 1 ? 2 : bytes;
    switch (address.kind) {
        case Kind::FrameAddress:
            if (bytes == 1)
                EmitResult(Operation::LOAD_FRAME1, width, address.offset);
            else
                Push(Kind::Frame, cellsOf(bytes), address.offset);
            break;
        case Kind::ModuleAddress:
            EmitResult(forWidth(Operation::LOAD_MODULE1, bytes), width, address.offset);
            break;
        case Kind::Constant:
            EmitResult(forWidth(Operation::LOAD_FIXED1, bytes), width, int32_t(address.value));
            break;
        default:
            EmitResult(forWidth(Operation::LOAD_POINTER1, bytes), width, address.offset,
                       int32_t(address.value));
            break;
    }
    // Marked Variants are passed over by ProtectVariants. One from the frame isn't marked, so it
    // gets its PROTECT if it lies beneath a call's arguments.
    stack.back().isProtected = bytes == variantSize && address.kind != Kind::FrameAddress;
}

// Objects of variables, which may be created by their first use.
bool CodePreparer::PrepareObject(Opcode opcode) {
    using enum Opcode;
    auto load = [&](OperandArea area, bool isNeeded) {
        Entry address = AddressIn(area, sizeof(ObjectCell));
        // AddressIn has already taken a popped address off the stack, so this affects just the
        // other entries.
        SpillReads();  // creating an object calls the host
        // Pushing and popping gives the address a position, which PlaceOf needs if it has to write
        // the address to a cell.
        Push(address);
        Entry variable = Pop(1);
        EmitResult(Operation::OBJECT, cellSize, PlaceOf(variable), isNeeded);
        return true;
    };
    switch (opcode) {
        case PUSH4_NONULL_LOC: return load(OperandArea::Local, true);
        case PUSH_NONULL_PARAM: return load(OperandArea::Parameter, true);
        case PUSH4_NONULL_MD: return load(OperandArea::Module, true);
        case PUSH4_NONULL_GLOBAL: return load(OperandArea::Global, true);
        case PUSH4_NONULL_GLOBAL_MEM: return load(OperandArea::GlobalMember, true);
        case DEREF_NONULL: return load(OperandArea::Popped, true);
        case PUSH4_NEW_LOC: return load(OperandArea::Local, false);
        case PUSH4_NEW_PARAM: return load(OperandArea::Parameter, false);
        case PUSH4_NEW_MD: return load(OperandArea::Module, false);
        case PUSH4_NEW_GLOBAL: return load(OperandArea::Global, false);
        case PUSH4_NEW_GLOBAL_MEM: return load(OperandArea::GlobalMember, false);
        case PUSH4_NEW_DEREF: return load(OperandArea::Popped, false);
        default: return false;
    }
}

bool CodePreparer::PrepareStore(Opcode opcode) {
    using enum Opcode;
    auto store = [&](int bytes) {
        // The address is on top and the value beneath it, so they have to be popped in this order.
        Entry address = PopAddress();
        Store(address, Pop(cellsOf(bytes)), bytes);
    };
    switch (opcode) {
        case STORE1: store(1); return true;
        case STORE2: store(2); return true;
        case STORE4: store(4); return true;
        case STORE8: store(8); return true;
        case STORE_LOC2: StoreInFrame(FrameOffset(SignedWord(), 2), Pop(1), 2); return true;
        case STORE_LOC4: StoreInFrame(FrameOffset(SignedWord(), 4), Pop(1), 4); return true;
        case STORE_V: {
            Entry address = PopAddress();
            StoreVariant(address, Pop(4));
            return true;
        }
        case CLEARA: {
            // The address is pushed back because the instruction leaves it on the stack. The zero
            // gets Top() as its position, the cell above the address, so it can't overwrite the
            // address if it has to be written to a cell.
            Entry address = PopAddress();
            Push(address);
            Store(address, {Kind::Constant, 1, Top()}, 4);
            return true;
        }
        case POP:
        // Dropping an entry emits nothing, and a read that was still pending is then never made.
        case POP4: Pop(1); return true;
        case POP8: Pop(2); return true;
        case POP_V: Pop(4); return true;
        case NOPOP_2: KeepInFrame(2); return true;
        case NOPOP_4: KeepInFrame(4); return true;
        case NOPOP_8: KeepInFrame(8); return true;
        case NOPOP_O:
            SetObjectClass(SignedWord(), 0);
            KeepInFrame(4);
            return true;
        default: return false;
    }
}

// Strings by their addresses.
bool CodePreparer::PrepareText(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case STORE_DESCR: {
            // A string is moved only if it is the result of a routine, as moving takes it from its
            // source. Otherwise false is returned before anything is popped.
            if (stack.size() < 2 || !stack[stack.size() - 2].isResult) return false;
            Entry to = Pop(1);
            Entry from = Pop(1);
            SpillReads();
            int32_t fromPlace = PlaceOf(from);
            Emit(Operation::MOVE_TEXT, PlaceOf(to), fromPlace);
            return true;
        }
        case FREE_DESCR: {
            // The entry is read without being popped, as the address stays on the stack. The
            // string has to be at a known offset in the frame.
            if (stack.empty() || stack.back().kind != Kind::FrameAddress) return false;
            int32_t string = stack.back().offset;
            SpillReads(string, descriptorSize);
            Emit(Operation::CLEAR_TEXT, string);
            return true;
        }
        case DEREF_DESCR: {
            Entry string = Pop(1);
            Push(string);
            // The string goes on being represented by its descriptor's address; only the mark
            // tells that the text is meant. hasTexts makes PrepareRoutine record the texts where
            // it loses track of the depth.
            stack.back().isText = hasTexts = true;
            return true;
        }
        case GENREF_DESCR:
            // The copy is only planned, with its descriptor as the destination. PassTexts can
            // still drop it for routines that just read.
            PutOff(Kind::TextCopy, 1, FrameOffset(code.descriptorsStart + Word(), descriptorSize));
            return true;
        default: return false;
    }
}

void CodePreparer::Store(Entry address, Entry value, int bytes) {
    switch (address.kind) {
        case Kind::FrameAddress: StoreInFrame(address.offset, value, bytes); break;
        case Kind::ModuleAddress:
            Emit(forWidth(Operation::STORE_MODULE1, bytes), address.offset, PlaceOf(value));
            break;
        case Kind::Constant:
            Emit(forWidth(Operation::STORE_FIXED1, bytes), int32_t(address.value), PlaceOf(value));
            break;
        default:
            // The pointer may lead to a variable in the frame, so pending reads are carried out
            // first. The two cases above don't need this, because loads from modules and fixed
            // addresses are never put off.
            SpillReads();
            Emit(forWidth(Operation::STORE_POINTER1, bytes), address.offset, PlaceOf(value),
                 int32_t(address.value));
            break;
    }
}

void CodePreparer::StoreInFrame(int32_t offset, Entry value, int bytes) {
    // True if the latest instruction wrote just this value, in this width, to its stack cell.
    bool isFresh = producer >= 0 && value.kind == Kind::Stack && producedBytes == bytes &&
                   block.instructions[size_t(producer)].a == value.position;
    int64_t fresh = producer;
    SpillReads(offset, bytes);
    // A spill would stand behind the fresh instruction and read the variable after the redirected
    // write. An unchanged producer shows that there was none. Then an instruction that writes to
    // 40 can write to a variable at 12 instead, and no copy is needed.
    if (isFresh && producer == fresh) {
        block.instructions[size_t(fresh)].a = offset;
        // The value is no longer in its stack cell, so the instruction must not be redirected
        // again.
        producer = -1;
        return;
    }
    if (value.kind == Kind::Constant && bytes > 1) {
        Operation set = Operation::SET8;
        if (bytes == 2) set = Operation::SET2;
        if (bytes == 4) set = Operation::SET4;
        // The value is split into halves of 32 bits: 0x100000002 gives 2 and then 1. The narrower
        // forms need just the first.
        Emit(set, offset, int32_t(value.value), int32_t(value.value >> 32));
        return;
    }
    int32_t place = PlaceOf(value);
    // A load copies from one frame place to another, so it serves as a store too. A single byte
    // needs its own operation, because LOAD_FRAME1 extends the value and would write over the
    // neighbouring byte.
    Emit(bytes == 1 ? Operation::STORE_FRAME1 : forWidth(Operation::LOAD_FRAME1, bytes), offset, place);
}

// Duplicates the topmost value.
void CodePreparer::KeepInFrame(int bytes) {
    Entry value = Pop(cellsOf(bytes));
    int32_t place = PlaceOf(value);
    int32_t offset = FrameOffset(SignedWord(), bytes);
    // Other entries may still read the place that is overwritten next. The value itself is off the
    // stack by now, and its place is already known.
    SpillReads(offset, bytes);
    Emit(forWidth(Operation::LOAD_FRAME1, bytes), offset, place);
    Push(value);
}

void CodePreparer::StoreVariant(Entry address, Entry value) {
    // Here a fresh value also needs producerToVariable, the form of its operation that writes to a
    // variable; without one it is copied as usual.
    bool isFresh =
        producer >= 0 && producedBytes == variantSize && producerToVariable != Operation{} &&
        block.instructions[size_t(producer)].a == (value.kind == Kind::Frame ? value.offset : value.position);
    int64_t fresh = producer;
    SpillReads();
    if (isFresh && producer == fresh && address.kind == Kind::FrameAddress) {
        block.operations[size_t(fresh)] = producerToVariable;
        block.instructions[size_t(fresh)].a = address.offset;
        producer = -1;
        return;
    }
    // A routine's result may be emptied by the store, while any other variable has to keep its
    // content.
    bool canMove = value.kind == Kind::Frame && value.isResult;
    int32_t place = PlaceOf(value);
    if (address.kind == Kind::FrameAddress) {
        Emit(canMove ? Operation::MOVE_FRAME : Operation::ASSIGN_FRAME, address.offset, place);
        return;
    }
    if (address.kind != Kind::Pointer) {
        // The address is written to its own cell and then used as a pointer with distance 0. The
        // cell lies above the Variant: with the value at 24 to 39, it is at 40.
        Spill(address);
        address = {Kind::Pointer, 1, 0, address.position, 0};
    }
    Emit(Operation::ASSIGN_POINTER, address.offset, place, int32_t(address.value));
}

// The class of an object temporary in the frame.
void CodePreparer::SetObjectClass(int32_t cell, uint16_t classHandle, int32_t isTemporary) {
    // Called for its check of the whole cell; the result isn't needed.
    FrameOffset(cell, sizeof(ObjectCell));
    SpillReads(cell, sizeof(ObjectCell));
    // One write of 4 bytes sets the class and the mark for a temporary behind it: class 3 with the
    // mark gives 0x10003. The two fields must therefore be neighbours in ObjectCell.
    Emit(Operation::SET4, cell + int(offsetof(ObjectCell, classHandle)), classHandle | isTemporary << 16);
}

// Instructions that push the address of a variable in the frame, mostly after storing a value in it.
bool CodePreparer::PrepareReference(Opcode opcode) {
    using enum Opcode;
    auto reference = [&](int bytes) {
        int32_t offset = FrameOffset(SignedWord(), bytes);
        // The value is stored before the address is pushed, so the new entry can take over the
        // position that the value had.
        StoreInFrame(offset, Pop(cellsOf(bytes)), bytes);
        Push(Kind::FrameAddress, 1, offset);
    };
    switch (opcode) {
        case GENREF1: reference(1); return true;
        case GENREF2: reference(2); return true;
        case GENREF4: reference(4); return true;
        case GENREF8: reference(8); return true;
        case GENREF_V: {
            int32_t offset = FrameOffset(SignedWord(), variantSize);
            // The text isn't made into a Variant yet. The entry shrinks from four cells to one and
            // remembers the place for the Variant, and PrepareSearch can still use the text
            // directly.
            if (!stack.empty() && stack.back().kind == Kind::TextVariant) {
                Entry& text = stack.back();
                text.kind = Kind::TextReference;
                text.cells = 1;
                text.reference = offset;
                return true;
            }
            Entry value = Pop(4);
            // For a plain variable the copy is put off: `offset` names the variable and
            // `reference` the destination. A result can be moved right away, so it takes the way
            // below.
            if (value.kind == Kind::Frame && !value.isResult) {
                Push(Kind::VariantReference, 1, value.offset);
                stack.back().reference = offset;
                return true;
            }
            StoreVariant({Kind::FrameAddress, 1, 0, offset}, value);
            Emit(Operation::KEEP_VARIANT, offset);
            Push(Kind::FrameAddress, 1, offset);
            return true;
        }
        case GENREF_TEMP_O: {
            // Storing first keeps the object where it was made.
            int32_t offset = FrameOffset(SignedWord(), sizeof(ObjectCell));
            StoreInFrame(offset, Pop(1), 4);
            SetObjectClass(offset, 0);
            Push(Kind::FrameAddress, 1, offset);
            return true;
        }
        case PUSHA_TEMP_O:
            SetObjectClass(SignedWord(), 0);
            // The offset has passed the check in SetObjectClass, so it is used here as it is.
            Push(Kind::FrameAddress, 1, SignedWord());
            return true;
        case PUSHA_NEW_TEMP_O:
            // The first operand word selects the class and the second the cell. The flag for
            // creation at the first use shares the 16 bits of the handle.
            SetObjectClass(SignedWord(2), code.module.ClassHandle(Word()) | ObjectCell::createOnFirstUse, 1);
            Push(Kind::FrameAddress, 1, SignedWord(2));
            return true;
        default: return false;
    }
}

// Copies of the topmost address, and changes of it.
bool CodePreparer::PrepareAddress(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case DUPA:
        case DUP2: {
            Entry top = Pop(1);
            if (top.kind == Kind::Pointer) Spill(top);  // it may start from its own cell, which changes then
            Push(top);
            // The second entry reads the cell of the first, so nothing is copied. Other kinds
            // describe their value completely and are pushed twice.
            if (top.kind == Kind::Stack)
                Push(Kind::Frame, 1, top.position);
            else
                Push(top);
            return true;
        }
        case PUSH_DEREFED: {
            // The address stays, and the four bytes it leads to come on top of it.
            Entry address = PopAddress();
            Push(address);
            Load(address, 4);
            return true;
        }
        case ADDL_CONST: {
            Entry address = PopAddress();
            // The constant goes to the field that holds the distance. A frame address at 24 plus 8
            // becomes 32 in `offset`. A Pointer keeps `offset`, the cell to read, and its `value`
            // grows by 8.
            bool hasValue = address.kind == Kind::Constant || address.kind == Kind::Pointer;
            Push(address.kind, 1, address.offset + (hasValue ? 0 : Word()),
                 address.value + (hasValue ? Word() : 0));
            BeginAppending();
            return true;
        }
        default: return false;
    }
}
