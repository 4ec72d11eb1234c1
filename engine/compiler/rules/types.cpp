#include "core/codes/types.h"
#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/symbols/class.h"
#include "core/symbols/lookup.h"

// Type names behind As.

static void RefuseStringSuffix(orxParser& parser, const orxOperand& keyword) {
    if (keyword.dollarSuffix) parser.errors.RaiseError(-2350, "String$");
}

static void StringType(orxParser& parser) {
    RefuseStringSuffix(parser, parser.Value(1));
    parser.result.type = ORX_DATATYPE_STRING;
}

static void FixedStringLength(orxParser& parser) {
    parser.state.constantError = -2382;
    RefuseStringSuffix(parser, parser.Value(-1));
}

static void FixedString(orxParser& parser) {
    int32_t length = parser.Value(4).number;
    if (length < 1) {
        if (parser.errors.lastErrorLine != parser.scanner.Line()) parser.errors.RaiseError(-2406);
        length = 1;
    }
    parser.result.type = orxMakeType(orxTypeCode::FixedString, uint16_t(length));
}

static ORX_DATATYPE ObjectType(ORX_DATATYPE classType) {
    return orxMakeType(orxTypeCode::Handle, orxTypeHandleOf(classType));
}

static void NewType(orxParser& parser) {
    const char* name = parser.Value(2).name;
    ORX_DATATYPE type = parser.recordTypes.RecordTypeForNew(name);
    parser.result.type = type;
    if (orxTypeCodeOf(type) != orxTypeCode::Class)
        parser.errors.RaiseErrorOnce(-2465, name);
    else if (!HasClassFlag(parser.instance, type, orxClassSupportsNew))
        parser.errors.RaiseErrorOnce(-2464);
    else if (HasClassFlag(parser.instance, type, orxClassNewTakesArguments))
        parser.errors.RaiseErrorOnce(-2557);
    else
        parser.result.type = ObjectType(type);
}

static void NamedTypeOfVariable(orxParser& parser) {
    ORX_DATATYPE type = parser.result.type;
    if (orxTypeCodeOf(type) == orxTypeCode::Class &&
        HasClassFlag(parser.instance, type, orxClassTemporaryObjects))
        parser.result.type = ObjectType(type);
}

static void InvalidType(orxParser& parser) {
    parser.errors.RaiseError(-2286);
    parser.result.type = ORX_DATATYPE_VOID;
}

template <ORX_DATATYPE type>
static void Type(orxParser& parser) {
    parser.result.type = type;
}

static void SecondValue(orxParser& parser) {
    parser.result = parser.Value(2);
}

static const orxRuleActions actions{
    {4, StringType},
    {563, Type<ORX_DATATYPE_ANY>},
    {565, SecondValue},
    {596, NewType},
    {597, SecondValue},
    {598,
     [](orxParser& parser) {
         parser.result.type = parser.recordTypes.RecordTypeForNew(parser.Value(0).name);
     }},
    {599, FixedString},
    {600, FixedStringLength},
    {601, Type<ORX_DATATYPE_LONG>},
    {602, Type<ORX_DATATYPE_SINGLE>},
    {603, Type<ORX_DATATYPE_VARIANT>},
    {604, Type<ORX_DATATYPE_CURRENCY>},
    {605, Type<ORX_DATATYPE_DOUBLE>},
    {606, Type<ORX_DATATYPE_INTEGER>},
    {607, InvalidType},
    {609, NamedTypeOfVariable},
    {611, InvalidType},
    {614, SecondValue},
    {615, SecondValue},
};
