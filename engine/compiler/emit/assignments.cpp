#include "compiler/emit/assignments.h"

#include <utility>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

namespace {

bool isPut(const ProcDescriptor* member) {
    return member && member->IsPropertyPut();
}

}  // namespace

bool Assignments::BindTarget(Operand& target, ORX_DATATYPE valueType) {
    int16_t error = compiler.names.ResolveName(target, resolveTarget, valueType);
    if (error && error != Message::AlreadyReported)
        error = compiler.names.ResolveName(target, resolveTarget | resolveDeclare, valueType);
    return !error;
}

void Assignments::CompileAssignment(Operand& target, SavedOperand* value, ArgumentList* further,
                                    AssignmentMode mode) {
    bool isSet = target.Is(operandObject);
    NamePart* constructed = nullptr;
    if (value->operand.Is(operandNewArguments)) constructed = compiler.names.CopyNameChain(target.path);
    if (!BindTarget(target, compiler.operands.ValueType(value->operand))) return;

    const NamePart& last = NameResolver::LastPart(*target.path);
    if (!target.Is(operandLateBound)) {
        if (isSet && !target.path->next && target.path->symbol->kind == SymbolKind::Parameter) {
            compiler.errors.RaiseError(Message::ParameterCannotBeSet);
            return;
        }
        if (!isSet && CompileAssignmentOperator(target, *value)) return;
        bool isMemberOfObject = false;
        for (const NamePart* part = target.path; part->next; part = part->next)
            isMemberOfObject |= compiler.names.IsObjectPart(*part);
        if (!isMemberOfObject && last.member && !isPut(last.member)) {
            if (mode == AssignmentMode::Plain)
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
    if (mode == AssignmentMode::RecordLSet && !CheckRecordLSet(target, *value)) return;
    if (EmitAssignment(target, *value, isSet, mode) == 0 && constructed)
        CallConstructor(constructed, value->operand.newArguments);
}

// Set x = New Thing(1, 2) stores the object and then calls its constructor.
void Assignments::CallConstructor(NamePart* target, ArgumentList* arguments) {
    NamePart* constructor = compiler.names.NewNamePart(".NEW");
    constructor->arguments = arguments;
    NameResolver::LastPart(*target).next = constructor;
    Operand call{};
    call.flags = operandName;
    call.path = target;
    CompileCallStatement(call);
}

// Objects of classes with operators take part in an assignment without Set by a member of their own.
bool Assignments::CompileAssignmentOperator(Operand& target, SavedOperand& value) {
    NamePart& last = NameResolver::LastPart(*target.path);
    Operand call{};
    if (isSingleObject(target.type) && !isPut(last.member)) {
        NamePart* operation = compiler.names.NewNamePart(".=");
        operation->arguments = compiler.operands.NewArgumentCell(&value, nullptr);
        last.next = operation;
        call = target;
    } else if (value.operand.Is(operandName) &&
               compiler.names.IsObjectPart(NameResolver::LastPart(*value.operand.path))) {
        NamePart* operation = compiler.names.NewNamePart(".REV=");
        operation->arguments =
            compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(target), nullptr);
        NameResolver::LastPart(*value.operand.path).next = operation;
        call = value.operand;
    } else {
        return false;
    }
    call.flags |= operandSpecialTarget;
    CompileCallStatement(call);
    return true;
}

// P (3) = 3 is a call of P with the result of the comparison.
void Assignments::CompileComparisonCall(Operand& target, SavedOperand& value, ArgumentList* further) {
    NamePart& last = NameResolver::LastPart(*target.path);
    if (!last.arguments || last.arguments->next) {
        compiler.errors.RaiseError(Message::AssignmentToFunction, last.symbol->name);
        return;
    }
    if (!last.arguments->item) {
        compiler.errors.RaiseError(Message::LetSyntaxError);
        return;
    }
    SavedOperand& argument = *last.arguments->item;
    compiler.operands.EmitSaved(argument);
    compiler.operands.EmitSaved(value);
    Operand comparison;
    compiler.operators.BinaryOperator(operators::equal, comparison, argument.operand, value.operand);
    ArgumentList* first =
        compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(comparison), nullptr);
    last.arguments = first;
    if (further) {
        last.arguments = further;
        while (further->next) further = further->next;
        further->next = first;
    }
    CompileCallStatement(target);
}

bool Assignments::CheckRecordLSet(const Operand& target, const SavedOperand& value) {
    if (typeCodeOf(target.type) != TypeCode::Record) return true;
    if (typeCodeOf(value.operand.type) != TypeCode::Record) {
        compiler.errors.RaiseError(Message::ParameterTypeMismatch, 1,
                                   compiler.instance.Text(Message::StatementWord), "LSet");
        return false;
    }
    TypeDescriptor* into = descriptorFromTypeHandle(compiler.instance, typeHandleOf(target.type));
    TypeDescriptor* from = descriptorFromTypeHandle(compiler.instance, typeHandleOf(value.operand.type));
    compiler.image.RegisterRecordType(*into);
    compiler.image.RegisterRecordType(*from);
    if ((into->memberFlags | from->memberFlags) & 3) {
        compiler.errors.RaiseError(Message::RecordLSetWithString);
        return false;
    }
    return true;
}

ORX_DATATYPE Assignments::SmallerRecord(ORX_DATATYPE one, ORX_DATATYPE other) const {
    auto sizeOf = [this](ORX_DATATYPE type) {
        return descriptorFromTypeHandle(compiler.instance, typeHandleOf(type))->size.packed;
    };
    return sizeOf(one) < sizeOf(other) ? one : other;
}

int16_t Assignments::EmitAssignment(Operand& target, SavedOperand& value, bool isSet, AssignmentMode mode) {
    ORX_DATATYPE valueType = compiler.operands.ValueType(value.operand);
    if (!isSet && valueType == ORX_DATATYPE_CLASS) {
        compiler.errors.RaiseError(Message::IllegalObjectAssignment);
        return Message::AlreadyReported;
    }
    AccessChain chain = compiler.access.BuildAccessChain(target.path);
    chain.MarkAddressOnly();
    const char* targetName = target.path->name;
    bool copiesRecord = mode == AssignmentMode::RecordLSet && typeCodeOf(chain.type) == TypeCode::Record;
    if (copiesRecord) chain.type = value.operand.type = SmallerRecord(chain.type, valueType);
    target.flags &= uint16_t(~operandName);
    if (target.path->symbol->kind == SymbolKind::Constant) {
        compiler.errors.RaiseError(Message::AssignmentToConstant);
        return Message::AlreadyReported;
    }
    if ((chain.assignedType | valueType) & ORX_DATATYPE_ARRAY) {
        bool isValue = !(chain.assignedType & ORX_DATATYPE_ARRAY);
        const char* name = isValue && value.operand.path ? value.operand.path->name : targetName;
        compiler.errors.RaiseError(Message::MissingSubscripts, name);
        return Message::AlreadyReported;
    }
    AccessEntry& last = chain.Last();
    if (isPut(last.part->member)) {
        last.part->assignedValue = &value;
        int16_t error = compiler.access.EmitAccessChain(chain, target);
        if (!error && !compiler.access.EmitAccessPart(chain, chain.last, false, target))
            compiler.calls.PasteArgumentCopies(
                last);  // a property without an object was called with the chain
        return error;
    }
    return StoreInto(chain, target, value, isSet);
}

bool Assignments::CheckStore(const AccessChain& chain, bool isSet) {
    const auto& variable = *static_cast<const VariableSymbol*>(chain.entries[0].part->symbol);
    TypeCode code = typeCodeOf(chain.type);
    int16_t error = 0;
    if ((variable.flags & variableMe) && !chain.last)
        error = Message::MeCannotBeWritten;
    else if (isObjectType(code) && hasClassFlag(compiler.instance, chain.type, classNoSet))
        error = Message::SetNotSupported;
    else if (isSet && !isObjectType(code) && code != TypeCode::Variant)
        error = Message::ObjectRequired;
    if (error) compiler.errors.RaiseError(error);
    return !error;
}

int16_t Assignments::StoreInto(AccessChain& chain, Operand& target, SavedOperand& value, bool isSet) {
    const AccessEntry& last = chain.Last();
    bool isLateBound = last.part->flags & partLateBound;
    ORX_DATATYPE type = isLateBound ? ORX_DATATYPE_VARIANT : chain.type;
    TypeCode code = typeCodeOf(type);
    if (!isLateBound && !CheckStore(chain, isSet)) return Message::AlreadyReported;
    Operand& given = value.operand;
    compiler.operands.EmitSaved(value, code == TypeCode::FixedString ? ORX_DATATYPE_STRING : type);
    if (int16_t error = compiler.access.EmitAccessChain(chain, target)) return error;
    if (isLateBound) {
        compiler.lateBound.EmitDynBindStore(last, isSet);
        return 0;
    }
    if (isObjectType(code)) {
        compiler.variables.EmitStore(type);
        return 0;
    }
    bool locked = compiler.variables.EmitLockPair(target, given, 1);
    compiler.variables.EmitStore(type);
    compiler.variables.EmitUnlock(locked);
    return 0;
}

int16_t Assignments::CompileCallStatement(Operand& operand) {
    int16_t error = compiler.names.ResolveName(operand, resolveCall);
    if (error == Message::AlreadyReported) return error;
    if (error) {
        if (operand.path->next)
            compiler.errors.With(compiler.source.LaterProcedure(operand.path->name))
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

int16_t Assignments::EmitCallStatement(Operand& operand, ORX_DATATYPE& resultType) {
    AccessChain chain = compiler.access.BuildAccessChain(operand.path);
    NamePart& last = *chain.Last().part;
    operand.flags &= uint16_t(~operandName);
    ORX_DATATYPE suffix = std::exchange(last.declaredType, ORX_DATATYPE_VOID);
    if (last.flags & partLateBound) {
        int16_t error = compiler.access.EmitAccessChain(chain, operand);
        if (!error) compiler.lateBound.EmitDynBindCall(chain.Last());
        return error;
    }
    if (!last.member) {
        compiler.errors.With("'" + std::string(last.name) + "' is no Sub")
            .RaiseError(Message::IllegalFunctionCall);
        return Message::AlreadyReported;
    }
    if (suffix && suffix != chain.type && suffix != ORX_DATATYPE_VOID)
        compiler.errors.RaiseError(Message::FunctionTypeConflict, last.name);
    resultType = chain.type;
    return compiler.access.EmitChainValue(chain, operand);
}

// Its value, so that the procedure can't change a variable in it.
SavedOperand* Assignments::ParenthesisedValue(SavedOperand& argument) {
    Operand& operand = argument.operand;
    TypeCode code = typeCodeOf(operand.type);
    int16_t error = operand.type & ORX_DATATYPE_ARRAY ? Message::ArrayInExpression
                    : code == TypeCode::Record        ? Message::RecordInExpression
                                                      : 0;
    if (error) {
        compiler.errors.RaiseErrorOnce(error);
        return compiler.operands.MakeIntegerArgument(1);
    }
    if (!operand.Is(operandName)) return &argument;
    operand.flags &= uint16_t(~operandArgument);
    if (int16_t unbound = compiler.names.ResolveName(operand, resolveDeclare)) {
        if (unbound != Message::AlreadyReported) compiler.errors.RaiseErrorOnce(unbound, operand.path->name);
        return compiler.operands.MakeIntegerArgument(1);
    }
    compiler.access.LoadNameOperand(operand);
    SavedOperand* saved = compiler.operands.MakeArgument(operand);
    saved->name = argument.name;
    saved->flags = argument.flags;
    return saved;
}

bool Assignments::AttachParenthesisedArgument(Operand& operand, ArgumentList* further) {
    if (!operand.Is(operandName)) return false;
    NamePart& last = NameResolver::LastPart(*operand.path);
    if (!last.arguments) {
        last.arguments = further;
        return true;
    }
    // With this flag, parentheses hold all the arguments.
    bool holdsAll = compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES);
    if (holdsAll && !further) return true;
    bool holdsOne = last.arguments->item && !last.arguments->next;
    // What stands before the first comma counts as left out; the parenthesis takes its place.
    ArgumentList* place = further;
    while (place && place->next) place = place->next;
    bool isPartOfArgument = place && place->item->argumentType != missingArgument;  // f (a) - b
    if (holdsAll || !holdsOne || isPartOfArgument) {
        compiler.errors.With("a statement's arguments stand without parentheses")
            .RaiseError(Message::SyntaxError);
        return false;
    }
    SavedOperand* first = ParenthesisedValue(*last.arguments->item);
    if (place) {
        place->item = first;
        last.arguments = further;
    } else {
        last.arguments = compiler.operands.NewArgumentCell(first, nullptr);
    }
    return true;
}
