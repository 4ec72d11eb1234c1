#include "compiler/emit/assignments.h"

#include <utility>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

namespace {

bool IsPut(const orxProcDescriptor* member) {
    return member && member->IsPropertyPut();
}

}  // namespace

bool orxAssignments::BindTarget(orxOperand& target, ORX_DATATYPE valueType) {
    int16_t error = compiler.names.ResolveName(target, orxResolveTarget, valueType);
    if (error && error != Message::AlreadyReported)
        error = compiler.names.ResolveName(target, orxResolveTarget | orxResolveDeclare, valueType);
    return !error;
}

void orxAssignments::CompileAssignment(orxOperand& target, orxSavedOperand* value, orxArgumentList* further,
                                       orxAssignmentMode mode) {
    bool isSet = target.Is(orxOperandObject);
    orxNamePart* constructed = nullptr;
    if (value->operand.Is(orxOperandNewArguments)) constructed = compiler.names.CopyNameChain(target.path);
    if (!BindTarget(target, compiler.operands.ValueType(value->operand))) return;

    const orxNamePart& last = orxNameResolver::LastPart(*target.path);
    if (!target.Is(orxOperandLateBound)) {
        if (isSet && !target.path->next && target.path->symbol->kind == orxSymbolKind::Parameter) {
            compiler.errors.RaiseError(Message::ParameterCannotBeSet);
            return;
        }
        if (!isSet && CompileAssignmentOperator(target, *value)) return;
        bool isMemberOfObject = false;
        for (const orxNamePart* part = target.path; part->next; part = part->next)
            isMemberOfObject |= compiler.names.IsObjectPart(*part);
        if (!isMemberOfObject && last.member && !IsPut(last.member)) {
            if (mode == orxAssignmentMode::Plain)
                CompileComparisonCall(target, *value, further);
            else
                compiler.errors.RaiseError(Message::AssignmentToFunction, last.symbol->name);
            return;
        }
    }
    if (further) {
        compiler.errors.RaiseError(Message::LetSyntaxError);
        return;
    }
    if (mode == orxAssignmentMode::RecordLSet && !CheckRecordLSet(target, *value)) return;
    if (EmitAssignment(target, *value, isSet, mode) == 0 && constructed)
        CallConstructor(constructed, value->operand.newArguments);
}

// Set x = New Thing(1, 2) stores the object and then calls its constructor.
void orxAssignments::CallConstructor(orxNamePart* target, orxArgumentList* arguments) {
    orxNamePart* constructor = compiler.names.NewNamePart(".NEW");
    constructor->arguments = arguments;
    orxNameResolver::LastPart(*target).next = constructor;
    orxOperand call{};
    call.flags = orxOperandName;
    call.path = target;
    CompileCallStatement(call);
}

// Objects of classes with operators take part in an assignment without Set by a member of their own.
bool orxAssignments::CompileAssignmentOperator(orxOperand& target, orxSavedOperand& value) {
    orxNamePart& last = orxNameResolver::LastPart(*target.path);
    orxOperand call{};
    if (orxIsSingleObject(target.type) && !IsPut(last.member)) {
        orxNamePart* operation = compiler.names.NewNamePart(".=");
        operation->arguments = compiler.operands.NewArgumentCell(&value, nullptr);
        last.next = operation;
        call = target;
    } else if (value.operand.Is(orxOperandName) &&
               compiler.names.IsObjectPart(orxNameResolver::LastPart(*value.operand.path))) {
        orxNamePart* operation = compiler.names.NewNamePart(".REV=");
        operation->arguments =
            compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(target), nullptr);
        orxNameResolver::LastPart(*value.operand.path).next = operation;
        call = value.operand;
    } else {
        return false;
    }
    call.flags |= orxOperandSpecialTarget;
    CompileCallStatement(call);
    return true;
}

// P (3) = 3 is a call of P with the result of the comparison.
void orxAssignments::CompileComparisonCall(orxOperand& target, orxSavedOperand& value,
                                           orxArgumentList* further) {
    orxNamePart& last = orxNameResolver::LastPart(*target.path);
    if (!last.arguments || last.arguments->next) {
        compiler.errors.RaiseError(Message::AssignmentToFunction, last.symbol->name);
        return;
    }
    if (!last.arguments->item) {
        compiler.errors.RaiseError(Message::LetSyntaxError);
        return;
    }
    orxSavedOperand& argument = *last.arguments->item;
    compiler.operands.EmitSaved(argument);
    compiler.operands.EmitSaved(value);
    orxOperand comparison;
    compiler.operators.BinaryOperator(orxOperators::equal, comparison, argument.operand, value.operand);
    orxArgumentList* first =
        compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(comparison), nullptr);
    last.arguments = first;
    if (further) {
        last.arguments = further;
        while (further->next) further = further->next;
        further->next = first;
    }
    CompileCallStatement(target);
}

bool orxAssignments::CheckRecordLSet(const orxOperand& target, const orxSavedOperand& value) {
    if (orxTypeCodeOf(target.type) != orxTypeCode::Record) return true;
    if (orxTypeCodeOf(value.operand.type) != orxTypeCode::Record) {
        compiler.errors.RaiseError(Message::ParameterTypeMismatch, 1,
                                   compiler.instance.Text(Message::StatementWord), "LSet");
        return false;
    }
    orxTypeDescriptor* into = DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(target.type));
    orxTypeDescriptor* from =
        DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(value.operand.type));
    compiler.image.RegisterRecordType(*into);
    compiler.image.RegisterRecordType(*from);
    if ((into->memberFlags | from->memberFlags) & 3) {
        compiler.errors.RaiseError(Message::RecordLSetWithString);
        return false;
    }
    return true;
}

ORX_DATATYPE orxAssignments::SmallerRecord(ORX_DATATYPE one, ORX_DATATYPE other) const {
    auto sizeOf = [this](ORX_DATATYPE type) {
        return DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(type))->size.packed;
    };
    return sizeOf(one) < sizeOf(other) ? one : other;
}

int16_t orxAssignments::EmitAssignment(orxOperand& target, orxSavedOperand& value, bool isSet,
                                       orxAssignmentMode mode) {
    ORX_DATATYPE valueType = compiler.operands.ValueType(value.operand);
    if (!isSet && valueType == ORX_DATATYPE_CLASS) {
        compiler.errors.RaiseError(Message::IllegalObjectAssignment);
        return Message::AlreadyReported;
    }
    orxAccessChain chain = compiler.access.BuildAccessChain(target.path);
    chain.MarkAddressOnly();
    const char* targetName = target.path->name;
    bool copiesRecord =
        mode == orxAssignmentMode::RecordLSet && orxTypeCodeOf(chain.type) == orxTypeCode::Record;
    if (copiesRecord) chain.type = value.operand.type = SmallerRecord(chain.type, valueType);
    target.flags &= uint16_t(~orxOperandName);
    if (target.path->symbol->kind == orxSymbolKind::Constant) {
        compiler.errors.RaiseError(Message::AssignmentToConstant);
        return Message::AlreadyReported;
    }
    if ((chain.assignedType | valueType) & ORX_DATATYPE_ARRAY) {
        bool isValue = !(chain.assignedType & ORX_DATATYPE_ARRAY);
        const char* name = isValue && value.operand.path ? value.operand.path->name : targetName;
        compiler.errors.RaiseError(Message::MissingSubscripts, name);
        return Message::AlreadyReported;
    }
    orxAccessEntry& last = chain.Last();
    if (IsPut(last.part->member)) {
        last.part->assignedValue = &value;
        int16_t error = compiler.access.EmitAccessChain(chain, target);
        if (!error && !compiler.access.EmitAccessPart(chain, chain.last, false, target))
            compiler.calls.PasteArgumentCopies(
                last);  // a property without an object was called with the chain
        return error;
    }
    return StoreInto(chain, target, value, isSet);
}

bool orxAssignments::CheckStore(const orxAccessChain& chain, bool isSet) {
    const auto& variable = *static_cast<const orxVariableSymbol*>(chain.entries[0].part->symbol);
    orxTypeCode code = orxTypeCodeOf(chain.type);
    int16_t error = 0;
    if ((variable.flags & orxVariableMe) && !chain.last)
        error = Message::MeCannotBeWritten;
    else if (orxIsObjectType(code) && HasClassFlag(compiler.instance, chain.type, orxClassNoSet))
        error = Message::SetNotSupported;
    else if (isSet && !orxIsObjectType(code) && code != orxTypeCode::Variant)
        error = Message::ObjectRequired;
    if (error) compiler.errors.RaiseError(error);
    return !error;
}

int16_t orxAssignments::StoreInto(orxAccessChain& chain, orxOperand& target, orxSavedOperand& value,
                                  bool isSet) {
    const orxAccessEntry& last = chain.Last();
    bool isLateBound = last.part->flags & orxPartLateBound;
    ORX_DATATYPE type = isLateBound ? ORX_DATATYPE_VARIANT : chain.type;
    orxTypeCode code = orxTypeCodeOf(type);
    if (!isLateBound && !CheckStore(chain, isSet)) return Message::AlreadyReported;
    orxOperand& given = value.operand;
    compiler.operands.EmitSaved(value, code == orxTypeCode::FixedString ? ORX_DATATYPE_STRING : type);
    if (int16_t error = compiler.access.EmitAccessChain(chain, target)) return error;
    if (isLateBound) {
        compiler.lateBound.EmitDynBindStore(last, isSet);
        return 0;
    }
    if (orxIsObjectType(code)) {
        compiler.image.RegisterClassReference(type);
        compiler.code.Emit(orxOpcode::STORE_OBJ, orxTypeHandleOf(type));
        return 0;
    }
    bool locked = compiler.variables.EmitLockPair(target, given, 1);
    compiler.variables.EmitStore(type);
    compiler.variables.EmitUnlock(locked);
    return 0;
}

int16_t orxAssignments::CompileCallStatement(orxOperand& operand) {
    int16_t error = compiler.names.ResolveName(operand, orxResolveCall);
    if (error == Message::AlreadyReported) return error;
    if (error) {
        if (operand.path->next)
            compiler.errors.With(compiler.advice.AboutUnknownName(operand.path->name))
                .RaiseError(Message::CallSyntaxError);
        else
            compiler.builtins.ImplicitModuleCall(operand.path->name, operand.path->arguments);
        return Message::AlreadyReported;
    }
    ORX_DATATYPE resultType = ORX_DATATYPE_VOID;
    error = EmitCallStatement(operand, resultType);
    if (!error && resultType != ORX_DATATYPE_VOID) compiler.variables.EmitPop(resultType);
    return error;
}

int16_t orxAssignments::EmitCallStatement(orxOperand& operand, ORX_DATATYPE& resultType) {
    orxAccessChain chain = compiler.access.BuildAccessChain(operand.path);
    orxNamePart& last = *chain.Last().part;
    operand.flags &= uint16_t(~orxOperandName);
    ORX_DATATYPE suffix = std::exchange(last.declaredType, ORX_DATATYPE_VOID);
    if (last.flags & orxPartLateBound) {
        int16_t error = compiler.access.EmitAccessChain(chain, operand);
        if (!error) compiler.lateBound.EmitDynBindCall(chain.Last());
        return error;
    }
    if (!last.member) {
        compiler.errors.RaiseError(Message::IllegalFunctionCall);
        return Message::AlreadyReported;
    }
    if (suffix && suffix != chain.type && suffix != ORX_DATATYPE_VOID)
        compiler.errors.RaiseError(Message::FunctionTypeConflict, last.name);
    resultType = chain.type;
    return compiler.access.EmitChainValue(chain, operand);
}

// Its value, so that the procedure can't change a variable in it.
orxSavedOperand* orxAssignments::ParenthesisedValue(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    orxTypeCode code = orxTypeCodeOf(operand.type);
    int16_t error = operand.type & ORX_DATATYPE_ARRAY ? Message::ArrayInExpression
                    : code == orxTypeCode::Record     ? Message::RecordInExpression
                                                      : 0;
    if (error) {
        compiler.errors.RaiseErrorOnce(error);
        return compiler.operands.MakeIntegerArgument(1);
    }
    if (!operand.Is(orxOperandName)) return &argument;
    operand.flags &= uint16_t(~orxOperandArgument);
    if (int16_t unbound = compiler.names.ResolveName(operand, orxResolveDeclare)) {
        if (unbound != Message::AlreadyReported) compiler.errors.RaiseErrorOnce(unbound, operand.path->name);
        return compiler.operands.MakeIntegerArgument(1);
    }
    compiler.access.LoadNameOperand(operand);
    orxSavedOperand* saved = compiler.operands.MakeArgument(operand);
    saved->name = argument.name;
    saved->flags = argument.flags;
    return saved;
}

bool orxAssignments::AttachParenthesisedArgument(orxOperand& operand, orxArgumentList* further) {
    if (!operand.Is(orxOperandName)) return false;
    orxNamePart& last = orxNameResolver::LastPart(*operand.path);
    if (!last.arguments) {
        last.arguments = further;
        return true;
    }
    // Hosts may want that parentheses hold all the arguments.
    bool holdsAll = compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES);
    if (holdsAll && !further) return true;
    if (holdsAll || !last.arguments->item || last.arguments->next) {
        compiler.errors.With("arguments stand without parentheses here, or behind Call")
            .RaiseError(Message::SyntaxError);
        return false;
    }
    orxArgumentList* first =
        compiler.operands.NewArgumentCell(ParenthesisedValue(*last.arguments->item), nullptr);
    last.arguments = first;
    if (!further) return true;
    // What stands before the first comma counts as left out; the parenthesis takes its place.
    last.arguments = further;
    orxArgumentList* end = further;
    while (end->next && end->next->next) end = end->next;
    if (end->next && end->next->item->argumentType == orxMissingArgument)
        end->next = first;
    else if (end->item->argumentType == orxMissingArgument && !end->next)
        *end = *first;
    else
        (end->next ? end->next : end)->next = first;
    return true;
}
