#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Names with their members and argument lists, and With blocks. Nothing is written while a name is read.

static orxNamePart* Part(orxParser& parser, int k) {
    return parser.Value(k).Item<orxNamePart>();
}

static void Append(orxNamePart* first, orxNamePart* tail) {
    orxNameResolver::LastPart(*first).next = tail;
}

static void ReferenceName(orxParser& parser) {
    orxNamePart* part = parser.names.NewNamePart(parser.result.name);
    part->declaredType = parser.result.type;
    parser.result.item = part;
}

static void MemberAccess(orxParser& parser) {
    Part(parser, 2)->flags |= uint8_t(parser.Value(1).number);
    parser.result.item = Part(parser, 2);
}

static void MemberAccessWithArguments(orxParser& parser) {
    MemberAccess(parser);
    Part(parser, 2)->arguments = parser.Value(3).Item<orxArgumentList>();
    Part(parser, 2)->next = Part(parser, 4);
}

// f(1)(2): the second list belongs to a part without a name.
static void FurtherArguments(orxParser& parser) {
    orxNamePart* part = parser.names.NewNamePart("");
    part->declaredType = orxExtraArgumentsPart;
    part->arguments = parser.Value(1).Item<orxArgumentList>();
    part->next = Part(parser, 2);
    parser.result.item = part;
}

static void WithMember(orxParser& parser) {
    Part(parser, 2)->arguments = parser.Value(3).Item<orxArgumentList>();
    parser.result.item = Part(parser, 2);
}

static void Chain(orxParser& parser) {
    Append(Part(parser, 1), Part(parser, 2));
}

static void MakeName(orxParser& parser, orxNamePart* first) {
    parser.result = {};
    parser.result.flags = orxOperandName;
    parser.result.path = first;
}

static void Reference(orxParser& parser) {
    orxNamePart* first = Part(parser, 1);
    first->arguments = parser.Value(2).Item<orxArgumentList>();
    first->next = Part(parser, 3);
    MakeName(parser, first);
}

// Every use in a With block names the whole object again.
static void ReferenceInWith(orxParser& parser) {
    if (!parser.state.currentWith) {
        parser.StartRecovery();
        return;
    }
    orxNamePart* member = Part(parser, 1);
    orxNamePart* first = parser.names.CopyNameChain(parser.state.currentWith->path);
    Append(first, member);
    MakeName(parser, first);
}

static void BeginWith(orxParser& parser) {
    parser.result.item = parser.state.currentWith;
    parser.state.currentWith = parser.arena.New<orxOperand>(parser.Value(-1));
}

static void EndWith(orxParser& parser) {
    parser.state.currentWith = parser.Value(4).Item<orxOperand>();
}

static void ArrayOperand(orxParser& parser) {
    parser.result.flags |= orxOperandArgument;  // an object doesn't stand for its default member here
    if (parser.names.ResolveName(parser.result, orxResolveDeclare))
        parser.operands.ErrorOperand(parser.result);
}

static const orxRuleActions actions{
    {125, MemberAccess},
    {180, FurtherArguments},
    {181, [](orxParser& parser) { parser.result.number = 0; }},
    {182, [](orxParser& parser) { parser.result.number = orxPartMemberMark; }},
    {183, MemberAccessWithArguments},
    {184, WithMember},
    {185, Chain},
    {186, Chain},
    {187, ReferenceName},
    {188, ReferenceInWith},
    {189, Reference},
    {190, ArrayOperand},
    {191, [](orxParser& parser) { parser.errors.RaiseError(-2511); }},
    {192, EndWith},
    {193, BeginWith},
};
