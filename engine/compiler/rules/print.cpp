#include "compiler/rules/rule_actions.h"

// Print and Emit. The number of an item or a list is the PrintCode that it ends with.

void printItem(Parser& parser, SavedOperand* item, PrintCode code) {
    parser.print.EmitPrintItem(item, code);
    parser.result.number = int32_t(code);
}

void printControl(Parser& parser, const Operand& control) {
    PrintCode code = PrintCode(control.number);
    if (code != PrintCode::NoSeparator) printItem(parser, nullptr, code);
}

void printPosition(Parser& parser, BuiltinId function, const Operand& position) {
    parser.builtins.CallBuiltinById(function, {position.Argument()});
    parser.result.number = int32_t(PrintCode::NoSeparator);
}

void endPrintList(Parser& parser, const Operand& items) {
    if (PrintCode(items.number) == PrintCode::NoSeparator) printItem(parser, nullptr, PrintCode::EndOfLine);
}

void beginEmit(Parser& parser, bool toConsole) {
    parser.print.EmitPrintItem(nullptr, PrintCode::EmitStart);
    parser.result.number = toConsole;
}

void endEmit(Parser& parser, const Operand& toConsole, const Operand& items) {
    constexpr int console = 1, endsWithComma = 2, endsWithSemicolon = 4;
    int flags = toConsole.number ? console : 0;
    if (PrintCode(items.number) == PrintCode::Comma) flags |= endsWithComma;
    if (PrintCode(items.number) == PrintCode::Semicolon) flags |= endsWithSemicolon;
    parser.print.EmitPrintItem(nullptr, PrintCode::End, int16_t(flags));
}
