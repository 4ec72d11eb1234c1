/*
 * Writes the arguments of a call and then the instruction that makes it. EmitCallArguments checks
 * the call, pushes arguments from the last to the first and stores the byte count, the procedure
 * and, for native calls, the signature in the AccessEntry. EmitCallOpcode reads that entry, so it
 * has to come later. EmitPutArguments serves a second call with the same arguments, pasting the
 * values kept by the first. Argument lists are linked last argument first, which lets one walk
 * serve both list and pushes.
 */
#include "compiler/emit/calls.h"

#include <algorithm>

#include "compiler/emit/procedure_calls.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"

namespace {

// As the declared type of a name part, this says that no result is wanted. Zero differs from it:
// the result is wanted, but no suffix names its type.
constexpr ORX_DATATYPE calledAsStatement = ORX_DATATYPE_VOID;
constexpr size_t mostExtraArguments = 31;

// Calls of these two kinds need a signature that describes each slot on the stack.
bool isNative(CallKind kind) {
    return kind == CallKind::Native || kind == CallKind::ClassMethod;
}

size_t count(const ArgumentList* list) {
    size_t count = 0;
    for (; list; list = list->next) count++;
    return count;
}

}  // namespace

// The class flag is tested first, so a procedure of a class is a method whatever its convention.
// Conventions that no test names end up as Native.
CallKind callKindOf(const ProcDescriptor& procedure) {
    auto convention = CallingConvention(procedure.convention);
    bool isExternal = convention == CallingConvention::ExternalProcedure;
    if (procedure.flags & procedureOfClass)
        return isExternal ? CallKind::ExternalMethod : CallKind::ClassMethod;
    if (convention == CallingConvention::AnnouncedProcedure || convention == CallingConvention::Procedure)
        return CallKind::BasicProcedure;
    if (convention == CallingConvention::Builtin) return CallKind::Builtin;
    return isExternal ? CallKind::ExternalProcedure : CallKind::Native;
}

// One call while its arguments are written.
struct CallCode::Assembly {
    AccessEntry& entry;
    const ProcDescriptor& procedure;
    CallKind kind;
    // Set for the second call of a pair, whose arguments are pasted instead of evaluated.
    bool again = false;
    std::vector<int16_t> hostValues{};  // of hidden Integers, the last parameter's first
    std::vector<uint8_t> slots{};       // of a native call, the lowest argument first
    // Distinct sizes in the order they were first met; the slot codes refer to them by index.
    std::vector<uint16_t> recordSizes{};
    uint32_t bytes = 0;

    const NamePart& Part() const { return *entry.part; }
    // The byte count is kept for all kinds of call, the codes only for those with a signature.
    void AddSlot(uint8_t code) {
        if (isNative(kind)) slots.push_back(code);
        bytes += slotWidth(code);
    }
};

std::string CallCode::NameInMessages(const std::string& name) {
    return name.empty() ? compiler.instance.Text(Message::DefaultMemberWords) : name;
}

// A call whose result is wanted is named a function, external or not. The finer distinctions apply
// to calls made as statements.
std::string CallCode::RoutineKindText(ORX_DATATYPE wanted, CallKind kind) {
    if (wanted != calledAsStatement)
        return compiler.instance.Text(kind == CallKind::ExternalProcedure ? Message::ExternalFunctionWords
                                                                          : Message::FunctionWord);
    switch (kind) {
        case CallKind::Builtin: return compiler.instance.Text(Message::StatementWord);
        case CallKind::ExternalProcedure: return compiler.instance.Text(Message::ExternalSubprogramWords);
        case CallKind::ClassMethod:
        case CallKind::ExternalMethod: return compiler.instance.Text(Message::ObjectMethodWords);
        default: return compiler.instance.Text(Message::SubprogramWord);
    }
}

bool CallCode::CheckCallResultType(const NamePart& part, CallKind kind) {
    const ProcDescriptor& procedure = *part.member;
    ORX_DATATYPE wanted = part.declaredType, result = procedure.resultType;
    const std::string& name = part.symbol->name;
    // Parts for extra arguments and property puts have no result to compare, so they skip the
    // checks below as well.
    if (wanted == extraArgumentsPart || procedure.IsPropertyPut()) return true;
    if (wanted != calledAsStatement && result == ORX_DATATYPE_VOID) {
        compiler.errors.RaiseError(Message::SubprogramUsedAsFunction, name);
        return false;
    }
    // A suffix that differs from the result type is reported without giving up the call, so
    // checking goes on. On a built-in, a suffix that does match is still refused unless the result
    // is a String.
    if (wanted && wanted != calledAsStatement) {
        if (wanted != result) {
            compiler.errors.RaiseError(Message::InvalidReturnType, name);
        } else if (kind == CallKind::Builtin && result != ORX_DATATYPE_STRING) {
            compiler.errors.RaiseError(Message::SuffixOfBuiltinProhibited, name);
            return false;
        }
    }
    bool compareText = compiler.options.compare == OptionCompare::Text;
    // A routine made for one compare setting is refused under the other: those for Binary when
    // Text is set, those for Text otherwise.
    if (procedure.flags & (compareText ? procedureForBinary : procedureForText)) {
        compiler.errors.RaiseError(Message::CompareSettingNotSupported, name);
        return false;
    }
    return true;
}

// Counts the parameters visible to macros and pads the list with missing arguments up to that
// number. extraArguments is written only when there are more, so the caller has to start it at
// zero.
bool CallCode::CheckArgumentCount(NamePart& part, CallKind kind, size_t& extraArguments) {
    size_t visible = 0, trailingOptional = 0, given = count(part.arguments);
    for (ORX_DATATYPE parameter : part.member->parameters) {
        if (!takesArgument(parameter)) continue;
        visible++;
        // A required parameter resets the count, because an optional one before it can't be left
        // out by giving fewer arguments.
        trailingOptional = parameter & ORX_DATATYPE_OPTIONAL ? trailingOptional + 1 : 0;
    }
    int16_t error = 0;
    // With one required and two optional parameters, visible is 3 and trailingOptional 2. One
    // argument gives 1 + 2 = 3 and passes; none gives 2 and is too few.
    if (given < visible && given + trailingOptional < visible) error = Message::TooFewArguments;
    if (given > visible) {
        extraArguments = given - visible;
        if (!isVariadicConvention(part.member->convention) || extraArguments > mostExtraArguments)
            error = Message::TooManyArguments;
    }
    if (error) {
        compiler.errors.With("it takes " + std::to_string(visible) + ", not " + std::to_string(given))
            .RaiseError(error, RoutineKindText(part.declaredType, kind), NameInMessages(part.symbol->name));
        return false;
    }
    // New cells go to the front, which is the end in source order. With one of three given, the
    // second and third parameters become missing.
    for (; given < visible; given++)
        part.arguments =
            compiler.operands.NewArgumentCell(compiler.operands.MissingArgument(), part.arguments);
    return true;
}

// Hosts may change the values of hidden Integers. They see constants and the classes of objects.
std::vector<int16_t> CallCode::AskHostAboutArguments(const NamePart& part) {
    // Has to run after CheckArgumentCount: the padded list guarantees at least as many entries as
    // parameters, and the unsigned subtraction below relies on it.
    const std::vector<ORX_DATATYPE>& parameters = part.member->parameters;
    size_t hidden = size_t(std::count_if(parameters.begin(), parameters.end(),
                                         [](ORX_DATATYPE parameter) { return !takesArgument(parameter); }));
    size_t position = count(part.arguments) + hidden;
    // Sized once and not grown later, since the entries point into it.
    std::vector<ORX_VARIANT> values(position);
    std::vector<ORX_VARIANT*> entries(position);
    const ArgumentList* next = part.arguments;
    std::vector<size_t> hiddenIntegers;
    // Skips the extra arguments, whose entries stay null. With three parameters, one of them
    // hidden, and four arguments there are 5 entries; two are skipped and the walk starts at the
    // third parameter.
    for (size_t extra = position - parameters.size(); extra > 0; extra--, next = next->next) position--;
    while (position-- > 0) {
        ORX_DATATYPE parameter = parameters[position];
        if (!takesArgument(parameter)) {
            if (typeCodeOf(parameter) != TypeCode::HiddenInteger) continue;
            values[position].type = ORX_VT_INTEGER;
            // The default value of a hidden Integer is kept in the handle part of its type.
            values[position].asInteger = int16_t(typeHandleOf(parameter));
            entries[position] = &values[position];
            hiddenIntegers.push_back(position);
            continue;
        }
        Operand& operand = next->item->operand;
        next = next->next;
        if (operand.Is(operandConstant)) {
            entries[position] = &operand.constant;
        } else if (isObjectType(operand.type)) {
            values[position].type = ORX_VT_OBJECT;
            // No object exists yet at compile time, so the entry carries just the class.
            values[position].classHandle = typeHandleOf(operand.type);
            entries[position] = &values[position];
        }
    }
    compiler.AskAboutCall(entries);
    std::vector<int16_t> answers;
    // Collected from the last parameter to the first, the order in which PassHiddenValue takes
    // them from the front.
    for (size_t integer : hiddenIntegers) answers.push_back(values[integer].asInteger);
    return answers;
}

// Filled from the back, because the list starts with the last argument; the types end up in source
// order. The list needs at least count cells.
uint16_t CallCode::ArgumentTypeList(const ArgumentList* arguments, size_t count) {
    std::vector<ORX_DATATYPE> types(count);
    for (size_t i = count; i-- > 0; arguments = arguments->next)
        types[i] = compiler.image.ModuleType(compiler.operands.ValueType(arguments->item->operand));
    return compiler.module.AddDataTypes(types);
}

// Chooses the wording by the kind of call. AlreadyReported stays silent, so one mistake gives one
// message.
void CallCode::ReportArgument(const Assembly& call, int16_t error, size_t parameter, std::string types) {
    const NamePart& part = call.Part();
    if (error == Message::AlreadyReported) return;
    // Names that begin with a dot get a message about the types of an operation, without a
    // parameter number or routine name.
    if (part.name[0] == '.')
        compiler.errors.RaiseError(Message::OperationNotSupportedForTypes);
    else if (error == Message::ObjectOutputNeedsVariable)
        compiler.errors.RaiseError(error);
    else
        compiler.errors.With(std::move(types))
            .RaiseError(error, parameter, RoutineKindText(part.declaredType, call.kind),
                        NameInMessages(part.symbol->name));
}

// Of a parameter and the argument that doesn't fit it.
std::string CallCode::TypesText(ORX_DATATYPE wanted, ORX_DATATYPE given) const {
    auto textOf = [this](ORX_DATATYPE type) {
        const TypeDescriptor* named =
            isObjectType(type) ? descriptorFromTypeHandle(compiler.instance, typeHandleOf(type)) : nullptr;
        return (named ? named->name : compiler.operands.TypeNameText(type)) +
               (type & ORX_DATATYPE_ARRAY ? "()" : "");
    };
    const std::string takes = textOf(wanted), gets = textOf(given);
    // Empty when the text would explain nothing: both types read the same, or the parameter is a
    // plain Variant.
    return takes == gets || wanted == ORX_DATATYPE_VARIANT ? "" : "it takes " + takes + ", not " + gets;
}

// A reference to a structure gets a code that also tells its size, as an index into recordSizes.
// Records of 12, 12 and 20 bytes, in passing order, give the sizes 12 and 20 and the indexes 0, 0
// and 1. Structures that aren't records are entered with size 0.
void CallCode::RecordSlotCode(Assembly& call, uint8_t slot, ORX_DATATYPE type) {
    constexpr size_t mostRecordSizes = 16;
    if (slot != uint8_t(SlotCode::Reference) || !(type & ORX_DATATYPE_STRUCTURE)) {
        call.AddSlot(slot);
        return;
    }
    bool isRecord = typeCodeOf(type) == TypeCode::Record;
    uint16_t size = isRecord ? sizeOfType(compiler.instance, type).aligned : uint16_t{0};
    auto known = std::find(call.recordSizes.begin(), call.recordSizes.end(), size);
    size_t index = size_t(known - call.recordSizes.begin());
    if (known == call.recordSizes.end()) call.recordSizes.push_back(size);
    if (index >= mostRecordSizes) {
        compiler.errors.RaiseErrorOnce(Message::InternalError);
        // Sixteen indexes are available. After the error, index 0 keeps the code within its range.
        index = 0;
    }
    call.AddSlot(uint8_t(uint8_t(SlotCode::SizedReference) + index));
}

// A call that is written again pushes the values that the first one kept.
void CallCode::PasteKeptArgument(Assembly& call, SavedOperand& argument) {
    // The slot code and argument type are those that the first call left in the argument, so that
    // call has to be written before.
    compiler.code.Paste(argument.copyCode);
    RecordSlotCode(call, argument.slotCode, argument.argumentType);
}

bool CallCode::PassExtraArguments(Assembly& call, ArgumentList*& next, size_t count) {
    // Built before the loop, which moves next past the extra arguments.
    uint16_t types = count ? ArgumentTypeList(next, count) : uint16_t{0};
    for (size_t i = 0; i < count; i++, next = next->next) {
        SavedOperand& argument = *next->item;
        int16_t error = argument.flags & argumentByValue ? Message::ByValueNotAllowed
                                                         : compiler.arguments.PassExtraArgument(argument);
        if (error) {
            ReportArgument(call, Message::ByValueNotAllowed, call.procedure.parameters.size() + count - i);
            return false;
        }
        call.AddSlot(argument.slotCode);
    }
    // Some conventions also expect a pointer to the type list and the count. Both are pushed even
    // without extra arguments, as a null pointer and 0, so that the callee finds them in place.
    if (!describesExtraArguments(call.procedure.convention)) return true;
    if (count)
        compiler.code.Emit(Opcode::PUSHA_CON, types);
    else
        compiler.code.Emit(Opcode::PUSHZ4);
    call.AddSlot(uint8_t(SlotCode::Reference));
    compiler.operands.EmitInteger(int16_t(count));
    call.AddSlot(uint8_t(SlotCode::Word));
    return true;
}

// For a parameter that macros don't see.
void CallCode::PassHiddenValue(Assembly& call, ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::Context:
            compiler.code.Emit(Opcode::PUSH_CONTEXT);
            call.AddSlot(uint8_t(SlotCode::Cell));
            break;
        // Counts the slot without writing a push.
        case TypeCode::Me: call.AddSlot(uint8_t(SlotCode::Reference)); break;
        default: {
            int16_t value = int16_t(typeHandleOf(type));
            // The host's answers replace the default from the type, one for each hidden Integer.
            // If the host wasn't asked the list is empty and the default is used.
            if (!call.hostValues.empty()) {
                value = call.hostValues.front();
                call.hostValues.erase(call.hostValues.begin());
            }
            compiler.code.Emit(Opcode::PUSHI2, uint16_t(value));
            call.AddSlot(uint8_t(SlotCode::Word));
        }
    }
}

// Writes the push for one parameter and moves next along when it uses up a cell. Returns false
// after a reported error.
bool CallCode::PassParameter(Assembly& call, size_t index, ArgumentList*& next) {
    ORX_DATATYPE type = call.procedure.parameters[index];
    // Tested before anything else, since the place for a result uses no argument from the list.
    if (type & ORX_DATATYPE_RETVAL) {
        compiler.code.Emit(Opcode::PUSHZ4);
        call.AddSlot(uint8_t(SlotCode::ResultPlaceholder));
        return true;
    }
    // The assigned value of a property put comes from the name part, so it must not take a cell
    // that belongs to another parameter.
    bool isAssigned = type & ORX_DATATYPE_RHS;
    if (!isAssigned && !takesArgument(type)) {
        PassHiddenValue(call, type);
        return true;
    }
    SavedOperand* argument = isAssigned ? call.Part().assignedValue : next->item;
    if (!isAssigned) next = next->next;
    // Evaluating an argument twice would repeat its side effects, so a second call pastes the kept
    // value. The assigned value belongs to this call alone and is still evaluated.
    if (call.again && !isAssigned) {
        PasteKeptArgument(call, *argument);
        return true;
    }
    // PassArgument works from these three fields, so they are set first. The assignment flag is
    // removed because it isn't part of the type that the value has to fit.
    argument->procedure = &call.procedure;
    argument->parameterType = type & ~ORX_DATATYPE_RHS;
    argument->argumentType = compiler.operands.ValueType(argument->operand);
    // A misfit of the assigned value reads as a failed conversion. Other errors name the parameter
    // by its visible number: with one hidden parameter in front, index 2 is reported as parameter
    // 2.
    int16_t error = compiler.arguments.PassArgument(*argument);
    if (error == Message::ParameterTypeMismatch && isAssigned)
        compiler.errors.RaiseErrorOnce(Message::CannotConvert,
                                       compiler.operands.TypeNameText(argument->argumentType),
                                       compiler.operands.TypeNameText(argument->parameterType));
    else if (error)
        ReportArgument(
            call, error,
            size_t(std::count_if(call.procedure.parameters.begin(),
                                 call.procedure.parameters.begin() + long(index) + 1, takesArgument)),
            TypesText(type, argument->argumentType));
    if (error) return false;
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::String || code == TypeCode::Variant) compiler.storage.NoteTemporary();
    RecordSlotCode(call, argument->slotCode, argument->argumentType);
    return true;
}

// Hands the finished call over to EmitCallOpcode through the entry. For native calls it also
// stores the signature and the table of record sizes in the module.
void CallCode::StoreSignature(Assembly& call) {
    AccessEntry& entry = call.entry;
    entry.argumentBytes = uint16_t(call.bytes);
    entry.procedure = const_cast<ProcDescriptor*>(&call.procedure);
    // The other kinds get their index in EmitCallOpcode. For native ones both callers run
    // AddExternalCall before this point.
    if (!isNative(call.kind)) return;
    uint16_t reference = entry.procedure->moduleIndex;
    // The index goes in with its low byte first: index 0x0102 and 6 bytes of arguments start the
    // signature with 02 01 06.
    std::vector<uint8_t> signature{uint8_t(reference), uint8_t(reference >> 8), uint8_t(call.bytes)};
    // Reversed, because the first parameter was pushed last and its code has to come first.
    signature.insert(signature.end(), call.slots.rbegin(), call.slots.rend());
    signature.push_back(0);  // the count of bytes above can't tell where the codes end
    entry.signatureIndex = compiler.module.AddSizeVector(signature.data(), uint16_t(signature.size()));
    // Swaps the bytes of each size: 20, or 0x0014, becomes 0x1400, which a little-endian machine
    // stores as 00 14.
    for (uint16_t& size : call.recordSizes) size = uint16_t(size << 8 | size >> 8);
    entry.sizeTableIndex =
        call.recordSizes.empty()
            ? uint16_t{0}
            : compiler.module.AddSizeVector(call.recordSizes.data(), uint16_t(call.recordSizes.size() * 2));
}

// Returns false after a reported error; the entry then has no signature, so no call instruction
// may follow.
bool CallCode::EmitCallArguments(AccessEntry& entry) {
    NamePart& part = *entry.part;
    Assembly call{entry, *part.member, callKindOf(*part.member)};
    // Empty parentheses arrive as one cell without an item and would otherwise count as an
    // argument.
    if (part.arguments && !part.arguments->item && !part.arguments->next) part.arguments = nullptr;
    size_t extraArguments = 0;
    if (!CheckCallResultType(part, call.kind) || !CheckArgumentCount(part, call.kind, extraArguments))
        return false;
    if (call.procedure.flags & procedureAsksHost) call.hostValues = AskHostAboutArguments(part);
    if (isNative(call.kind)) compiler.module.AddExternalCall(part.name, *part.member);
    markBehindCalls(part.arguments);
    ArgumentList* next = part.arguments;
    // Extra arguments stand last in the source and so are pushed first. With two parameters, f(a,
    // b, c) pushes c, then b, then a.
    if (!PassExtraArguments(call, next, extraArguments)) return false;
    for (size_t i = call.procedure.parameters.size(); i-- > 0;)
        if (!PassParameter(call, i, next)) return false;
    StoreSignature(call);
    return true;
}

// The get call must have passed EmitCallArguments already: its list is shared, padded and holds
// the kept values. The count isn't checked again here.
bool CallCode::EmitPutArguments(AccessEntry& entry, const AccessEntry& get, SavedOperand* value) {
    NamePart& part = *entry.part;
    part.arguments = get.part->arguments;
    part.assignedValue = value;
    Assembly call{entry, *part.member, callKindOf(*part.member), true};
    if (isNative(call.kind)) compiler.module.AddExternalCall(part.name, *part.member);
    ArgumentList* next = part.arguments;
    for (size_t i = call.procedure.parameters.size(); i-- > 0;)
        if (!PassParameter(call, i, next)) return false;
    StoreSignature(call);
    return true;
}

// The first use registers the procedure and keeps the index in the descriptor, so later calls
// share one entry.
uint16_t CallCode::ProcedureIndex(ProcDescriptor& procedure, const Symbol& routine) {
    if (procedure.moduleIndex == ProcDescriptor::notReferenced)
        procedure.moduleIndex = callKindOf(procedure) == CallKind::BasicProcedure
                                    ? compiler.module.AddProcedureName(routine.name.c_str())
                                    : compiler.image.RegisterPrototype(procedure);
    return procedure.moduleIndex;
}

// The locks of the arguments are held during the call.
void CallCode::EmitLockList(const ArgumentList* arguments) {
    std::vector<uint8_t> locks;  // the first argument's last
    for (; arguments; arguments = arguments->next) {
        if (!arguments->item || !arguments->item->operand.Is(operandNeedsLock)) continue;
        const Operand& operand = arguments->item->operand;
        // An operand that needs a lock but has no level is entered as lockNone to hold its
        // position.
        uint8_t lock = operand.lockLevel ? operand.lockId : uint8_t{lockNone};
        // Positions are kept only once a real lock has been seen. Going from the last argument to
        // the first, none, 3, none becomes 3, none, and the list stays empty if no lock is needed.
        if (!locks.empty() || lock != lockNone) locks.push_back(lock);
    }
    EmitLockList(std::move(locks));
}

// Takes the locks in the order given and leaves out operands without one, so no positions are held
// here.
void CallCode::EmitLocksOf(std::initializer_list<const Operand*> operands) {
    std::vector<uint8_t> locks;
    for (const Operand* operand : operands)
        if (operand->Is(operandNeedsLock) && operand->lockLevel) locks.push_back(operand->lockId);
    EmitLockList(std::move(locks));
}

void CallCode::EmitLockList(std::vector<uint8_t> locks) {
    if (locks.empty()) return;
    // Inserted in front, the padding ends up last after the reversal: the single lock 3 is written
    // as 3, none, with a size operand of 2 + 4 = 6.
    if (locks.size() % 2) locks.insert(locks.begin(), lockNone);  // pads the instruction
    compiler.code.Emit(Opcode::MAKE_LOCKLIST, uint16_t(locks.size() + 4));
    std::reverse(locks.begin(), locks.end());
    compiler.code.EmitBytes(locks.data(), uint16_t(locks.size()));
}

// Expects the entry as StoreSignature left it. The lock list is written first, directly ahead of
// the call instruction.
void CallCode::EmitCallOpcode(AccessEntry& entry) {
    const NamePart& part = *entry.part;
    ProcDescriptor& procedure = *entry.procedure;
    CallKind kind = callKindOf(procedure);
    TypeCode result = typeCodeOf(procedure.resultType);
    EmitLockList(part.arguments);
    switch (kind) {
        case CallKind::Builtin: compiler.builtins.EmitBuiltin(uint16_t(procedure.memberId)); return;
        case CallKind::BasicProcedure:
            compiler.code.Emit(Opcode::CALL, ProcedureIndex(procedure, *part.symbol));
            break;
        case CallKind::ExternalProcedure:
            compiler.code.Emit(Opcode::CALLX, ProcedureIndex(procedure, *part.symbol));
            break;
        case CallKind::ExternalMethod:
            // The class is registered with the image because the instruction refers to it by its
            // type handle.
            compiler.image.RegisterClassReference(procedure.classType);
            compiler.code.Emit(Opcode::CALLXM, ProcedureIndex(procedure, *part.symbol),
                               typeHandleOf(procedure.classType));
            break;
        default: {
            // A native function called as a statement leaves a result that nobody takes, so a
            // separate form of the instruction is used.
            bool discard = part.declaredType == calledAsStatement && result != TypeCode::Void;
            // Without argument bytes there is nothing for a signature to describe, and the
            // instruction names the procedure directly.
            if (entry.argumentBytes)
                compiler.code.Emit(discard ? Opcode::INVOKE_FS : Opcode::INVOKE, entry.signatureIndex,
                                   entry.sizeTableIndex);
            else
                compiler.code.Emit(discard ? Opcode::INVOKE_NOARGS_FS : Opcode::INVOKE_NOARGS,
                                   procedure.moduleIndex);
            if (result == TypeCode::Variant || isObjectType(result)) compiler.storage.NoteTemporary();
            return;
        }
    }
    // Reached by calls of Basic and external procedures and external methods. An object result
    // needs its class registered and a further instruction with the class handle; built-in and
    // native calls have returned above.
    if (!isObjectType(result)) return;
    compiler.storage.NoteTemporary();
    compiler.image.RegisterClassReference(procedure.resultType);
    compiler.code.Emit(Opcode::DECME, typeHandleOf(procedure.resultType));
}

// Goes from the last argument to the first and pastes the code kept in those marked for copying
// back.
void CallCode::PasteArgumentCopies(const AccessEntry& entry) {
    for (const ArgumentList* cell = entry.part->arguments; cell; cell = cell->next)
        if (cell->item && (cell->item->flags & argumentCopyBack)) compiler.code.Paste(cell->item->code);
}

// Strings, Variants and objects get a cleared slot in storage, whose address is pushed and whose
// number is returned. Other types with a zero instruction get a zero on the stack and return 0, as
// no slot is used.
uint16_t CallCode::PushNewTemporary(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::String) {
        uint16_t slot = compiler.storage.StringTemporary();
        compiler.code.Emit(Opcode::PUSHA_LOC_DESCR, slot);
        // The slot may be used again, for instance in a loop, so it is emptied each time the code
        // runs.
        compiler.code.Emit(Opcode::FREE_DESCR);
        return slot;
    }
    // Handled before the table lookup, since its row would push an empty value rather than the
    // address of a slot.
    if (code == TypeCode::Variant) {
        uint16_t slot = compiler.storage.TemporaryOfType(type);
        compiler.code.Emit(Opcode::PUSHA_LOC, slot);
        compiler.code.Emit(Opcode::CLEARV);
        compiler.storage.NoteTemporary();
        return slot;
    }
    if (isObjectType(code)) {
        uint16_t slot = compiler.storage.TemporaryOfType(type);
        compiler.image.RegisterClassReference(type);
        // Classes with this flag need an instruction that also gets the type handle. For the
        // others the address of the slot is enough, and both are cleared afterwards.
        if (hasClassFlag(compiler.instance, type, classTemporaryObjects))
            compiler.code.Emit(Opcode::PUSHA_NEW_TEMP_O, typeHandleOf(type), slot);
        else
            compiler.code.Emit(Opcode::PUSHA_TEMP_O, slot);
        compiler.code.Emit(Opcode::CLEARA);
        return slot;
    }
    // Types without a row or without a zero instruction push nothing, because HALT in the table
    // must not be written as code.
    if (const BaseType* row = findBaseType(type); row && row->pushZero != Opcode::HALT)
        compiler.code.Emit(row->pushZero);
    return 0;
}
