/*
 * Binds dotted names to symbols and members, part by part. Resolve binds the first part by symbol
 * lookup and each later one against the type that the part before it yields, and stores the result
 * in the parts themselves. On the way the chain can grow: "me" or the default variable goes in
 * front, and parts with an empty name are inserted for default members. Methods that return
 * int16_t give 0 for success, and AlreadyReported when the message has been raised. Names of
 * constants are turned into values instead.
 */
#include "compiler/names/name_resolver.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "platform/letter_case.h"

namespace {

ORX_DATATYPE elementType(ORX_DATATYPE type) {
    return type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC);
}

bool hasArguments(const NamePart& part) {
    return part.arguments != nullptr;
}

// What the part yields, with its subscripts applied.
ORX_DATATYPE typeOf(const NamePart& part) {
    ORX_DATATYPE type = part.member ? part.member->resultType : part.symbol->type & ~ORX_DATATYPE_OPTIONAL;
    // Arguments of a procedure belong to its call and are no subscripts. So f(1) for a function
    // that returns an array is still the whole array, while a(1) for an array variable is one
    // element.
    bool isElement = (type & ORX_DATATYPE_ARRAY) && !part.member && hasArguments(part);
    return isElement ? elementType(type) : type;
}

}  // namespace

struct NameResolver::Request {
    Operand& operand;
    uint16_t mode;
    // Counts only when the last part is chosen as the target of an assignment, to select among the
    // forms that can be set.
    ORX_DATATYPE valueType = 0;
    Symbol* first = nullptr;  // what the first name denotes, if that was looked up already

    bool IsTarget() const { return mode & resolveTarget; }
    bool IsCall() const { return mode & resolveCall; }
    bool WantsObject() const { return operand.Is(operandObject); }
};

// The part lives in the arena, so nobody deletes it. Only the pointer to the name is kept, and the
// text must live as long as the part.
NamePart* NameResolver::NewNamePart(const char* name) {
    NamePart* part = compiler.arena.New<NamePart>();
    part->name = name;
    return part;
}

bool NameResolver::IsOfHost(const NamePart& bound) {
    bool isVariable = bound.symbol && bound.symbol->kind == SymbolKind::Variable && !bound.next;
    return isVariable && static_cast<const VariableSymbol*>(bound.symbol)->flags & variableRegistered;
}

NamePart& NameResolver::LastPart(NamePart& first) {
    NamePart* part = &first;
    while (part->next) part = part->next;
    return *part;
}

// Binding writes into the parts, so a list that is resolved twice needs its own cells, arguments
// and name chains. The code fragments of the arguments still share their bytes. A cell without
// item is copied as such, which keeps empty parentheses apart from none.
ArgumentList* NameResolver::CopyArgumentList(const ArgumentList* list) {
    if (!list) return nullptr;
    SavedOperand* argument = nullptr;
    if (list->item) {
        argument = compiler.arena.New<SavedOperand>(*list->item);
        if (argument->operand.Is(operandName)) argument->operand.path = CopyNameChain(argument->operand.path);
    }
    return compiler.operands.NewArgumentCell(argument, CopyArgumentList(list->next));
}

// The copy starts with the bindings of the original, and its assignedValue points to the same
// operand.
NamePart* NameResolver::CopyNameChain(const NamePart* first) {
    if (!first) return nullptr;
    NamePart* part = compiler.arena.New<NamePart>(*first);
    part->arguments = CopyArgumentList(first->arguments);
    part->next = CopyNameChain(first->next);
    return part;
}

bool NameResolver::IsObjectPart(const NamePart& part) const {
    // Has to come before typeOf, which reads the symbol.
    if (part.flags & partLateBound || !part.symbol) return false;
    ORX_DATATYPE type = typeOf(part);
    return isSingleObject(type) && typeHandleOf(type) != 0;
}

int16_t NameResolver::ResolveName(Operand& operand, uint16_t mode, ORX_DATATYPE valueType) {
    Request request{operand, mode, valueType};
    return Resolve(request);
}

// If FoldConstantName made the operand a value, it is no longer a name and nothing is left to
// resolve. Otherwise the symbol it found is handed on in `first`, which saves a second lookup.
int16_t NameResolver::ResolveValueName(Operand& operand) {
    Request request{operand, resolveDeclare};
    request.first = FoldConstantName(operand);
    return operand.Is(operandName) ? Resolve(request) : int16_t{0};
}

int16_t NameResolver::Resolve(Request& request) {
    Operand& operand = request.operand;
    // The result of an earlier run on the same operand must not survive.
    operand.flags &= uint16_t(~operandLateBound);
    if (int16_t error = BindFirst(request)) return error;
    // Has to follow BindFirst, which sets the symbol and may put another part in front. The path
    // is read afterwards for the same reason.
    NoteLock(operand);
    NamePart* part = operand.path;
    // Each round binds part->next and may insert a part behind it. When x = obj.Child gets an
    // empty part for the default member, the next round binds that one too.
    for (; part->next; part = part->next) {
        ORX_DATATYPE owner = typeOf(*part);
        int16_t error = isSingleObject(owner) ? BindMember(request, *part, *part->next, owner)
                                              : BindField(*part, *part->next, owner);
        if (error) return error;
        // The compiler doesn't know what a late-bound member yields, so the parts behind it stay
        // unbound and the whole expression counts as a Variant.
        if (part->next->flags & partLateBound) {
            operand.flags |= operandLateBound;
            operand.type = ORX_DATATYPE_VARIANT;
            return 0;
        }
        if (int16_t wrong = CheckArguments(*part->next, typeOf(*part->next), false)) return wrong;
        AddDefaultMember(request, *part->next, typeOf(*part->next));
    }
    operand.type = typeOf(*part);
    // ResolveMember accepts a member that can only be read as the target of a Set, so the refusal
    // has to happen here. The first part of the chain is exempt.
    bool isReadOnly = part != operand.path && part->member && !part->member->IsPropertyPut();
    if (request.IsTarget() && request.WantsObject() && isReadOnly) {
        compiler.errors.RaiseErrorOnce(Message::SetNotSupported);
        return Message::AlreadyReported;
    }
    AdjustLock(operand, request.IsTarget());
    return 0;
}

// A Function's name is its result only where something is assigned to it; everywhere else it is a call.
Symbol* NameResolver::FindOtherThanResult(const Request& request, Symbol* symbol) {
    const NamePart& part = *request.operand.path;
    // Inside F, the target F alone means the result, whereas F(2) = 1 or F.Size = 1 goes on to
    // look for the function. A result of type VOID can't be assigned and is passed over as well.
    bool isAssigned =
        request.operand.Is(operandSpecialTarget) || (request.IsTarget() && !part.next && !hasArguments(part));
    if (isAssigned && symbol->type != ORX_DATATYPE_VOID) return symbol;
    // The tables are asked one by one, because lookupSymbol has just returned the function's
    // result for this name.
    if (Symbol* own = compiler.instance.names->unitNames.Find(part.name)) return own;
    if (Symbol* temporary = findRegisteredSymbol(part.name, compiler.instance)) return temporary;
    return findBuiltinSymbol(part.name, compiler.instance);
}

// A name that is a member of an object which needs no mention gets that object in front.
Symbol* NameResolver::ResolveViaObject(Request& request, HostClass* type, const char* headName,
                                       Symbol* head) {
    const char* name = request.operand.path->name;
    // Only the name counts here; BindMember checks later whether the member fits the arguments. A
    // null type finds nothing and leaves the chain as it is.
    for (HostClass* owner = type; owner; owner = owner->parent) {
        if (!owner->FindMember(name)) continue;
        // For a member Size of the module's class, "Size" turns into "me.Size". The symbol
        // returned is that of the new head, which BindFirst then binds.
        NamePart* part = NewNamePart(headName);
        part->next = request.operand.path;
        request.operand.path = part;
        return head;
    }
    return nullptr;
}

Symbol* NameResolver::FindFirst(Request& request, int16_t& error) {
    // The flag that gives libraries empty texts also asks the own object before everything else.
    bool ownMembersFirst = compiler.instance.HasFlag(ORX_INSTANCE_EMPTY_TEXT);
    NamePart& part = *request.operand.path;
    Symbol* me = compiler.moduleClass ? lookupSymbol("me", compiler.instance, AskHost::No) : nullptr;
    if (me && ownMembersFirst && hasArguments(part))
        if (Symbol* found = ResolveViaObject(request, compiler.moduleClass, "me", me)) return found;
    Symbol* symbol = request.first ? request.first : lookupSymbol(part.name, compiler.instance);
    bool isValue = !request.IsCall() && !hasArguments(part);
    // Under this flag a function needs its parentheses to be called: x = F is an undefined
    // variable, while x = F() passes, and so does a call statement.
    if (symbol && symbol->kind == SymbolKind::Procedure && isValue &&
        compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES)) {
        error = Message::UndefinedVariable;
        if (request.mode & resolveDeclare) {
            compiler.errors.RaiseError(Message::UndefinedVariable, part.name);
            error = Message::AlreadyReported;
        }
        return nullptr;
    }
    if (symbol && symbol->kind == SymbolKind::FunctionResult) symbol = FindOtherThanResult(request, symbol);
    if (!symbol && me) symbol = ResolveViaObject(request, compiler.moduleClass, "me", me);
    VariableSymbol* defaultVariable = compiler.instance.names->defaultVariable;
    if (!symbol && defaultVariable)
        symbol = ResolveViaObject(request, compiler.instance.names->defaultVariableClass,
                                  defaultVariable->name.c_str(), defaultVariable);
    if (symbol) return symbol;
    // Without resolveDeclare the name is only tried: the caller gets the bare error code and no
    // message is raised.
    if (!(request.mode & resolveDeclare)) {
        error = Message::UndefinedVariable;
        return nullptr;
    }
    // Only a plain name can be declared on the spot. An unknown x becomes a variable, but x(1) or
    // x.y is reported as undefined.
    if (part.next || hasArguments(part)) {
        compiler.errors.With(compiler.source.LaterProcedure(part.name))
            .RaiseError(Message::UndefinedVariable, part.name);
    } else {
        symbol = compiler.declarations.DeclareImplicit(part.name, part.declaredType);
    }
    if (!symbol) error = Message::AlreadyReported;
    return symbol;
}

int16_t NameResolver::BindFirst(Request& request) {
    int16_t error = 0;
    Symbol* symbol = FindFirst(request, error);
    if (!symbol) return error;
    // Read after FindFirst, which may have put a new part in front.
    NamePart& part = *request.operand.path;
    part.symbol = symbol;
    // A member left from an earlier binding would win over the symbol in typeOf.
    part.member = nullptr;
    if (symbol->kind == SymbolKind::Procedure)
        if (int16_t unfit = ChooseProcedure(request, part, *symbol)) return unfit;
    CheckTypeSuffix(part, part.member ? part.member->resultType : symbol->type);
    auto& variable = *static_cast<VariableSymbol*>(symbol);
    if (symbol->kind != SymbolKind::Type) {
        if ((variable.flags & variableMe) && symbol->type == ORX_DATATYPE_VOID) {
            compiler.errors.RaiseError(Message::InvalidObjectReference);
            return Message::AlreadyReported;
        }
        if (symbol->kind != SymbolKind::Procedure) compiler.variables.UseVariable(variable);
    }
    bool notesObject = symbol->kind == SymbolKind::Parameter ? isSingleObject(symbol->type)
                                                             : typeCodeOf(symbol->type) == TypeCode::Handle;
    if (notesObject) compiler.storage.NoteTemporary();
    ORX_DATATYPE type = part.member ? part.member->resultType : symbol->type;
    // Arguments behind an object go to its default member.
    if (hasArguments(part) && !part.member && isSingleObject(type)) {
        // obj(3).Name turns into three parts: obj, an empty name with the argument 3, and Name.
        // The object itself must lose its arguments, or they would be applied twice.
        NamePart* member = NewNamePart("");
        member->arguments = part.arguments;
        member->next = part.next;
        part.arguments = nullptr;
        part.next = member;
    } else if (int16_t wrong = CheckArguments(part, type, true)) {
        return wrong;
    }
    // Does nothing if a default member was put behind the part just above.
    AddDefaultMember(request, part, typeOf(part));
    return 0;
}

int16_t NameResolver::CheckArguments(NamePart& part, ORX_DATATYPE type, bool isFirst) {
    if (part.member) return 0;
    // The type of a later part comes with its subscripts applied, so r.list(2) has lost the array
    // bit. Adding the symbol's own type brings the bit back.
    bool isArray = (isFirst ? part.symbol->type : type | part.symbol->type) & ORX_DATATYPE_ARRAY;
    int16_t error = 0;
    if (hasArguments(part) && !isArray && part.symbol->kind != SymbolKind::Type)
        error = Message::UnknownArrayOrFunction;
    // A whole array may end the chain, but a further part needs one element: a.x is refused where
    // a(1).x is fine.
    if (!hasArguments(part) && isArray && part.next) error = Message::ElementNotDefined;
    if (!error) return 0;
    compiler.errors.RaiseError(error, part.name);
    return Message::AlreadyReported;
}

int16_t NameResolver::ChooseProcedure(Request& request, NamePart& part, Symbol& symbol) {
    // A call statement drops the result, so no result type is asked of the overloads. With a
    // further part behind it the result is used, and the type character counts again.
    bool dropsResult = request.IsCall() && !part.next;
    OverloadQuery query{dropsResult ? ORX_DATATYPE_VOID : part.declaredType, part.arguments,
                        uint16_t(InvokeKind::Method) | uint16_t(InvokeKind::PropertyGet)};
    OverloadError error;
    auto& procedure = static_cast<ProcedureSymbol&>(symbol);
    OverloadChoice choice = compiler.overloads.ChooseOverload(procedure.overloads.get(), query, error);
    if (!choice.procedure) {
        compiler.errors.RaiseErrorOnce(error.code ? error.code : Message::UnknownArrayOrFunction,
                                       error.code ? error.name : part.name);
        return Message::AlreadyReported;
    }
    part.member = choice.procedure;
    // The choice comes with its own argument list, which replaces the written one. Code that runs
    // later has to take the arguments from the part.
    part.arguments = choice.arguments;
    compiler.CheckEnabled(choice.procedure->keywordId);
    return 0;
}

bool NameResolver::CheckTypeSuffix(NamePart& part, ORX_DATATYPE found) {
    TypeCode wanted = typeCodeOf(part.declaredType), given = typeCodeOf(found);
    // Compares type codes only, so the array bit and the type handle don't matter.
    if (!part.declaredType || part.declaredType == ORX_DATATYPE_VOID || wanted == given) return true;
    if (wanted == TypeCode::String && given == TypeCode::FixedString) return true;
    int16_t error = part.symbol->kind == SymbolKind::Procedure        ? Message::InvalidReturnType
                    : part.symbol->kind == SymbolKind::FunctionResult ? Message::FunctionTypeConflict
                                                                      : Message::VariableTypeConflict;
    compiler.errors.RaiseError(error, part.name);
    // With the type character gone, a second check of this part passes and the message isn't
    // repeated. BindFirst goes on after the error.
    part.declaredType = 0;
    return false;
}

void NameResolver::AddDefaultMember(const Request& request, NamePart& part, ORX_DATATYPE type) {
    // In these uses the object itself is wanted. So x = obj reads the default member of obj, while
    // Set x = obj doesn't.
    constexpr uint16_t keepsObject = operandObject | operandArgument | operandSpecialTarget;
    if (part.next || request.operand.Is(keepsObject) || request.IsCall() || !isSingleObject(type)) return;
    // An empty part without arguments is a default member already. Without this stop, a default
    // member that yields an object of its own class would get another one behind it without end.
    if (!part.name[0] && !hasArguments(part)) return;
    if (hasClassFlag(compiler.instance, type, classOperators)) return;
    part.next = NewNamePart("");
}

int16_t NameResolver::RefuseMember(const NamePart& owner) {
    compiler.errors.RaiseErrorOnce(Message::NotARecordType, compiler.calls.NameInMessages(owner.name));
    return Message::AlreadyReported;
}

int16_t NameResolver::BindField(NamePart& previous, NamePart& part, ORX_DATATYPE owner) {
    // Only a type with the structure bit is looked up as a record. Any other leads to a message
    // about the part before the dot.
    TypeDescriptor* record = owner & ORX_DATATYPE_STRUCTURE
                                 ? descriptorFromTypeHandle(compiler.instance, typeHandleOf(owner))
                                 : nullptr;
    if (!record) return RefuseMember(previous);
    part.symbol = record->members.Find(part.name);
    part.member = nullptr;
    if (part.symbol) return 0;
    compiler.errors.RaiseErrorOnce(Message::NotARecordField, part.name);
    return Message::AlreadyReported;
}

int16_t NameResolver::BindMember(Request& request, NamePart& previous, NamePart& part, ORX_DATATYPE owner) {
    // Set before the lookup, so it holds for members found at run time too.
    previous.flags |= partNotNothing;
    HostClass* type = classFromType(compiler.instance, owner);
    if (!type) return RefuseMember(previous);
    OverloadError error;
    part.member = nullptr;
    if (!ResolveMember(request, *type, part, error)) {
        // The class may know such a name at run time, so the failure is no error here. The mark
        // makes Resolve stop at this part.
        if (!(type->classFlags & classUnknownMembers)) return ReportMember(request, part, *type, error);
        part.flags |= partLateBound;
        return 0;
    }
    // The message doesn't end the binding; the member stays chosen and 0 is returned.
    if (part.member->flags & procedureObsolete) {
        if (part.name[0])
            compiler.errors.RaiseError(Message::MemberIsObsolete, part.name, type->name);
        else
            compiler.errors.RaiseError(Message::DefaultMemberIsObsolete, type->name);
    }
    if (part.member->flags & procedureHasKeyword) compiler.CheckEnabled(part.member->keywordId);
    return 0;
}

// Looks at registered members only, up through the parent classes.
static bool hasMember(const HostClass& type, std::string_view name) {
    return type.FindRegisteredMember(name) || (type.parent && hasMember(*type.parent, name));
}

int16_t NameResolver::ReportMember(const Request& request, const NamePart& part, const HostClass& type,
                                   const OverloadError& error) {
    // The order runs from the most exact reason to the least. What reaches the last branch is a
    // name that exists in the class but not for this use, so the added text depends on whether it
    // was to be set or read.
    if (error.code)
        compiler.errors.RaiseErrorOnce(error.code, error.name[0] ? error.name : part.name);
    else if (request.operand.Is(operandSpecialTarget))
        compiler.errors.RaiseErrorOnce(request.operand.Is(operandUnaryMember)
                                           ? Message::OperationNotSupportedForType
                                           : Message::OperationNotSupportedForTypes);
    else if (!part.name[0])
        compiler.errors.RaiseErrorOnce(Message::NoDefaultMember, type.name);
    else if (!hasMember(type, part.name))
        compiler.errors.RaiseErrorOnce(Message::NotAClassMember, part.name, type.name);
    else
        compiler.errors.With(request.IsTarget() && !part.next ? "it can't be set" : "it can only be set")
            .RaiseErrorOnce(Message::NotAClassMember, part.name, type.name);
    return Message::AlreadyReported;
}

bool NameResolver::ResolveMember(Request& request, HostClass& type, NamePart& part, OverloadError& error) {
    constexpr uint16_t method = uint16_t(InvokeKind::Method), get = uint16_t(InvokeKind::PropertyGet);
    bool isLast = !part.next, isPut = request.IsTarget() && isLast;
    bool separates = compiler.instance.HasFlag(ORX_INSTANCE_PARENTHESES);
    // Under the flag the parentheses decide: obj.F() finds only methods and obj.F only properties.
    // Otherwise, and for names that begin with a dot, both kinds are searched together.
    uint16_t readKinds = !separates || part.name[0] == '.' ? method | get : hasArguments(part) ? method : get;
    uint16_t putKind =
        uint16_t(request.WantsObject() ? InvokeKind::PropertyPutReference : InvokeKind::PropertySet);

    struct Found {
        ProcedureSymbol* symbol = nullptr;
        OverloadChoice choice;
    };
    // The nearest class wins ties.
    auto search = [&](uint16_t kinds, ArgumentList* arguments, bool askHost) {
        OverloadQuery query{request.IsCall() && isLast ? ORX_DATATYPE_VOID : part.declaredType, arguments,
                            kinds, (part.flags & partMemberMark) != 0,
                            isPut ? request.valueType : ORX_DATATYPE_NONE};
        Found best;
        for (HostClass* owner = &type; owner; owner = owner->parent) {
            ProcedureSymbol* member =
                askHost ? owner->FindMember(part.name) : owner->FindRegisteredMember(part.name);
            if (!member) continue;
            OverloadChoice choice = compiler.overloads.ChooseOverload(member->overloads.get(), query, error);
            if (choice.procedure && (!best.symbol || choice.score > best.choice.score))
                best = {member, choice};
        }
        return best;
    };
    auto throughDefaultMember = [&](const Found& found) {
        ORX_DATATYPE result = found.choice.procedure->resultType;
        return isSingleObject(result) && !hasClassFlag(compiler.instance, result, classOperators);
    };

    // Up to three searches follow, the later ones only while there is no full match. The first
    // takes the part as written, the second looks for a readable member whose value can be the
    // target, and the third leaves out the arguments and hands them to a default member.
    Found found = search(isPut ? putKind : readKinds, part.arguments, true);
    if (!found.choice.fullMatch && ((isLast && part.name[0]) || (isPut && hasArguments(part)))) {
        // obj.Child = 5 assigns to what obj.Child yields.
        Found direct = search(readKinds, part.arguments, false);
        if (direct.choice.fullMatch && isPut && (request.WantsObject() || throughDefaultMember(direct))) {
            found = direct;
            // The empty part is now the last one, so the next round in Resolve binds it as the
            // target.
            if (!request.WantsObject()) part.next = NewNamePart("");
        }
    }
    if (!found.choice.fullMatch && part.name[0] && hasArguments(part)) {
        // Covers obj.Items(3) where Items takes no arguments but yields an object. It becomes
        // obj.Items with an empty part behind it that takes the 3, and whatever followed Items now
        // follows that part.
        Found plain = search(separates ? get : uint16_t(method | get), nullptr, false);
        if (plain.choice.fullMatch && throughDefaultMember(plain)) {
            found = plain;
            NamePart* member = NewNamePart("");
            member->arguments = part.arguments;
            member->next = part.next;
            part.next = member;
        }
    }
    // A match that isn't full is still accepted if nothing better was found; only no match at all
    // fails.
    if (!found.symbol) return false;
    part.symbol = found.symbol;
    part.member = found.choice.procedure;
    // After the third search this is the list for a call without arguments, as the written ones
    // have moved to the new part.
    part.arguments = found.choice.arguments;
    return true;
}

void NameResolver::NoteLock(Operand& operand) {
    const Symbol& first = *operand.path->symbol;
    if (first.kind != SymbolKind::Variable && first.kind != SymbolKind::Parameter) return;
    // The lock belongs to the variable at the head, however long the chain is. The level set here
    // is provisional; AdjustLock may replace it once the type of the whole name is known.
    operand.lockId = VariableCode::LockIdOf(static_cast<const VariableSymbol&>(first));
    if (operand.lockId == lockNone) return;
    operand.flags |= operandNeedsLock;
    operand.lockLevel = VariableCode::LockLevelOf(first.type);
}

// A field of a record is locked by its own type, an object by the variable that holds it.
void NameResolver::AdjustLock(Operand& operand, bool isTarget) {
    if (!operand.Is(operandNeedsLock) || isSingleObject(operand.path->symbol->type)) return;
    // Relies on operand.type, which Resolve has set by now to the type of the last part.
    operand.lockLevel = VariableCode::LockLevelOf(operand.type);
    if (isTarget && operand.lockLevel == 2) operand.lockLevel = 1;
}

Symbol* NameResolver::FoldConstantName(Operand& operand) {
    // Null can also mean that no lookup took place; FindFirst then does its own.
    if (!operand.Is(operandName) || operand.path->next || hasArguments(*operand.path)) return nullptr;
    const char* name = operand.path->name;
    Symbol* symbol = lookupSymbol(name, compiler.instance);
    if (!symbol) {
        // Tested only after the lookup failed, so a symbol of the same name goes first. True is
        // declared as a module constant with the value -1, False with 0.
        bool isTrue = platform::equalNoCase(name, "true");
        if (!isTrue && !platform::equalNoCase(name, "false")) return nullptr;
        Operand value;
        compiler.operands.MakeIntegerOperand(value, isTrue ? -1 : 0);
        symbol = compiler.declarations.DeclareConstant(name, StorageKind::Module, 0, value);
    }
    if (symbol && symbol->kind == SymbolKind::Constant) compiler.variables.SymbolOperand(operand, *symbol);
    // A symbol that is no constant is returned as well, for ResolveValueName to pass on.
    return symbol;
}

void NameResolver::BindConstantName(Operand& result, const char* name) {
    Symbol* symbol = lookupSymbol(name, compiler.instance);
    if (symbol && symbol->kind == SymbolKind::Constant) {
        compiler.variables.SymbolOperand(result, *symbol);
        return;
    }
    // The result is filled before the error is raised, so it is set even if raising ends the
    // compilation.
    compiler.operands.MakeErrorOperand(result);
    compiler.errors.RaiseError(symbol ? Message::ValueNotConstant : Message::UndefinedVariable, name);
}
