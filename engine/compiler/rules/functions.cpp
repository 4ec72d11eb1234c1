#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Built-in functions whose names are reserved words.

static constexpr int32_t notGiven = -1;

static orxArgumentList* List(orxParser& parser, int k) {
    return parser.Value(k).Item<orxArgumentList>();
}

// Puts the value behind the arguments that were read before it.
static orxArgumentList* Extend(orxParser& parser, orxOperand& value, orxArgumentList* earlier) {
    parser.operands.MaterializeOperand(value);
    return parser.operands.NewArgumentCell(parser.operands.MakeArgument(value), earlier);
}

// Behind the comma after the first argument.
static void FirstArgument(orxParser& parser) {
    parser.result.item = Extend(parser, parser.Value(-1), nullptr);
}

static void NextArgument(orxParser& parser) {
    parser.result.item = Extend(parser, parser.Value(0), List(parser, -1));
}

template <int valueAt, int listAt>
static void LastArgument(orxParser& parser) {
    parser.result.item = Extend(parser, parser.Value(valueAt), List(parser, listAt));
}

static void StartOfSearch(orxParser& parser) {
    orxArgumentList* earlier = List(parser, -1);
    parser.result.item =
        parser.Value(0).number == notGiven ? earlier : Extend(parser, parser.Value(0), earlier);
}

// InStr and StrComp always say how they compare.
static void DefaultComparison(orxParser& parser) {
    parser.operands.MakeIntegerOperand(parser.result, parser.options.compare == orxOptionCompare::Text);
}

static void SecondValue(orxParser& parser) {
    parser.result = parser.Value(2);
}

template <const char* const& name, int argumentsAt = 2>
static void Call(orxParser& parser) {
    bool stringSuffix = parser.Value(1).dollarSuffix;
    parser.builtins.CallBuiltinByName(name, stringSuffix, parser.result, List(parser, argumentsAt));
}

static void CallKeyword(orxParser& parser) {
    const char* name = parser.Value(1).name;
    parser.builtins.CallBuiltinByName(name, parser.Value(1).dollarSuffix, parser.result, List(parser, 2));
}

template <const char* const& name>
static void KeywordFunction(orxParser& parser) {
    parser.result.name = name;
}

template <const orxOperator& conversion>
static void ConversionFunction(orxParser& parser) {
    parser.CheckEnabled(parser.result.keywordId);
    parser.result.item = const_cast<orxOperator*>(&conversion);
}

static void Convert(orxParser& parser) {
    parser.operators.UnaryOperator(*parser.Value(1).Item<orxOperator>(), parser.result, parser.Value(3));
}

static void ConvertToVariant(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.operators.ToVariant(parser.result, parser.Value(3));
}

template <orxBuiltinId row>
static void BoundFunction(orxParser& parser) {
    parser.result.number = int32_t(row);
}

static void ArrayBound(orxParser& parser) {
    parser.builtins.ArrayBoundCall(orxBuiltinId(parser.Value(1).number), parser.Value(3), parser.result,
                                   parser.Value(4).Item<orxSavedOperand>());
}

static void Length(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.builtins.LenOperand(parser.result, parser.Value(3));
}

static constexpr const char *instr = "instr", *instrb = "instrb", *strcomp = "strcomp", *input = "input",
                            *inputb = "inputb", *seek = "seek", *mid = "mid", *midb = "midb",
                            *timeName = "time", *date = "date", *err = "err", *error = "error",
                            *string = "string";

using namespace orxOperators;

static const orxRuleActions actions{
    {122, [](orxParser& parser) { parser.result.number = notGiven; }},
    {123, DefaultComparison},
    {194, SecondValue},
    {195, [](orxParser& parser) { SecondValue(parser), parser.result.number = 0; }},
    {196, LastArgument<9, 8>},
    {197, StartOfSearch},
    {198, NextArgument},
    {199, FirstArgument},
    {200, LastArgument<7, 6>},
    {201, NextArgument},
    {202, FirstArgument},
    {203, LastArgument<6, 4>},
    {204, FirstArgument},
    {205, [](orxParser& parser) { parser.result.item = parser.operands.MakeArgument(parser.Value(2)); }},
    {206, [](orxParser&) {}},

    {207, KeywordFunction<seek>},
    {208, KeywordFunction<midb>},
    {209, KeywordFunction<mid>},
    {210, KeywordFunction<timeName>},
    {211, KeywordFunction<date>},
    {212, KeywordFunction<err>},
    {213, KeywordFunction<error>},
    {214, KeywordFunction<string>},
    {215, ConversionFunction<toString>},
    {216, ConversionFunction<toDate>},
    {217, ConversionFunction<toCurrency>},
    {218, ConversionFunction<toDouble>},
    {219, ConversionFunction<toSingle>},
    {220, ConversionFunction<toLong>},
    {221, ConversionFunction<toInteger>},
    {222, BoundFunction<orxBuiltinId::UBound>},
    {223, BoundFunction<orxBuiltinId::LBound>},

    {224, [](orxParser& parser) { parser.dialogs.ShowDialog(parser.Value(3).name, &parser.result); }},
    {225, Call<inputb>},
    {226, Call<instrb>},
    {227, Call<instr>},
    {228, Call<strcomp>},
    {229, ArrayBound},
    {230, [](orxParser& parser) { parser.builtins.LenBOperand(parser.result, parser.Value(3)); }},
    {231, Length},
    {232, CallKeyword},
    {233, ConvertToVariant},
    {234, Convert},
    {235, [](orxParser& parser) { parser.builtins.AbsOperand(parser.result, List(parser, 2)); }},
    {236, Call<input>},
};
