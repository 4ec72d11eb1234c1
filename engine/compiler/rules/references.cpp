#include "compiler/rules/rule_actions.h"

// Names with their members and argument lists, and With blocks. Nothing is written while a name is read.

static orxNamePart* Part(const orxOperand& name) {
    return name.Item<orxNamePart>();
}

void AppendMembers(const orxOperand& first, const orxOperand& members) {
    orxNameResolver::LastPart(*Part(first)).next = Part(members);
}

void ReferenceName(orxParser& parser) {
    orxNamePart* part = parser.names.NewNamePart(parser.result.name);
    part->declaredType = parser.result.type;
    parser.result.item = part;
}

void MemberAccess(orxParser& parser, const orxOperand& mark, const orxOperand& member) {
    Part(member)->flags |= uint8_t(mark.number);
    parser.result.item = member.item;
}

void MemberWithArguments(orxParser& parser, const orxOperand& mark, const orxOperand& member,
                         const orxOperand& arguments, const orxOperand& furtherArguments) {
    MemberAccess(parser, mark, member);
    Part(member)->arguments = arguments.Arguments();
    Part(member)->next = Part(furtherArguments);
}

// f(1)(2): the second list belongs to a part without a name.
void FurtherArguments(orxParser& parser, const orxOperand& arguments, const orxOperand& later) {
    orxNamePart* part = parser.names.NewNamePart("");
    part->declaredType = orxExtraArgumentsPart;
    part->arguments = arguments.Arguments();
    part->next = Part(later);
    parser.result.item = part;
}

void MemberOfWith(orxParser& parser, const orxOperand& member, const orxOperand& arguments) {
    Part(member)->arguments = arguments.Arguments();
    parser.result.item = member.item;
}

static void MakeName(orxParser& parser, orxNamePart* first) {
    parser.result = {};
    parser.result.flags = orxOperandName;
    parser.result.path = first;
}

void MakeReference(orxParser& parser, const orxOperand& name, const orxOperand& arguments,
                   const orxOperand& members) {
    Part(name)->arguments = arguments.Arguments();
    Part(name)->next = Part(members);
    MakeName(parser, Part(name));
}

// Every use in a With block names the whole object again.
void ReferenceInWith(orxParser& parser, const orxOperand& member) {
    if (!parser.state.currentWith) {
        parser.StartRecovery();
        return;
    }
    orxNamePart* first = parser.names.CopyNameChain(parser.state.currentWith->path);
    orxNameResolver::LastPart(*first).next = Part(member);
    MakeName(parser, first);
}

// Its value is the With block around.
void BeginWith(orxParser& parser, const orxOperand& object) {
    parser.result.item = parser.state.currentWith;
    parser.state.currentWith = parser.arena.New<orxOperand>(object);
}

void ArrayOperand(orxParser& parser) {
    parser.result.flags |= orxOperandArgument;  // an object doesn't stand for its default member here
    if (parser.names.ResolveName(parser.result, orxResolveDeclare))
        parser.operands.ErrorOperand(parser.result);
}
