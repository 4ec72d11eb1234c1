/*
 * Follows calls on the working stack without running them: takes off the cells of the arguments,
 * checks them against the types that the called routine declares, and leaves the cells of the
 * result. Procedures, built-in routines and native routines end in TakeResult, while late binding
 * pushes a Variant itself. All of them change the one shared state, so cells have to be popped in
 * the order of the parameters, the first of which is on top. Most references end in UseReference,
 * where the type decides what kind of place is needed and whether it has to be writable.
 */
#include <algorithm>
#include <span>

#include "core/codes/builtins.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_descriptor.h"
#include "core/symbols/type_descriptor.h"
#include "interp/calls/native_call.h"
#include "interp/code/prepared_code.h"
#include "interp/verifier/code_verifier.h"

// The arguments and results of calls.

// The cells below the arguments have a number, or the address of another result.
void CodeVerifier::TakeResult(ORX_DATATYPE type, uint16_t classHandle) {
    TypeCode typeCode = typeCodeOf(type);
    if (typeCode == TypeCode::Void) return;
    // A number replaces the cells that were reserved for it, so the depth stays the same. For the
    // other types the address is checked and put back, as the code behind the call goes on with
    // it.
    if (isNumericType(typeCode)) {
        PopCells(cellsOf(valueSize(type)));
        return PushNumber(cellsOf(valueSize(type)));
    }
    Cell address = Pop();
    if (typeCode == TypeCode::String)
        UseString(address, Access::Write);
    else if (typeCode == TypeCode::Variant)
        ReceiveVariant(address);
    else if (isObjectType(typeCode))
        ReceiveObject(address, classHandle);
    else
        Refuse("gives a result that nobody can take");
    Push(address);
}

// The result is cleared at the end of the statement, so its place has to exist until then.
void CodeVerifier::ReceiveVariant(const Cell& address) {
    Require(address.kind == Cell::FrameAddress, "gives its result to something that may be gone too early");
    ChangeVariant(address);
}

void CodeVerifier::ReceiveObject(const Cell& address, uint16_t classHandle) {
    // The place is two cells of the frame: the first must hold nothing yet, the second a class
    // mark. An object that is still kept there makes the call fail.
    bool isTemporary = data.Resolve(address).kind == Cell::FrameAddress;
    bool isEmpty = isTemporary && state.KeptAt(address.offset).IsNothing() &&
                   state.KeptAt(address.offset + cellSize).kind == Cell::ClassMark;
    Require(isEmpty, "has no place for the object that it gives");
    // Only the first cell is set. Keep removes what overlaps these bytes, so the class mark in the
    // cell behind it stays.
    state.Keep(address.offset, cellSize, {Cell::Object, 0, 0, classHandle});
}

// ---- Procedures

void CodeVerifier::VerifyCall(uint16_t number) {
    // Has to come first, since the number is the index into the procedures.
    Require(number < code.module.procedures.size(), "calls no procedure");
    const ModuleProcedure& called = code.module.procedures[number];
    for (ORX_DATATYPE type : called.parameterTypes) UseReference(Pop(), type, code.module);
    // The arguments are gone now; Variants that are still on the stack below them no longer count
    // as sharing Strings with variables. This comes before the result, which is another cell of
    // the same stack.
    state.OwnVariants();
    TakeResult(called.resultType, data.ClassOf(called.resultType));
    behindCall = next;
}

void CodeVerifier::VerifyExternalCall(uint32_t offset, const Module& called, uint16_t number) {
    ExternalCall& call = externalCalls.at(offset);
    // A call that was already checked against this very procedure isn't checked again; another
    // module or procedure under the same offset is.
    if (call.module == called.handle && call.procedure == number) return;
    current = offset;
    next = offset + instructionLength(code.pcode + offset, code.size - offset);
    // Goes back to the state that was saved before the call, and sets `current` and `next` to the
    // call's instruction, so the check continues as if it had just arrived there.
    state = call.before;
    const ModuleProcedure& procedure = called.procedures[number];
    // The object of a class module is above the arguments, so it is taken first.
    if (called.IsClassModule()) UseObject(Pop(), called.classHandle);
    for (ORX_DATATYPE type : procedure.parameterTypes) UseReference(Pop(), type, called);
    state.OwnVariants();
    // The type handles belong to the called module, so that module translates them, not the one
    // whose code is checked.
    TakeResult(procedure.resultType, called.ClassHandle(typeHandleOf(procedure.resultType)));
    behindCall = next;
    isReached = true;
    VerifyRest();
    // Noted only after the rest of the code has gone through, so that until then the call doesn't
    // count as checked.
    call.module = called.handle;
    call.procedure = number;
}

void CodeVerifier::UseReference(const Cell& address, ORX_DATATYPE type, const Module& typesOf) {
    TypeCode typeCode = typeCodeOf(type);
    uint16_t classHandle = typesOf.ClassHandle(typeHandleOf(type));
    // The array bit is asked for before the type code, so that no array gets to the branches for
    // single values. In the same way ObjectOutput comes before the other object types, because its
    // variable has to be writable and theirs only readable.
    if (type & ORX_DATATYPE_ARRAY)
        UseArrayOf(address, type, typesOf);
    else if (typeCode == TypeCode::String)
        UseString(address, Access::Write);
    else if (typeCode == TypeCode::Variant)
        UseVariant(address);
    else if (typeCode == TypeCode::Record)
        UseRecord(address, typeHandleOf(type), typesOf);
    else if (typeCode == TypeCode::ObjectOutput)
        UseObjectVariable(address, classHandle, Access::Write);
    else if (isObjectType(typeCode))
        UseObjectVariable(address, classHandle, Access::Read);
    else if (isNumericType(typeCode))
        UseBytes(address, valueSize(type), Access::Write);
    else
        Refuse("passes what no procedure takes");
}

// ---- Built-in routines

namespace {

// For routines that write to their last argument. For a String of fixed length, the argument before it is the
// length.
enum class Target : uint8_t { None, String, Variant, FixedText };

// Routines that aren't listed get None, and VerifyBuiltin then asks only for read access to their
// Strings. A routine that writes to its last argument has to be listed here.
Target targetOf(BuiltinId id) {
    using enum BuiltinId;
    switch (id) {
        case InputString:
        case LineInput:
        case LSet:
        case RSet:
        case MidAssign:
        case MidAssignToEnd:
        case MidBAssign:
        case MidBAssignToEnd: return Target::String;
        case InputVariantValue:
        case LSetVariant:
        case RSetVariant:
        case MidAssignVariant:
        case MidAssignToEndVariant:
        case MidBAssignVariant:
        case MidBAssignToEndVariant: return Target::Variant;
        case LSetFixed:
        case RSetFixed:
        case MidAssignFixed:
        case MidAssignToEndFixed:
        case MidBAssignFixed:
        case MidBAssignToEndFixed: return Target::FixedText;
        default: return Target::None;
    }
}

}  // namespace

void CodeVerifier::VerifyBuiltin(uint16_t id) {
    Require(id < builtinCount, "calls no routine");
    const Builtin& routine = builtinTable[id];
    // Throws an error of its own instead of a refusal: the code is well formed, but the host
    // forbids the routine.
    if (code.instance.IsForbidden(routine.keywordId)) throw orxError(Message::FunctionNotSupportedByHost);
    Target target = targetOf(BuiltinId(id));
    Pop();  // the context
    Cell previous;
    // Parameter 0 is the context, which is already popped. `previous` keeps the last cell of the
    // latest argument by value, where a String of fixed length has its length.
    for (int i = 1; i < routine.parameterCount; i++) {
        bool isTarget = i == routine.parameterCount - 1 && target != Target::None;
        // Without the bit for optional parameters, the comparisons with whole types below hold for
        // them too.
        ORX_DATATYPE type = routine.parameters[i] & ~ORX_DATATYPE_OPTIONAL;
        if (type & ORX_DATATYPE_BYVAL) {
            // Pops all cells but one, then the last by itself to remember it: of a value with two
            // cells, one goes here and one into `previous`.
            PopCells(cellsOf(valueSize(type)) - 1);
            previous = Pop();
            continue;
        }
        Cell address = Pop();
        if (isTarget && target == Target::FixedText) {
            // The length has to be a constant, as it decides how many bytes behind the address
            // must be writable. For a text of 20 characters, `previous.offset` is 20, and so many
            // bytes are checked.
            Require(previous.kind == Cell::Constant, "doesn't know a text's length");
            UseBytes(address, uint32_t(previous.offset), Access::Write);
        } else if (isTarget && target == Target::Variant) {
            ChangeVariant(address);
        } else if (type == ORX_DATATYPE_STRING) {
            UseString(address, isTarget ? Access::Write : Access::Read);
        } else if (type == builtinParameter::Dialog) {
            Require(IsVariable(address, TypeCode::DialogDescriptor), "needs a dialog");
        } else if (type != ORX_DATATYPE_ANY) {
            UseReference(address, type, code.module);
        }
    }
    TakeResult(routine.resultType, 0);
}

// ---- Routines of the host and of libraries

void CodeVerifier::VerifyNativeCall(uint16_t reference, const uint8_t* item, uint32_t itemSize) {
    NativeCall call = findNativeCall(code.instance, code.module, reference, item, itemSize);
    std::span<const ORX_DATATYPE> parameters;
    if (call.prototype) parameters = call.prototype->parameters;
    // There may be more slots than declared parameters, but not fewer. The loop treats those
    // beyond them as further arguments.
    Require(parameters.size() <= call.slotCodes.size(), "passes too few arguments");
    for (size_t i = 0; i < call.slotCodes.size(); i++) {
        size_t depth = state.Depth();
        if (i < parameters.size() && typeCodeOf(parameters[i]) == TypeCode::Any) {
            VerifyAnyArgument(SlotCode(call.slotCodes[i]));
        } else if (i < parameters.size()) {
            VerifyHostArgument(parameters[i], *call.prototype);
        } else if (Top().kind == Cell::TypeList) {
            // The list describes all arguments that are left, so they are checked at once and the
            // loop ends.
            VerifyFurtherArguments(call, i);
            break;
        } else {
            // Concerns only the last slot, and only conventions that describe extra arguments. If
            // no list has turned up by then, the last two cells, where its number and the list
            // would be, must both be nothing.
            Require(i + 1 < call.slotCodes.size() || !describesExtraArguments(call.convention) ||
                        (taken.IsNothing() && Top().IsNothing()),
                    "doesn't describe its arguments");
            VerifySlot(SlotCode(call.slotCodes[i]));
        }
        // The check of an argument must take as many cells as its slot has. Otherwise all later
        // arguments would be read from the wrong cells.
        Require(depth - state.Depth() == slotWidth(call.slotCodes[i]) / cellSize,
                "passes an argument of another size");
    }
    state.OwnVariants();
    if (call.prototype) {
        ORX_DATATYPE expected = call.resultType, given = call.prototype->resultType;
        uint16_t expectedClass = typeHandleOf(expected), givenClass = typeHandleOf(given);
        bool isObject = isObjectType(expected) && isObjectType(given);
        bool isSame =
            isObject ? expectedClass == givenClass || isDerivedFrom(code.instance, givenClass, expectedClass)
                     : typeCodeOf(expected) == typeCodeOf(given);
        Require(isSame, "takes a result of another type");
    }
    TakeResult(call.resultType, typeHandleOf(call.resultType));
}

// The types of the arguments after `list` are in the module, and their number is above it on the stack.
void CodeVerifier::VerifyFurtherArguments(const NativeCall& call, size_t list) {
    // The slots behind the list: with 5 slots and the list in slot 2, there are 2 further
    // arguments.
    size_t count = call.slotCodes.size() - list - 1;
    const uint8_t* types =
        code.module.dataTypes.At(uint32_t(Pop().offset), uint32_t(count * sizeof(ORX_DATATYPE)));
    // `taken` still has the cell that VerifySlot popped before the list, which is the number of
    // arguments. It must be a constant equal to the count from the slots.
    Require(types && taken.kind == Cell::Constant && size_t(taken.offset) == count,
            "describes other arguments");
    for (size_t i = 0; i < count; i++) {
        auto type = readAt<ORX_DATATYPE>(types + i * sizeof(ORX_DATATYPE));
        if (type == ORX_DATATYPE_STRING)
            UseString(Pop(), Access::Read);
        else
            UseReference(Pop(), type, code.module);
    }
}

void CodeVerifier::VerifyHostArgument(ORX_DATATYPE type, const ProcDescriptor& routine) {
    TypeCode typeCode = typeCodeOf(type);
    uint16_t classHandle = typeHandleOf(type);
    bool isByValue = type & ORX_DATATYPE_BYVAL;
    // These are only popped; nothing about their content is asked.
    if (type & ORX_DATATYPE_RETVAL || typeCode == TypeCode::HiddenInteger) {
        Pop();
    } else if (typeCode == TypeCode::Context) {
        Require(Pop().kind == Cell::Context, "passes no context");
    } else if (typeCode == TypeCode::Me) {
        UseObject(Pop(), typeHandleOf(routine.classType));
    } else if (!isByValue && isObjectType(typeCode)) {
        UseObjectVariable(Pop(), classHandle, Access::Write);
    } else if (!isByValue && typeCode == TypeCode::Record) {
        Cell record = data.Resolve(Pop());
        const TypeDescriptor* wanted = descriptorFromTypeHandle(code.instance, classHandle);
        // The wanted size has to fit between the address and the end of the record: 12 bytes at
        // offset 4 need a record of 16 or more.
        Require(wanted && DataMap::IsRecord(record) &&
                    uint32_t(record.offset) + wanted->size.packed <= data.SizeOf(record.type),
                "needs a record of its type");
    } else if (!isByValue) {
        UseReference(Pop(), type, code.module);
    } else if (typeCode == TypeCode::String) {
        Cell text = Pop();
        // What is on the stack for a String by value depends on the convention: the address of a
        // readable String, or the text itself.
        if (isObjectOnlyConvention(routine.convention))
            UseString(text, Access::Read);
        else
            Require(text.kind == Cell::Text, "passes no text");
    } else if (typeCode == TypeCode::Variant) {
        PopVariant(true);
    } else if (isObjectType(typeCode)) {
        UseObject(Pop(), classHandle);
    } else {
        PopCells(cellsOf(valueSize(type)));
    }
}

// The value at an address has to have the type that the host's routine expects.
void CodeVerifier::VerifyAnyArgument(SlotCode slotCode) {
    // Relies on the order of SlotCode: the codes from SizedReference on count as references too.
    // As the type is Any, only two writable bytes are asked for.
    bool isReference = slotCode >= SlotCode::SizedReference || slotCode == SlotCode::Reference;
    if (isReference) return UseBytes(Pop(), sizeof(int16_t), Access::Write);
    VerifySlot(slotCode);
}

void CodeVerifier::VerifySlot(SlotCode slotCode) {
    switch (slotCode) {
        case SlotCode::VariantByValue: return PopVariant(true);
        case SlotCode::VariantByReference: return UseVariant(Pop());
        case SlotCode::StringByReference: return UseString(Pop(), Access::Read);
        case SlotCode::DoubleByReference:
        case SlotCode::CurrencyByReference: return UseBytes(Pop(), sizeof(double), Access::Write);
        // Keeps the last cell of the slot in `taken`, for the checks of further arguments that
        // look back at it.
        default: PopCells(int(slotWidth(slotCode)) / cellSize - 1); taken = Pop();
    }
}

// Late binding. The chain of names is above the object on the stack.
void CodeVerifier::VerifyLateAccess(Opcode opcode) {
    using enum Opcode;
    bool keepsBinding = opcode == DYNBIND_GETNODEFMEM,
         assigns = opcode == DYNBIND_LET || opcode == DYNBIND_SET;
    // The number of arguments is in the instruction, two bytes further on when the binding is
    // kept. They are above the names, and come as Variants.
    for (int arguments = Word(keepsBinding ? 4 : 2); arguments > 0; arguments--) PopVariant(true);
    UseString(Pop(), Access::Read);
    UseObject(Pop(), code.module.ClassHandle(types[0]));
    // An assignment takes its value from below the object and leaves no result; a plain call
    // leaves none either.
    if (assigns) return PopVariant();
    if (opcode == DYNBIND_CALL) return;
    if (keepsBinding) {
        UseString(place, Access::Write);
        // From here on, the place counts as a member binding instead of what was known about these
        // bytes.
        state.Keep(place.offset, descriptorSize, {Cell::MemberBinding, 0, 0, 0});
    }
    state.OwnVariants();
    state.PushVariant(Cell::Variant);
}
