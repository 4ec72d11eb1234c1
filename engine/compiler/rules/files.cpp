#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Open, Close, Seek, Lock, Width, Name, Get and Put.

static orxSavedOperand* Saved(orxParser& parser, int k) {
    return parser.Value(k).Item<orxSavedOperand>();
}

template <int valueAt>
static void Save(orxParser& parser) {
    parser.result.item = parser.operands.MakeArgument(parser.Value(valueAt));
}

static void SecondValue(orxParser& parser) {
    parser.result = parser.Value(2);
}

template <int32_t bits>
static void Mode(orxParser& parser) {
    parser.result.number = bits;
}

static void ForInput(orxParser& parser) {
    if (parser.Value(2).dollarSuffix) parser.errors.RaiseError(-2350, "Input$");
    parser.result.number = 1;
}

static void WholeMode(orxParser& parser) {
    int32_t mode = parser.Value(1).number | parser.Value(2).number | parser.Value(3).number;
    parser.result.item =
        parser.operands.MakeIntegerArgument(int16_t(parser.recordIo.CheckOpenMode(uint16_t(mode))));
}

static void Open(orxParser& parser) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Open,
                                    {Saved(parser, 2), Saved(parser, 3), Saved(parser, 4), Saved(parser, 5)});
}

template <int fileAt>
static void Close(orxParser& parser) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Close,
                                    {parser.operands.MakeArgument(parser.Value(fileAt))});
}

static void Seek(orxParser& parser) {
    parser.operands.MaterializeOperand(parser.Value(5));
    parser.builtins.CallBuiltinById(orxBuiltinId::SetSeek,
                                    {Saved(parser, 4), parser.operands.MakeArgument(parser.Value(5))});
}

// The flags say which ends of the range are given.
static void Lock(orxParser& parser) {
    constexpr int noStart = 1, noEnd = 2;
    orxSavedOperand *start = Saved(parser, 3), *end = Saved(parser, 4);
    int flags = parser.Value(1).number | (start ? 0 : noStart) | (end ? 0 : noEnd);
    if (!start) start = parser.operands.MakeLongArgument(0);
    if (!end) end = parser.operands.MakeLongArgument(0);
    parser.builtins.CallBuiltinById(
        orxBuiltinId::FileLock,
        {parser.operands.MakeIntegerArgument(int16_t(flags)), end, start, Saved(parser, 2)});
}

static void Width(orxParser& parser) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Width,
                                    {Saved(parser, 4), parser.operands.MakeArgument(parser.Value(2))});
}

static void Name(orxParser& parser) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Name, {Saved(parser, 2), Saved(parser, 4)});
}

// A constant's code is written already, but its value is still there.
static void RecordNumber(orxParser& parser) {
    const ORX_VARIANT& number = parser.Value(2).constant;
    if (number.type == ORX_VT_LONG && number.asLong <= 0) parser.errors.RaiseError(63);
    Save<2>(parser);
}

static void Get(orxParser& parser) {
    parser.recordIo.EmitGet(parser.Value(2), Saved(parser, 3), parser.Value(4));
}

static void Put(orxParser& parser) {
    parser.recordIo.EmitPut(parser.Value(2), Saved(parser, 3), parser.Value(4));
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {47, Mode<5>},
    {403, Mode<5>},
    {404, Mode<4>},
    {405, Mode<3>},
    {406, Mode<2>},
    {407, ForInput},
    {48, Mode<0x10>},
    {401, Mode<0x30>},
    {402, Mode<0x20>},
    {50, Mode<0x200>},
    {398, Mode<0x100>},
    {399, Mode<0x400>},
    {400, Mode<0x300>},
    {408, WholeMode},
    {410, Report<-2385>},
    {411, Open},
    {52, [](orxParser& parser) { parser.result.item = parser.operands.MakeIntegerArgument(0); }},
    {396, [](orxParser& parser) { parser.result = parser.Value(3); }},
    {397, Save<2>},
    {414, SecondValue},

    {54, [](orxParser& parser) { parser.builtins.CallBuiltinById(orxBuiltinId::Reset); }},
    {391, Close<3>},
    {392, Close<1>},

    {359, Report<-2290>},
    {360, Seek},
    {361, Save<-1>},

    {382, Lock},
    {383, SecondValue},
    {384, SecondValue},
    {385, [](orxParser& parser) { parser.result.item = nullptr; }},
    {386, Save<1>},
    {387, Mode<0>},
    {388, Mode<4>},
    {389, Width},
    {390, Name},

    {53, Put},
    {393, Get},
    {394, [](orxParser& parser) { parser.result.item = nullptr; }},
    {395, RecordNumber},
};
