#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Print, Write # and Emit. The number of an item or a list is the orxPrintCode that it ends with.

static orxSavedOperand* Item(orxParser& parser, int k) {
    return parser.Value(k).Item<orxSavedOperand>();
}

static void Print(orxParser& parser, orxSavedOperand* item, orxPrintCode code) {
    parser.print.EmitPrintItem(item, code);
    parser.result.number = int32_t(code);
}

static orxPrintCode Code(orxParser& parser, int k) {
    return orxPrintCode(parser.Value(k).number);
}

static void Control(orxParser& parser) {
    if (Code(parser, 1) != orxPrintCode::NoSeparator) Print(parser, nullptr, Code(parser, 1));
}

static void EndList(orxParser& parser) {
    if (Code(parser, 1) == orxPrintCode::NoSeparator) Print(parser, nullptr, orxPrintCode::EndOfLine);
}

template <int valueAt>
static void Take(orxParser& parser) {
    parser.result = parser.Value(valueAt);
}

template <orxPrintCode code>
static void Separator(orxParser& parser) {
    parser.result.number = int32_t(code);
}

template <orxBuiltinId row>
static void Position(orxParser& parser) {
    parser.builtins.CallBuiltinById(row, {Item(parser, 3)});
    parser.result.number = int32_t(orxPrintCode::NoSeparator);
}

static constexpr int crtEmit = 1, endsWithComma = 2, endsWithSemicolon = 4;

template <int flag>
static void BeginEmit(orxParser& parser) {
    parser.print.EmitPrintItem(nullptr, orxPrintCode::EmitStart);
    parser.result.number = flag;
}

static void EndEmit(orxParser& parser) {
    int flags = parser.Value(1).number;
    if (Code(parser, 2) == orxPrintCode::Comma) flags |= endsWithComma;
    if (Code(parser, 2) == orxPrintCode::Semicolon) flags |= endsWithSemicolon;
    parser.print.EmitPrintItem(nullptr, orxPrintCode::End, int16_t(flags));
}

static void BeginPrintToFile(orxParser& parser) {
    parser.print.EmitPrintItem(parser.operands.MakeArgument(parser.Value(1)), orxPrintCode::Start);
}

static void BeginWrite(orxParser& parser) {
    parser.print.EmitWriteItem(parser.operands.MakeArgument(parser.Value(1)), orxPrintCode::Start);
}

static const orxRuleActions actions{
    {56, [](orxParser& parser) { parser.print.EmitPrintItem(nullptr, orxPrintCode::Start); }},
    {57, EndList},
    {58, [](orxParser& parser) { Print(parser, Item(parser, 0), orxPrintCode::NoSeparator); }},
    {59, [](orxParser& parser) { Print(parser, Item(parser, 1), orxPrintCode::EndOfLine); }},
    {362, [](orxParser& parser) { parser.print.EmitWriteItem(Item(parser, 1)); }},
    {363, [](orxParser& parser) { parser.print.EmitWriteItem(Item(parser, 3)); }},
    {364, BeginWrite},
    {365, [](orxParser& parser) { parser.errors.RaiseError(-2388); }},
    {366, [](orxParser& parser) { parser.print.EmitWriteItem(nullptr, orxPrintCode::End); }},
    {367, BeginEmit<crtEmit>},
    {368, BeginEmit<0>},
    {369, EndEmit},
    {370, Position<orxBuiltinId::Tab>},
    {371, Position<orxBuiltinId::Spc>},
    {372, Separator<orxPrintCode::Comma>},
    {373, Separator<orxPrintCode::Semicolon>},
    {374, Control},
    {375, Take<3>},
    {376, [](orxParser& parser) { Print(parser, Item(parser, 1), Code(parser, 2)); }},
    {378, Take<2>},
    {379, Take<2>},
    {380, BeginPrintToFile},
    {381, [](orxParser& parser) { parser.print.EmitPrintItem(nullptr, orxPrintCode::End); }},
};
