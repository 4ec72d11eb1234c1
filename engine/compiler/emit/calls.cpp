#include "compiler/emit/calls.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"

namespace {

constexpr ORX_DATATYPE calledAsStatement = ORX_DATATYPE_VOID;
constexpr size_t mostExtraArguments = 31;

bool IsNative(orxCallKind kind) {
    return kind == orxCallKind::Native || kind == orxCallKind::ClassMethod;
}

size_t Count(const orxArgumentList* list) {
    size_t count = 0;
    for (; list; list = list->next) count++;
    return count;
}

}  // namespace

orxCallKind orxCallKindOf(const orxProcDescriptor& procedure) {
    auto convention = orxCallingConvention(procedure.convention);
    bool isExternal = convention == orxCallingConvention::ExternalProcedure;
    if (procedure.flags & orxProcedureOfClass)
        return isExternal ? orxCallKind::ExternalMethod : orxCallKind::ClassMethod;
    if (convention == orxCallingConvention::AnnouncedProcedure ||
        convention == orxCallingConvention::Procedure)
        return orxCallKind::BasicProcedure;
    if (convention == orxCallingConvention::Builtin) return orxCallKind::Builtin;
    return isExternal ? orxCallKind::ExternalProcedure : orxCallKind::Native;
}

bool orxTakesArgument(ORX_DATATYPE parameter) {
    if (parameter & (ORX_DATATYPE_RHS | ORX_DATATYPE_RETVAL)) return false;
    orxTypeCode code = orxTypeCodeOf(parameter);
    return code != orxTypeCode::HiddenInteger && code != orxTypeCode::Context && code != orxTypeCode::Me;
}

// One call while its arguments are written.
struct orxCallCode::Assembly {
    orxAccessEntry& entry;
    const orxProcDescriptor& procedure;
    orxCallKind kind;
    bool again = false;
    std::vector<int16_t> hostValues{};  // of hidden Integers, the last parameter's first
    std::vector<uint8_t> slots{};       // of a native call, the lowest argument first
    std::vector<uint16_t> recordSizes{};
    uint32_t bytes = 0;

    const orxNamePart& Part() const { return *entry.part; }
    void AddSlot(uint8_t code) {
        if (IsNative(kind)) slots.push_back(code);
        bytes += orxSlotWidth(code);
    }
};

std::string orxCallCode::NameInMessages(const std::string& name) {
    return name.empty() ? compiler.instance.Text(Message::DefaultMemberWords) : name;
}

std::string orxCallCode::RoutineKindText(ORX_DATATYPE wanted, orxCallKind kind) {
    if (wanted != calledAsStatement)
        return compiler.instance.Text(kind == orxCallKind::ExternalProcedure ? Message::ExternalFunctionWords
                                                                             : Message::FunctionWord);
    switch (kind) {
        case orxCallKind::Builtin: return compiler.instance.Text(Message::StatementWord);
        case orxCallKind::ExternalProcedure: return compiler.instance.Text(Message::ExternalSubprogramWords);
        case orxCallKind::ClassMethod:
        case orxCallKind::ExternalMethod: return compiler.instance.Text(Message::ObjectMethodWords);
        default: return compiler.instance.Text(Message::SubprogramWord);
    }
}

bool orxCallCode::CheckCallResultType(const orxNamePart& part, orxCallKind kind) {
    const orxProcDescriptor& procedure = *part.member;
    ORX_DATATYPE wanted = part.declaredType, result = procedure.resultType;
    const std::string& name = part.symbol->name;
    if (wanted == orxExtraArgumentsPart || procedure.IsPropertyPut()) return true;
    if (wanted != calledAsStatement && result == ORX_DATATYPE_VOID) {
        compiler.errors.RaiseError(Message::SubprogramUsedAsFunction, name);
        return false;
    }
    if (wanted && wanted != calledAsStatement) {
        if (wanted != result) {
            compiler.errors.RaiseError(Message::InvalidReturnType, name);
        } else if (kind == orxCallKind::Builtin && result != ORX_DATATYPE_STRING) {
            compiler.errors.RaiseError(Message::SuffixOfBuiltinProhibited, name);
            return false;
        }
    }
    bool compareText = compiler.options.compare == orxOptionCompare::Text;
    if (procedure.flags & (compareText ? orxProcedureForBinary : orxProcedureForText)) {
        compiler.errors.RaiseError(Message::CompareSettingNotSupported, name);
        return false;
    }
    return true;
}

bool orxCallCode::CheckArgumentCount(orxNamePart& part, orxCallKind kind, size_t& extraArguments) {
    size_t visible = 0, trailingOptional = 0, given = Count(part.arguments);
    for (ORX_DATATYPE parameter : part.member->parameters) {
        if (!orxTakesArgument(parameter)) continue;
        visible++;
        trailingOptional = parameter & ORX_DATATYPE_OPTIONAL ? trailingOptional + 1 : 0;
    }
    int16_t error = 0;
    if (given < visible && given + trailingOptional < visible) error = Message::TooFewArguments;
    if (given > visible) {
        extraArguments = given - visible;
        if (!orxIsVariadicConvention(part.member->convention) || extraArguments > mostExtraArguments)
            error = Message::TooManyArguments;
    }
    if (error) {
        std::string advice = "it takes " + std::to_string(visible) + ", not " + std::to_string(given);
        if (part.symbol == compiler.state.currentProcedure && !given)
            advice = "inside the function its name calls it again: keep the value in a variable";
        compiler.errors.With(std::move(advice))
            .RaiseError(error, RoutineKindText(part.declaredType, kind), NameInMessages(part.symbol->name));
        return false;
    }
    for (; given < visible; given++)
        part.arguments =
            compiler.operands.NewArgumentCell(compiler.operands.MissingArgument(), part.arguments);
    return true;
}

// Hosts may change the values of hidden Integers. They see constants and the classes of objects.
std::vector<int16_t> orxCallCode::AskHostAboutArguments(const orxNamePart& part) {
    const std::vector<ORX_DATATYPE>& parameters = part.member->parameters;
    size_t hidden = size_t(std::count_if(parameters.begin(), parameters.end(), [](ORX_DATATYPE parameter) {
        return !orxTakesArgument(parameter);
    }));
    size_t position = Count(part.arguments) + hidden;
    std::vector<ORX_VARIANT> values(position);
    std::vector<ORX_VARIANT*> entries(position);
    const orxArgumentList* next = part.arguments;
    std::vector<size_t> hiddenIntegers;
    for (size_t extra = position - parameters.size(); extra > 0; extra--, next = next->next) position--;
    while (position-- > 0) {
        ORX_DATATYPE parameter = parameters[position];
        if (!orxTakesArgument(parameter)) {
            if (orxTypeCodeOf(parameter) != orxTypeCode::HiddenInteger) continue;
            values[position].type = ORX_VT_INTEGER;
            values[position].asInteger = int16_t(orxTypeHandleOf(parameter));
            entries[position] = &values[position];
            hiddenIntegers.push_back(position);
            continue;
        }
        orxOperand& operand = next->item->operand;
        next = next->next;
        if (operand.Is(orxOperandConstant)) {
            entries[position] = &operand.constant;
        } else if (orxIsObjectType(operand.type)) {
            values[position].type = ORX_VT_OBJECT;
            values[position].classHandle = orxTypeHandleOf(operand.type);
            entries[position] = &values[position];
        }
    }
    compiler.AskAboutCall(entries);
    std::vector<int16_t> answers;
    for (size_t integer : hiddenIntegers) answers.push_back(values[integer].asInteger);
    return answers;
}

uint16_t orxCallCode::ArgumentTypeList(const orxArgumentList* arguments, size_t count) {
    std::vector<ORX_DATATYPE> types(count);
    for (size_t i = count; i-- > 0; arguments = arguments->next)
        types[i] = compiler.image.ModuleType(compiler.operands.ValueType(arguments->item->operand));
    return compiler.module.AddDataTypes(types);
}

void orxCallCode::ReportArgument(const Assembly& call, int16_t error, size_t parameter, std::string advice) {
    const orxNamePart& part = call.Part();
    if (error == Message::AlreadyReported) return;
    if (part.name[0] == '.')
        compiler.errors.RaiseError(Message::OperationNotSupportedForTypes);
    else if (error == Message::ObjectOutputNeedsVariable)
        compiler.errors.RaiseError(error);
    else
        compiler.errors.With(std::move(advice))
            .RaiseError(error, parameter, RoutineKindText(part.declaredType, call.kind),
                        NameInMessages(part.symbol->name));
}

void orxCallCode::RecordSlotCode(Assembly& call, uint8_t slot, ORX_DATATYPE type) {
    constexpr size_t mostRecordSizes = 16;
    if (slot != uint8_t(orxSlotCode::Reference) || !(type & ORX_DATATYPE_STRUCTURE)) {
        call.AddSlot(slot);
        return;
    }
    bool isRecord = orxTypeCodeOf(type) == orxTypeCode::Record;
    uint16_t size =
        isRecord ? compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Aligned) : 0;
    auto known = std::find(call.recordSizes.begin(), call.recordSizes.end(), size);
    size_t index = size_t(known - call.recordSizes.begin());
    if (known == call.recordSizes.end()) call.recordSizes.push_back(size);
    if (index >= mostRecordSizes) {
        compiler.errors.RaiseErrorOnce(Message::InternalError);
        index = 0;
    }
    call.AddSlot(uint8_t(uint8_t(orxSlotCode::SizedReference) + index));
}

// A call that is written again pushes the values that the first one kept.
void orxCallCode::PasteKeptArgument(Assembly& call, orxSavedOperand& argument) {
    compiler.code.Paste(argument.copyCode);
    RecordSlotCode(call, argument.slotCode, argument.argumentType);
}

bool orxCallCode::PassExtraArguments(Assembly& call, orxArgumentList*& next, size_t count) {
    uint16_t types = count ? ArgumentTypeList(next, count) : uint16_t{0};
    for (size_t i = 0; i < count; i++, next = next->next) {
        orxSavedOperand& argument = *next->item;
        int16_t error = argument.flags & orxArgumentByValue ? Message::ByValueNotAllowed
                                                            : compiler.arguments.PassExtraArgument(argument);
        if (error) {
            ReportArgument(call, Message::ByValueNotAllowed, call.procedure.parameters.size() + count - i);
            return false;
        }
        call.AddSlot(argument.slotCode);
    }
    if (!orxDescribesExtraArguments(call.procedure.convention)) return true;
    if (count)
        compiler.code.Emit(orxOpcode::PUSHA_CON, types);
    else
        compiler.code.Emit(orxOpcode::PUSHZ4);
    call.AddSlot(uint8_t(orxSlotCode::Reference));
    compiler.operands.EmitInteger(int16_t(count));
    call.AddSlot(uint8_t(orxSlotCode::Word));
    return true;
}

// For a parameter that macros don't see.
void orxCallCode::PassHiddenValue(Assembly& call, ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::Context:
            compiler.code.Emit(orxOpcode::PUSH_CONTEXT);
            call.AddSlot(uint8_t(orxSlotCode::Cell));
            break;
        case orxTypeCode::Me: call.AddSlot(uint8_t(orxSlotCode::Reference)); break;
        default: {
            int16_t value = int16_t(orxTypeHandleOf(type));
            if (!call.hostValues.empty()) {
                value = call.hostValues.front();
                call.hostValues.erase(call.hostValues.begin());
            }
            compiler.code.Emit(orxOpcode::PUSHI2, uint16_t(value));
            call.AddSlot(uint8_t(orxSlotCode::Word));
        }
    }
}

bool orxCallCode::PassParameter(Assembly& call, size_t index, orxArgumentList*& next) {
    ORX_DATATYPE type = call.procedure.parameters[index];
    if (type & ORX_DATATYPE_RETVAL) {
        compiler.code.Emit(orxOpcode::PUSHZ4);
        call.AddSlot(uint8_t(orxSlotCode::ResultPlaceholder));
        return true;
    }
    bool isAssigned = type & ORX_DATATYPE_RHS;
    if (!isAssigned && !orxTakesArgument(type)) {
        PassHiddenValue(call, type);
        return true;
    }
    orxSavedOperand* argument = isAssigned ? call.Part().assignedValue : next->item;
    if (!isAssigned) next = next->next;
    if (call.again && !isAssigned) {
        PasteKeptArgument(call, *argument);
        return true;
    }
    argument->procedure = &call.procedure;
    argument->parameterType = type & ~ORX_DATATYPE_RHS;
    argument->argumentType = compiler.operands.ValueType(argument->operand);
    int16_t error = compiler.arguments.PassArgument(*argument);
    if (error == Message::ParameterTypeMismatch && isAssigned)
        compiler.errors.RaiseErrorOnce(Message::CannotConvert,
                                       compiler.operands.TypeNameText(argument->argumentType),
                                       compiler.operands.TypeNameText(argument->parameterType));
    else if (error)
        ReportArgument(
            call, error,
            size_t(std::count_if(call.procedure.parameters.begin(),
                                 call.procedure.parameters.begin() + long(index) + 1, orxTakesArgument)),
            compiler.advice.AboutParameter(type, argument->argumentType));
    if (error) return false;
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String || code == orxTypeCode::Variant) compiler.storage.NoteTemporary();
    RecordSlotCode(call, argument->slotCode, argument->argumentType);
    return true;
}

void orxCallCode::StoreSignature(Assembly& call) {
    orxAccessEntry& entry = call.entry;
    entry.argumentBytes = uint16_t(call.bytes);
    entry.procedure = const_cast<orxProcDescriptor*>(&call.procedure);
    if (!IsNative(call.kind)) return;
    uint16_t reference = entry.procedure->moduleIndex;
    std::vector<uint8_t> signature{uint8_t(reference), uint8_t(reference >> 8), uint8_t(call.bytes)};
    signature.insert(signature.end(), call.slots.rbegin(), call.slots.rend());
    signature.push_back(0);  // the count of bytes above can't tell where the codes end
    entry.signatureIndex = compiler.module.AddSizeVector(signature.data(), uint16_t(signature.size()));
    for (uint16_t& size : call.recordSizes) size = uint16_t(size << 8 | size >> 8);
    entry.sizeTableIndex =
        call.recordSizes.empty()
            ? uint16_t{0}
            : compiler.module.AddSizeVector(call.recordSizes.data(), uint16_t(call.recordSizes.size() * 2));
}

bool orxCallCode::EmitCallArguments(orxAccessEntry& entry) {
    orxNamePart& part = *entry.part;
    Assembly call{entry, *part.member, orxCallKindOf(*part.member)};
    if (part.arguments && !part.arguments->item && !part.arguments->next) part.arguments = nullptr;
    size_t extraArguments = 0;
    if (!CheckCallResultType(part, call.kind) || !CheckArgumentCount(part, call.kind, extraArguments))
        return false;
    if (call.procedure.flags & orxProcedureAsksHost) call.hostValues = AskHostAboutArguments(part);
    if (IsNative(call.kind)) compiler.module.AddExternalCall(part.name, *part.member);
    orxArgumentList* next = part.arguments;
    if (!PassExtraArguments(call, next, extraArguments)) return false;
    for (size_t i = call.procedure.parameters.size(); i-- > 0;)
        if (!PassParameter(call, i, next)) return false;
    StoreSignature(call);
    return true;
}

bool orxCallCode::EmitPutArguments(orxAccessEntry& entry, const orxAccessEntry& get, orxSavedOperand* value) {
    orxNamePart& part = *entry.part;
    part.arguments = get.part->arguments;
    part.assignedValue = value;
    Assembly call{entry, *part.member, orxCallKindOf(*part.member), true};
    if (IsNative(call.kind)) compiler.module.AddExternalCall(part.name, *part.member);
    orxArgumentList* next = part.arguments;
    for (size_t i = call.procedure.parameters.size(); i-- > 0;)
        if (!PassParameter(call, i, next)) return false;
    StoreSignature(call);
    return true;
}

uint16_t orxCallCode::ProcedureIndex(orxProcDescriptor& procedure, const orxSymbol& routine) {
    if (procedure.moduleIndex == orxProcDescriptor::notReferenced)
        procedure.moduleIndex = orxCallKindOf(procedure) == orxCallKind::BasicProcedure
                                    ? compiler.module.AddProcedureName(routine.name.c_str())
                                    : compiler.image.RegisterPrototype(procedure);
    return procedure.moduleIndex;
}

// The locks of the arguments are held during the call.
void orxCallCode::EmitLockList(const orxArgumentList* arguments) {
    std::vector<uint8_t> locks;  // the first argument's last
    for (; arguments; arguments = arguments->next) {
        if (!arguments->item || !arguments->item->operand.Is(orxOperandNeedsLock)) continue;
        const orxOperand& operand = arguments->item->operand;
        uint8_t lock = operand.lockLevel ? operand.lockId : uint8_t{orxLockNone};
        if (!locks.empty() || lock != orxLockNone) locks.push_back(lock);
    }
    EmitLockList(std::move(locks));
}

void orxCallCode::EmitLocksOf(std::initializer_list<const orxOperand*> operands) {
    std::vector<uint8_t> locks;
    for (const orxOperand* operand : operands)
        if (operand->Is(orxOperandNeedsLock) && operand->lockLevel) locks.push_back(operand->lockId);
    EmitLockList(std::move(locks));
}

void orxCallCode::EmitLockList(std::vector<uint8_t> locks) {
    if (locks.empty()) return;
    if (locks.size() % 2) locks.insert(locks.begin(), orxLockNone);  // pads the instruction
    compiler.code.Emit(orxOpcode::MAKE_LOCKLIST, uint16_t(locks.size() + 4));
    std::reverse(locks.begin(), locks.end());
    compiler.code.EmitBytes(locks.data(), uint16_t(locks.size()));
}

void orxCallCode::EmitCallOpcode(orxAccessEntry& entry) {
    const orxNamePart& part = *entry.part;
    orxProcDescriptor& procedure = *entry.procedure;
    orxCallKind kind = orxCallKindOf(procedure);
    orxTypeCode result = orxTypeCodeOf(procedure.resultType);
    EmitLockList(part.arguments);
    switch (kind) {
        case orxCallKind::Builtin: compiler.builtins.EmitBuiltin(uint16_t(procedure.memberId)); return;
        case orxCallKind::BasicProcedure:
            compiler.code.Emit(orxOpcode::CALL, ProcedureIndex(procedure, *part.symbol));
            break;
        case orxCallKind::ExternalProcedure:
            compiler.code.Emit(orxOpcode::CALLX, ProcedureIndex(procedure, *part.symbol));
            break;
        case orxCallKind::ExternalMethod:
            compiler.image.RegisterClassReference(procedure.classType);
            compiler.code.Emit(orxOpcode::CALLXM, ProcedureIndex(procedure, *part.symbol),
                               orxTypeHandleOf(procedure.classType));
            break;
        default: {
            bool discard = part.declaredType == calledAsStatement && result != orxTypeCode::Void;
            if (entry.argumentBytes)
                compiler.code.Emit(discard ? orxOpcode::INVOKE_FS : orxOpcode::INVOKE, entry.signatureIndex,
                                   entry.sizeTableIndex);
            else
                compiler.code.Emit(discard ? orxOpcode::INVOKE_NOARGS_FS : orxOpcode::INVOKE_NOARGS,
                                   procedure.moduleIndex);
            if (result == orxTypeCode::Variant || orxIsObjectType(result)) compiler.storage.NoteTemporary();
            return;
        }
    }
    if (!orxIsObjectType(result)) return;
    compiler.storage.NoteTemporary();
    compiler.image.RegisterClassReference(procedure.resultType);
    compiler.code.Emit(orxOpcode::DECME, orxTypeHandleOf(procedure.resultType));
}

void orxCallCode::PasteArgumentCopies(const orxAccessEntry& entry) {
    for (const orxArgumentList* cell = entry.part->arguments; cell; cell = cell->next)
        if (cell->item && (cell->item->flags & orxArgumentCopyBack)) compiler.code.Paste(cell->item->code);
}

uint16_t orxCallCode::PushNewTemporary(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String) {
        uint16_t slot = compiler.storage.StringTemporary();
        compiler.code.Emit(orxOpcode::PUSHA_LOC_DESCR, slot);
        compiler.code.Emit(orxOpcode::FREE_DESCR);
        return slot;
    }
    if (code == orxTypeCode::Variant) {
        uint16_t slot = compiler.storage.TemporaryOfType(type);
        compiler.code.Emit(orxOpcode::PUSHA_LOC, slot);
        compiler.code.Emit(orxOpcode::CLEARV);
        compiler.storage.NoteTemporary();
        return slot;
    }
    if (orxIsObjectType(code)) {
        uint16_t slot = compiler.storage.TemporaryOfType(type);
        compiler.image.RegisterClassReference(type);
        if (HasClassFlag(compiler.instance, type, orxClassTemporaryObjects))
            compiler.code.Emit(orxOpcode::PUSHA_NEW_TEMP_O, orxTypeHandleOf(type), slot);
        else
            compiler.code.Emit(orxOpcode::PUSHA_TEMP_O, slot);
        compiler.code.Emit(orxOpcode::CLEARA);
        return slot;
    }
    if (const orxBaseType* row = orxFindBaseType(type); row && row->pushZero != orxOpcode::HALT)
        compiler.code.Emit(row->pushZero);
    return 0;
}
