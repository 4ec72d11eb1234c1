#include "compiler/rules/rule_actions.h"

// Print and Emit. The number of an item or a list is the orxPrintCode that it ends with.

void PrintItem(orxParser& parser, orxSavedOperand* item, orxPrintCode code) {
    parser.print.EmitPrintItem(item, code);
    parser.result.number = int32_t(code);
}

void PrintControl(orxParser& parser, const orxOperand& control) {
    orxPrintCode code = orxPrintCode(control.number);
    if (code != orxPrintCode::NoSeparator) PrintItem(parser, nullptr, code);
}

void PrintPosition(orxParser& parser, orxBuiltinId function, const orxOperand& position) {
    parser.builtins.CallBuiltinById(function, {position.Argument()});
    parser.result.number = int32_t(orxPrintCode::NoSeparator);
}

void EndPrintList(orxParser& parser, const orxOperand& items) {
    if (orxPrintCode(items.number) == orxPrintCode::NoSeparator)
        PrintItem(parser, nullptr, orxPrintCode::EndOfLine);
}

void BeginEmit(orxParser& parser, bool toConsole) {
    parser.print.EmitPrintItem(nullptr, orxPrintCode::EmitStart);
    parser.result.number = toConsole;
}

void EndEmit(orxParser& parser, const orxOperand& toConsole, const orxOperand& items) {
    constexpr int console = 1, endsWithComma = 2, endsWithSemicolon = 4;
    int flags = toConsole.number ? console : 0;
    if (orxPrintCode(items.number) == orxPrintCode::Comma) flags |= endsWithComma;
    if (orxPrintCode(items.number) == orxPrintCode::Semicolon) flags |= endsWithSemicolon;
    parser.print.EmitPrintItem(nullptr, orxPrintCode::End, int16_t(flags));
}
