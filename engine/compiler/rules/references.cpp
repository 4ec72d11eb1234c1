#include "compiler/rules/rule_actions.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

// Names with their members and argument lists, and With blocks. Nothing is written while a name is read.

static NamePart* partAt(const Operand& name) {
    return name.Item<NamePart>();
}

void appendMembers(const Operand& first, const Operand& members) {
    NameResolver::LastPart(*partAt(first)).next = partAt(members);
}

void referenceName(Parser& parser) {
    NamePart* part = parser.names.NewNamePart(parser.result.name);
    part->declaredType = parser.result.type;
    parser.result.item = part;
}

void memberAccess(Parser& parser, const Operand& mark, const Operand& member) {
    partAt(member)->flags |= uint8_t(mark.number);
    parser.result.item = member.item;
}

void memberWithArguments(Parser& parser, const Operand& mark, const Operand& member, const Operand& arguments,
                         const Operand& furtherArguments) {
    memberAccess(parser, mark, member);
    partAt(member)->arguments = arguments.Arguments();
    partAt(member)->next = partAt(furtherArguments);
}

// f(1)(2): the second list belongs to a part without a name.
void furtherArguments(Parser& parser, const Operand& arguments, const Operand& later) {
    NamePart* part = parser.names.NewNamePart("");
    part->declaredType = extraArgumentsPart;
    part->arguments = arguments.Arguments();
    part->next = partAt(later);
    parser.result.item = part;
}

void memberOfWith(Parser& parser, const Operand& member, const Operand& arguments) {
    partAt(member)->arguments = arguments.Arguments();
    parser.result.item = member.item;
}

static void makeName(Parser& parser, NamePart* first) {
    parser.result = {};
    parser.result.flags = operandName;
    parser.result.path = first;
}

void makeReference(Parser& parser, const Operand& name, const Operand& arguments, const Operand& members) {
    partAt(name)->arguments = arguments.Arguments();
    partAt(name)->next = partAt(members);
    makeName(parser, partAt(name));
}

// Every use in a With block names the whole variable or element again.
void referenceInWith(Parser& parser, const Operand& member) {
    if (!parser.state.currentWith) {
        parser.errors.With("no With is open here").RaiseError(Message::SyntaxError);
        return parser.StartRecovery();
    }
    NamePart* first = parser.names.CopyNameChain(parser.state.currentWith->path);
    NameResolver::LastPart(*first).next = partAt(member);
    makeName(parser, first);
}

// The class of an object that a call or the host returns, or 0. Members of automation objects return
// automation objects.
static ORX_DATATYPE typeOfGivenObject(Parser& parser, const Operand& called) {
    if (!called.Is(operandLateBound)) {
        const bool isGiven =
            NameResolver::LastPart(*called.path).member || NameResolver::IsOfHost(*called.path);
        return isGiven && isSingleObject(called.type) ? called.type : 0;
    }
    const NamePart* owner = called.path;
    while (!(owner->next->flags & partLateBound)) owner = owner->next;
    const ORX_DATATYPE type = owner->member ? owner->member->resultType : owner->symbol->type;
    const bool isAutomation = isObjectType(type) && typeHandleOf(type) == parser.instance.objectClass;
    return isAutomation ? makeType(TypeCode::Class, parser.instance.objectClass) : 0;
}

// A call may give another object each time, such as a new document, and the host another one for its
// variable, such as ActiveDocument. So that is read once, and its object kept in a variable, which then
// stands for it.
static bool keepGivenObject(Parser& parser, Operand& object) {
    Operand called = object;
    called.path = parser.names.CopyNameChain(object.path);
    called.flags |= operandObject;
    if (int16_t error = parser.names.ResolveName(called, resolveValue))
        return error != Message::AlreadyReported;
    const ORX_DATATYPE type = typeOfGivenObject(parser, called);
    if (!type || hasClassFlag(parser.instance, type, classNoSet | classCreatedWithVariable)) return true;
    const std::string name = "__with." + std::to_string(parser.jumps.NextLabelNumber());
    const Symbol* kept =
        parser.declarations.DeclareVariable(name.c_str(), 0, type, nullptr, LocalStorage::Automatic);
    object.path = parser.names.NewNamePart(kept->name.c_str());
    auto keep = [&](Operand& value) {
        Operand target = object;
        target.path = parser.names.CopyNameChain(object.path);
        assignObject(parser, {}, target, value);
    };
    Operand nothing;  // and not the object of an earlier turn, when the call fails
    parser.operands.MakeNothingOperand(nothing);
    keep(nothing);
    keep(called);
    return true;
}

// Its value is the With block around.
void beginWith(Parser& parser, const Operand& object) {
    Operand* outer = parser.state.currentWith;
    auto* with = parser.arena.New<Operand>(object);
    parser.state.currentWith = keepGivenObject(parser, *with) ? with : nullptr;
    parser.storage.KeepTemporaries();
    parser.result.item = outer;
}

void arrayOperand(Parser& parser) {
    parser.result.flags |= operandArgument;  // an object doesn't stand for its default member here
    if (parser.names.ResolveName(parser.result, resolveDeclare)) parser.operands.ErrorOperand(parser.result);
}
