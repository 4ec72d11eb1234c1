#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Argument lists run from the last argument to the first.

static orxArgumentList* List(orxParser& parser, int k) {
    return parser.Value(k).Item<orxArgumentList>();
}

static orxSavedOperand* Argument(orxParser& parser, int k) {
    return parser.Value(k).Item<orxSavedOperand>();
}

static void ArgumentExpression(orxParser& parser) {
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

template <int nameAt, int valueAt, uint8_t flags>
static void NamedArgument(orxParser& parser) {
    orxSavedOperand* argument = Argument(parser, valueAt);
    argument->name = parser.Value(nameAt).name;
    argument->flags |= flags;
    parser.result.item = argument;
}

static void NamedBuiltinArgument(orxParser& parser) {
    orxSavedOperand* argument = parser.operands.MakeArgument(parser.Value(3));
    argument->name = parser.Value(1).name;
    parser.result.item = argument;
}

static orxSavedOperand* PassedArgument(orxParser& parser, int modeAt) {
    orxSavedOperand* argument = Argument(parser, modeAt + 1);
    if (parser.Value(modeAt).number == ORX_DATATYPE_BYVAL) argument->flags |= orxArgumentByValue;
    return argument;
}

static void Begin(orxParser& parser, orxSavedOperand* argument, orxArgumentList* earlier = nullptr) {
    parser.result.item = parser.operands.NewArgumentCell(argument, earlier);
}

static void FirstLeftOut(orxParser& parser) {
    orxArgumentList* first = parser.operands.NewArgumentCell(parser.operands.MissingArgument(), nullptr);
    Begin(parser, PassedArgument(parser, 2), first);
}

// A comma alone stands between two arguments that are left out.
static void TwoLeftOut(orxParser& parser) {
    orxArgumentList* first = parser.operands.NewArgumentCell(parser.operands.MissingArgument(), nullptr);
    Begin(parser, parser.operands.MissingArgument(), first);
}

static void JoinLists(orxParser& parser) {
    orxArgumentList* end = List(parser, 2);
    while (end->next) end = end->next;
    end->next = List(parser, 1);
    parser.result.item = List(parser, 2);
}

template <const char* const& name>
static void ReservedName(orxParser& parser) {
    parser.result.name = name;
}
static constexpr const char* stringName = "string";
static constexpr const char* dateName = "date";
static constexpr const char* timeName = "time";

static const orxRuleActions actions{
    {127, [](orxParser&) {}},  // the name is the identifier's
    {128, ReservedName<stringName>},
    {129, ReservedName<dateName>},
    {130, ReservedName<timeName>},
    {133, [](orxParser&) {}},
    {135, JoinLists},
    {136, TwoLeftOut},
    {137, [](orxParser& parser) { parser.result.item = parser.operands.MissingArgument(); }},
    {160, ArgumentExpression},
    {161, NamedArgument<1, 3, 0>},
    {162, NamedArgument<2, 6, orxArgumentDotName>},
    {163, [](orxParser&) {}},
    {164, [](orxParser&) {}},
    {165, [](orxParser& parser) { parser.result.item = PassedArgument(parser, 2); }},
    {166, [](orxParser& parser) { Begin(parser, Argument(parser, 2), List(parser, 1)); }},
    {167, [](orxParser& parser) { Begin(parser, Argument(parser, 1)); }},
    {168, FirstLeftOut},
    {169, [](orxParser& parser) { Begin(parser, PassedArgument(parser, 1)); }},
    {172, [](orxParser& parser) { Begin(parser, nullptr); }},
    {173, [](orxParser& parser) { parser.result.item = List(parser, 3); }},
    {174, NamedBuiltinArgument},
    {175, ArgumentExpression},
    {176, [](orxParser& parser) { Begin(parser, Argument(parser, 3), List(parser, 1)); }},
    {177, [](orxParser& parser) { Begin(parser, Argument(parser, 1)); }},
    {178, [](orxParser& parser) { Begin(parser, nullptr); }},
    {179, [](orxParser& parser) { parser.result.item = List(parser, 3); }},
};
