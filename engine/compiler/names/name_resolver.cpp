#include "compiler/names/name_resolver.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "platform/letter_case.h"

namespace {

ORX_DATATYPE ElementType(ORX_DATATYPE type) {
    return type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC);
}

bool HasArguments(const orxNamePart& part) {
    return part.arguments != nullptr;
}

// What the part yields, with its subscripts applied.
ORX_DATATYPE TypeOf(const orxNamePart& part) {
    ORX_DATATYPE type = part.member ? part.member->resultType : part.symbol->type & ~ORX_DATATYPE_OPTIONAL;
    bool isElement = (type & ORX_DATATYPE_ARRAY) && !part.member && HasArguments(part);
    return isElement ? ElementType(type) : type;
}

}  // namespace

struct orxNameResolver::Request {
    orxOperand& operand;
    uint16_t mode;
    ORX_DATATYPE valueType = 0;
    orxSymbol* first = nullptr;  // what the first name denotes, if that was looked up already

    bool IsTarget() const { return mode & orxResolveTarget; }
    bool IsCall() const { return mode & orxResolveCall; }
    bool WantsObject() const { return operand.Is(orxOperandObject); }
};

orxNamePart* orxNameResolver::NewNamePart(const char* name) {
    orxNamePart* part = compiler.arena.New<orxNamePart>();
    part->name = name;
    return part;
}

orxNamePart& orxNameResolver::LastPart(orxNamePart& first) {
    orxNamePart* part = &first;
    while (part->next) part = part->next;
    return *part;
}

orxArgumentList* orxNameResolver::CopyArgumentList(const orxArgumentList* list) {
    if (!list) return nullptr;
    orxSavedOperand* argument = nullptr;
    if (list->item) {
        argument = compiler.arena.New<orxSavedOperand>(*list->item);
        if (argument->operand.Is(orxOperandName))
            argument->operand.path = CopyNameChain(argument->operand.path);
    }
    return compiler.operands.NewArgumentCell(argument, CopyArgumentList(list->next));
}

orxNamePart* orxNameResolver::CopyNameChain(const orxNamePart* first) {
    if (!first) return nullptr;
    orxNamePart* part = compiler.arena.New<orxNamePart>(*first);
    part->arguments = CopyArgumentList(first->arguments);
    part->next = CopyNameChain(first->next);
    return part;
}

bool orxNameResolver::IsObjectPart(const orxNamePart& part) const {
    if (part.flags & orxPartLateBound || !part.symbol) return false;
    ORX_DATATYPE type = TypeOf(part);
    return orxIsSingleObject(type) && orxTypeHandleOf(type) != 0;
}

int16_t orxNameResolver::ResolveName(orxOperand& operand, uint16_t mode, ORX_DATATYPE valueType) {
    Request request{operand, mode, valueType};
    return Resolve(request);
}

int16_t orxNameResolver::ResolveValueName(orxOperand& operand) {
    Request request{operand, orxResolveDeclare};
    request.first = FoldConstantName(operand);
    return operand.Is(orxOperandName) ? Resolve(request) : int16_t{0};
}

int16_t orxNameResolver::Resolve(Request& request) {
    orxOperand& operand = request.operand;
    operand.flags &= uint16_t(~orxOperandLateBound);
    if (int16_t error = BindFirst(request)) return error;
    NoteLock(operand);
    orxNamePart* part = operand.path;
    for (; part->next; part = part->next) {
        ORX_DATATYPE owner = TypeOf(*part);
        int16_t error = orxIsSingleObject(owner) ? BindMember(request, *part, *part->next, owner)
                                                 : BindField(*part, *part->next, owner);
        if (error) return error;
        if (part->next->flags & orxPartLateBound) {
            operand.flags |= orxOperandLateBound;
            operand.type = ORX_DATATYPE_VARIANT;
            return 0;
        }
        if (int16_t wrong = CheckArguments(*part->next, TypeOf(*part->next), false)) return wrong;
        AddDefaultMember(request, *part->next, TypeOf(*part->next));
    }
    operand.type = TypeOf(*part);
    bool isReadOnly = part != operand.path && part->member && !part->member->IsPropertyPut();
    if (request.IsTarget() && request.WantsObject() && isReadOnly) {
        compiler.errors.RaiseErrorOnce(Message::SetNotSupported);
        return Message::AlreadyReported;
    }
    AdjustLock(operand, request.IsTarget());
    return 0;
}

// A Function's name is its result only where something is assigned to it; everywhere else it is a call.
orxSymbol* orxNameResolver::FindOtherThanResult(const Request& request, orxSymbol* symbol) {
    const orxNamePart& part = *request.operand.path;
    bool isAssigned = request.operand.Is(orxOperandSpecialTarget) ||
                      (request.IsTarget() && !part.next && !HasArguments(part));
    if (isAssigned && symbol->type != ORX_DATATYPE_VOID) return symbol;
    if (orxSymbol* own = compiler.instance.names->unitNames.Find(part.name)) return own;
    if (orxSymbol* temporary = FindRegisteredSymbol(part.name, compiler.instance)) return temporary;
    return FindBuiltinSymbol(part.name, compiler.instance);
}

// A name that is a member of an object which needs no mention gets that object in front.
orxSymbol* orxNameResolver::ResolveViaObject(Request& request, orxClass* type, const char* headName,
                                             orxSymbol* head) {
    const char* name = request.operand.path->name;
    for (orxClass* owner = type; owner; owner = owner->parent) {
        if (!owner->FindMember(name)) continue;
        orxNamePart* part = NewNamePart(headName);
        part->next = request.operand.path;
        request.operand.path = part;
        return head;
    }
    return nullptr;
}

orxSymbol* orxNameResolver::FindFirst(Request& request, int16_t& error) {
    // The flag that gives libraries empty texts also asks the own object before everything else.
    bool ownMembersFirst = compiler.instance.HasFlag(ORX_INSTANCE_EMPTY_TEXT);
    orxNamePart& part = *request.operand.path;
    orxSymbol* me = compiler.moduleClass ? LookupSymbol("me", compiler.instance, orxAskHost::No) : nullptr;
    if (me && ownMembersFirst && HasArguments(part))
        if (orxSymbol* found = ResolveViaObject(request, compiler.moduleClass, "me", me)) return found;
    orxSymbol* symbol = request.first ? request.first : LookupSymbol(part.name, compiler.instance);
    bool isValue = !request.IsCall() && !HasArguments(part);
    if (symbol && symbol->kind == orxSymbolKind::Procedure && isValue &&
        compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES)) {
        error = Message::UndefinedVariable;
        if (request.mode & orxResolveDeclare) {
            compiler.errors.RaiseError(Message::UndefinedVariable, part.name);
            error = Message::AlreadyReported;
        }
        return nullptr;
    }
    if (symbol && symbol->kind == orxSymbolKind::FunctionResult)
        symbol = FindOtherThanResult(request, symbol);
    if (!symbol && me) symbol = ResolveViaObject(request, compiler.moduleClass, "me", me);
    orxVariableSymbol* defaultVariable = compiler.instance.names->defaultVariable;
    if (!symbol && defaultVariable)
        symbol = ResolveViaObject(request, compiler.instance.names->defaultVariableClass,
                                  defaultVariable->name.c_str(), defaultVariable);
    if (symbol) return symbol;
    if (!(request.mode & orxResolveDeclare)) {
        error = Message::UndefinedVariable;
        return nullptr;
    }
    if (part.next || HasArguments(part)) {
        compiler.errors.With(compiler.advice.AboutUnknownName(part.name))
            .RaiseError(Message::UndefinedVariable, part.name);
    } else {
        symbol = compiler.declarations.DeclareImplicit(part.name, part.declaredType);
    }
    if (!symbol) error = Message::AlreadyReported;
    return symbol;
}

int16_t orxNameResolver::BindFirst(Request& request) {
    int16_t error = 0;
    orxSymbol* symbol = FindFirst(request, error);
    if (!symbol) return error;
    orxNamePart& part = *request.operand.path;
    part.symbol = symbol;
    part.member = nullptr;
    if (symbol->kind == orxSymbolKind::Procedure)
        if (int16_t unfit = ChooseProcedure(request, part, *symbol)) return unfit;
    CheckTypeSuffix(part, part.member ? part.member->resultType : symbol->type);
    auto& variable = *static_cast<orxVariableSymbol*>(symbol);
    if (symbol->kind != orxSymbolKind::Type) {
        if ((variable.flags & orxVariableMe) && symbol->type == ORX_DATATYPE_VOID) {
            compiler.errors.RaiseError(Message::InvalidObjectReference);
            return Message::AlreadyReported;
        }
        if (symbol->kind != orxSymbolKind::Procedure) compiler.variables.UseVariable(variable);
    }
    bool notesObject = symbol->kind == orxSymbolKind::Parameter
                           ? orxIsSingleObject(symbol->type)
                           : orxTypeCodeOf(symbol->type) == orxTypeCode::Handle;
    if (notesObject) compiler.storage.NoteTemporary();
    ORX_DATATYPE type = part.member ? part.member->resultType : symbol->type;
    // Arguments behind an object go to its default member.
    if (HasArguments(part) && !part.member && orxIsSingleObject(type)) {
        orxNamePart* member = NewNamePart("");
        member->arguments = part.arguments;
        member->next = part.next;
        part.arguments = nullptr;
        part.next = member;
    } else if (int16_t wrong = CheckArguments(part, type, true)) {
        return wrong;
    }
    AddDefaultMember(request, part, TypeOf(part));
    return 0;
}

int16_t orxNameResolver::CheckArguments(orxNamePart& part, ORX_DATATYPE type, bool isFirst) {
    if (part.member) return 0;
    bool isArray = (isFirst ? part.symbol->type : type | part.symbol->type) & ORX_DATATYPE_ARRAY;
    int16_t error = 0;
    if (HasArguments(part) && !isArray && part.symbol->kind != orxSymbolKind::Type)
        error = Message::UnknownArrayOrFunction;
    if (!HasArguments(part) && isArray && part.next) error = Message::ElementNotDefined;
    if (!error) return 0;
    compiler.errors.RaiseError(error, part.name);
    return Message::AlreadyReported;
}

int16_t orxNameResolver::ChooseProcedure(Request& request, orxNamePart& part, orxSymbol& symbol) {
    bool dropsResult = request.IsCall() && !part.next;
    orxOverloadQuery query{dropsResult ? ORX_DATATYPE_VOID : part.declaredType, part.arguments,
                           uint16_t(orxInvokeKind::Method) | uint16_t(orxInvokeKind::PropertyGet)};
    orxOverloadError error;
    auto& procedure = static_cast<orxProcedureSymbol&>(symbol);
    orxOverloadChoice choice = compiler.overloads.ChooseOverload(procedure.overloads.get(), query, error);
    if (!choice.procedure) {
        compiler.errors.RaiseErrorOnce(error.code ? error.code : Message::UnknownArrayOrFunction,
                                       error.code ? error.name : part.name);
        return Message::AlreadyReported;
    }
    part.member = choice.procedure;
    part.arguments = choice.arguments;
    compiler.CheckEnabled(choice.procedure->keywordId);
    return 0;
}

bool orxNameResolver::CheckTypeSuffix(orxNamePart& part, ORX_DATATYPE found) {
    orxTypeCode wanted = orxTypeCodeOf(part.declaredType), given = orxTypeCodeOf(found);
    if (!part.declaredType || part.declaredType == ORX_DATATYPE_VOID || wanted == given) return true;
    if (wanted == orxTypeCode::String && given == orxTypeCode::FixedString) return true;
    int16_t error = part.symbol->kind == orxSymbolKind::Procedure        ? Message::InvalidReturnType
                    : part.symbol->kind == orxSymbolKind::FunctionResult ? Message::FunctionTypeConflict
                                                                         : Message::VariableTypeConflict;
    compiler.errors.RaiseError(error, part.name);
    part.declaredType = 0;
    return false;
}

void orxNameResolver::AddDefaultMember(const Request& request, orxNamePart& part, ORX_DATATYPE type) {
    constexpr uint16_t keepsObject = orxOperandObject | orxOperandArgument | orxOperandSpecialTarget;
    if (part.next || request.operand.Is(keepsObject) || request.IsCall() || !orxIsSingleObject(type)) return;
    if (!part.name[0] && !HasArguments(part)) return;
    if (HasClassFlag(compiler.instance, type, orxClassOperators)) return;
    part.next = NewNamePart("");
}

int16_t orxNameResolver::BindField(orxNamePart& previous, orxNamePart& part, ORX_DATATYPE owner) {
    orxTypeDescriptor* record = owner & ORX_DATATYPE_STRUCTURE
                                    ? DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(owner))
                                    : nullptr;
    if (!record) {
        compiler.errors.RaiseErrorOnce(Message::NotARecordType, compiler.calls.NameInMessages(previous.name));
        return Message::AlreadyReported;
    }
    part.symbol = record->members.Find(part.name);
    part.member = nullptr;
    if (part.symbol) return 0;
    if (!compiler.errors.Failed())
        compiler.errors.With(ErrorAdvice::FieldsOf(record->members))
            .RaiseErrorOnce(Message::NotARecordField, part.name);
    return Message::AlreadyReported;
}

int16_t orxNameResolver::BindMember(Request& request, orxNamePart& previous, orxNamePart& part,
                                    ORX_DATATYPE owner) {
    previous.flags |= orxPartNotNothing;
    orxClass* type = ClassFromType(compiler.instance, owner);
    if (!type) {
        compiler.errors.RaiseErrorOnce(Message::NotARecordType, compiler.calls.NameInMessages(previous.name));
        return Message::AlreadyReported;
    }
    orxOverloadError error;
    part.member = nullptr;
    if (!ResolveMember(request, *type, part, error)) {
        if (!(type->classFlags & orxClassUnknownMembers)) return ReportMember(request, part, *type, error);
        part.flags |= orxPartLateBound;
        return 0;
    }
    if (part.member->flags & orxProcedureObsolete) {
        if (part.name[0])
            compiler.errors.RaiseError(Message::MemberIsObsolete, part.name, type->name);
        else
            compiler.errors.RaiseError(Message::DefaultMemberIsObsolete, type->name);
    }
    if (part.member->flags & orxProcedureHasKeyword) compiler.CheckEnabled(part.member->keywordId);
    return 0;
}

int16_t orxNameResolver::ReportMember(const Request& request, const orxNamePart& part, const orxClass& type,
                                      const orxOverloadError& error) {
    if (error.code)
        compiler.errors.RaiseErrorOnce(error.code, error.name[0] ? error.name : part.name);
    else if (request.operand.Is(orxOperandSpecialTarget))
        compiler.errors.RaiseErrorOnce(request.operand.Is(orxOperandUnaryMember)
                                           ? Message::OperationNotSupportedForType
                                           : Message::OperationNotSupportedForTypes);
    else if (!part.name[0])
        compiler.errors.RaiseErrorOnce(Message::NoDefaultMember, type.name);
    else
        compiler.errors.RaiseErrorOnce(Message::NotAClassMember, part.name, type.name);
    return Message::AlreadyReported;
}

bool orxNameResolver::ResolveMember(Request& request, orxClass& type, orxNamePart& part,
                                    orxOverloadError& error) {
    constexpr uint16_t method = uint16_t(orxInvokeKind::Method), get = uint16_t(orxInvokeKind::PropertyGet);
    bool isLast = !part.next, isPut = request.IsTarget() && isLast;
    bool separates = compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES);
    uint16_t readKinds = !separates || part.name[0] == '.' ? method | get : HasArguments(part) ? method : get;
    uint16_t putKind =
        uint16_t(request.WantsObject() ? orxInvokeKind::PropertyPutReference : orxInvokeKind::PropertySet);

    struct Found {
        orxProcedureSymbol* symbol = nullptr;
        orxOverloadChoice choice;
    };
    // The nearest class wins ties.
    auto search = [&](uint16_t kinds, orxArgumentList* arguments, bool askHost) {
        orxOverloadQuery query{request.IsCall() && isLast ? ORX_DATATYPE_VOID : part.declaredType, arguments,
                               kinds, (part.flags & orxPartMemberMark) != 0,
                               isPut ? request.valueType : ORX_DATATYPE_NONE};
        Found best;
        for (orxClass* owner = &type; owner; owner = owner->parent) {
            orxProcedureSymbol* member =
                askHost ? owner->FindMember(part.name) : owner->FindRegisteredMember(part.name);
            if (!member) continue;
            orxOverloadChoice choice =
                compiler.overloads.ChooseOverload(member->overloads.get(), query, error);
            if (choice.procedure && (!best.symbol || choice.score > best.choice.score))
                best = {member, choice};
        }
        return best;
    };
    auto throughDefaultMember = [&](const Found& found) {
        ORX_DATATYPE result = found.choice.procedure->resultType;
        return orxIsSingleObject(result) && !HasClassFlag(compiler.instance, result, orxClassOperators);
    };

    Found found = search(isPut ? putKind : readKinds, part.arguments, true);
    if (!found.choice.fullMatch && ((isLast && part.name[0]) || (isPut && HasArguments(part)))) {
        // obj.Child = 5 assigns to what obj.Child yields.
        Found direct = search(readKinds, part.arguments, false);
        if (direct.choice.fullMatch && isPut && (request.WantsObject() || throughDefaultMember(direct))) {
            found = direct;
            if (!request.WantsObject()) part.next = NewNamePart("");
        }
    }
    if (!found.choice.fullMatch && part.name[0] && HasArguments(part)) {
        Found plain = search(separates ? get : uint16_t(method | get), nullptr, false);
        if (plain.choice.fullMatch && throughDefaultMember(plain)) {
            found = plain;
            orxNamePart* member = NewNamePart("");
            member->arguments = part.arguments;
            member->next = part.next;
            part.next = member;
        }
    }
    if (!found.symbol) return false;
    part.symbol = found.symbol;
    part.member = found.choice.procedure;
    part.arguments = found.choice.arguments;
    return true;
}

void orxNameResolver::NoteLock(orxOperand& operand) {
    const orxSymbol& first = *operand.path->symbol;
    if (first.kind != orxSymbolKind::Variable && first.kind != orxSymbolKind::Parameter) return;
    operand.lockId = orxVariableCode::LockIdOf(static_cast<const orxVariableSymbol&>(first));
    if (operand.lockId == orxLockNone) return;
    operand.flags |= orxOperandNeedsLock;
    operand.lockLevel = orxVariableCode::LockLevelOf(first.type);
}

// A field of a record is locked by its own type, an object by the variable that holds it.
void orxNameResolver::AdjustLock(orxOperand& operand, bool isTarget) {
    if (!operand.Is(orxOperandNeedsLock) || orxIsSingleObject(operand.path->symbol->type)) return;
    operand.lockLevel = orxVariableCode::LockLevelOf(operand.type);
    if (isTarget && operand.lockLevel == 2) operand.lockLevel = 1;
}

orxSymbol* orxNameResolver::FoldConstantName(orxOperand& operand) {
    if (!operand.Is(orxOperandName) || operand.path->next || HasArguments(*operand.path)) return nullptr;
    const char* name = operand.path->name;
    orxSymbol* symbol = LookupSymbol(name, compiler.instance);
    if (!symbol) {
        bool isTrue = platform::equalNoCase(name, "true");
        if (!isTrue && !platform::equalNoCase(name, "false")) return nullptr;
        orxOperand value;
        compiler.operands.MakeIntegerOperand(value, isTrue ? -1 : 0);
        symbol = compiler.declarations.DeclareConstant(name, orxStorageKind::Module, 0, value);
    }
    if (symbol && symbol->kind == orxSymbolKind::Constant) compiler.variables.SymbolOperand(operand, *symbol);
    return symbol;
}

void orxNameResolver::BindConstantName(orxOperand& result, const char* name) {
    orxSymbol* symbol = LookupSymbol(name, compiler.instance);
    if (symbol && symbol->kind == orxSymbolKind::Constant) {
        compiler.variables.SymbolOperand(result, *symbol);
        return;
    }
    compiler.operands.MakeErrorOperand(result);
    compiler.errors.RaiseError(symbol ? Message::ValueNotConstant : Message::UndefinedVariable, name);
}
