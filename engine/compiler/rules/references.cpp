#include "compiler/rules/rule_actions.h"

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

// Every use in a With block names the whole object again.
void referenceInWith(Parser& parser, const Operand& member) {
    if (!parser.state.currentWith) {
        if (std::exchange(parser.state.lacksWith, true))
            parser.errors.SkipLine();
        else
            parser.errors.With("no With is open here").RaiseError(Message::SyntaxError);
        return parser.StartRecovery();
    }
    NamePart* first = parser.names.CopyNameChain(parser.state.currentWith->path);
    NameResolver::LastPart(*first).next = partAt(member);
    makeName(parser, first);
}

// Its value is the With block around.
void beginWith(Parser& parser, const Operand& object) {
    parser.result.item = parser.state.currentWith;
    parser.state.currentWith = parser.arena.New<Operand>(object);
    parser.storage.KeepTemporaries();
}

void arrayOperand(Parser& parser) {
    parser.result.flags |= operandArgument;  // an object doesn't stand for its default member here
    if (parser.names.ResolveName(parser.result, resolveDeclare)) parser.operands.ErrorOperand(parser.result);
}
