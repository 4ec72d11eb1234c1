#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Parameters of procedures and of Declare statements. The lists run in source order.

static void Parameter(orxParser& parser) {
    const orxOperand& name = parser.Value(3);
    ORX_DATATYPE array = parser.Value(4).type, type = parser.Value(5).type;
    auto flags = ORX_DATATYPE(parser.Value(1).number | parser.Value(2).number);
    if (orxTypeCodeOf(type) == orxTypeCode::FixedString) {
        parser.errors.RaiseError(-2383);
        type = ORX_DATATYPE_STRING;
    }
    if (type == ORX_DATATYPE_VOID) {  // the type's error is reported
        type = ORX_DATATYPE_VARIANT;
        array = 0;
    } else if (name.type) {
        if (type) parser.errors.RaiseError(-2109, name.name);
        type = name.type;
    }
    parser.result.item = parser.procedures.MakeParameter(name.name, type | array, flags);
}

static void BeginList(orxParser& parser) {
    parser.result.item = parser.arena.New<orxParameterList>(parser.Value(1).Item<orxParameter>(), nullptr);
}

static void ExtendList(orxParser& parser) {
    parser.result.item = parser.arena.New<orxParameterList>(parser.Value(1).Item<orxParameter>(),
                                                            parser.Value(3).Item<orxParameterList>());
}

static void EmptyList(orxParser& parser) {
    parser.result.item = nullptr;
}

static void ListInParentheses(orxParser& parser) {
    parser.result = parser.Value(2);
}

template <ORX_DATATYPE flag>
static void Flag(orxParser& parser) {
    parser.result.number = int32_t(flag);
}

static const orxRuleActions actions{
    {11, BeginList},
    {12, BeginList},
    {566, [](orxParser& parser) { parser.result.type = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC; }},
    {567, [](orxParser&) {}},  // the name is the identifier's
    {568, Flag<0>},
    {569, Flag<ORX_DATATYPE_OPTIONAL>},
    {570, Flag<0>},
    {571, Flag<ORX_DATATYPE_BYVAL>},
    {572, Parameter},
    {573, Parameter},
    {574, ExtendList},
    {575, ExtendList},
    {576, EmptyList},
    {577, ListInParentheses},
    {578, EmptyList},
    {579, ListInParentheses},
};
