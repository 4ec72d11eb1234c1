#include "compiler/syntax_errors.h"

#include <algorithm>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "platform/text_parts.h"

namespace {

struct BlockWords {
    int token;
    const char* opening;
    const char* closing;
};

constexpr BlockWords blocks[] = {
    {T_IF, "If", "End If"},
    {T_DO, "Do", "Loop"},
    {T_WHILE, "While", "Wend"},
    {T_FOR, "For", "Next"},
    {T_SELECT, "Select Case", "End Select"},
    {T_WITH, "With", "End With"},
    {T_BEGIN, "Begin Dialog", "End Dialog"},
    {T_TYPE, "Type", "End Type"},
    {T_SUB, "Sub", "End Sub"},
    {T_FUNCTION, "Function", "End Function"},
};

std::string_view withoutBlanks(std::string_view text) {
    return platform::trimmed(text, " \t\r\n\x1a");
}

// Errors about a word that ends a block, or about a missing one.
bool isAboutBlocks(int16_t code) {
    switch (code) {
        case Message::ForAndNextInDifferentBlocks:
        case Message::LoopWithoutDo:
        case Message::MissingEndIf:
        case Message::MissingEndSelect:
        case Message::MissingEndType:
        case Message::NextWithoutFor:
        case Message::UnexpectedEndOfFile:
        case Message::WendWithoutWhile: return true;
        default: return false;
    }
}

}  // namespace

void SyntaxErrors::NoteUnexpectedToken() {
    line = compiler.scanner.LinesRead();
    token = withoutBlanks(compiler.scanner.TokenText());
    isFirst = withoutBlanks(compiler.scanner.TextBeforeToken()).empty();
    endsBlock = compiler.lookahead == T_END || compiler.OpenAt(0).token == T_END;
    beginsProcedure = !endsBlock && (compiler.lookahead == T_SUB || compiler.lookahead == T_FUNCTION);
}

bool SyntaxErrors::HasUnexpectedToken() const {
    return line == compiler.scanner.LinesRead();
}

std::string SyntaxErrors::DetailOf(int16_t code) const {
    const bool isUnexpected = HasUnexpectedToken();
    const Block block = OpenBlock();
    const bool isProcedure = block.token == T_SUB || block.token == T_FUNCTION;
    const bool isAboutBlock = isAboutBlocks(code) || (isUnexpected && endsBlock);
    const bool isAboutProcedure = code == Message::UnexpectedEndOfFile || (isUnexpected && beginsProcedure);
    if (block.token && (isAboutProcedure || (isAboutBlock && !isProcedure))) return TextOf(block);
    if (!isUnexpected) return "";
    if (token.empty()) return "unexpected end of line";
    if (isFirst && !block.token) return "statements belong between Sub Main and End Sub";
    return (lookupReservedWord(token) ? "unexpected reserved word '" : "unexpected '") + token + "'";
}

SyntaxErrors::Block SyntaxErrors::OpenBlock() const {
    Block found;
    for (int place = 0; place < compiler.OpenCount(); place++) {
        auto [first, firstLine] = compiler.OpenAt(place);
        if (firstLine == 0 || firstLine >= compiler.scanner.LinesRead()) continue;
        // The condition of a Do begins with While too.
        if (found.token && (found.token != T_WHILE || firstLine != found.line)) break;
        if (std::ranges::find(blocks, first, &BlockWords::token) != std::end(blocks))
            found = {first, firstLine};
    }
    const ForRecord* loop = compiler.loops.innermost;
    bool isInLoop = loop && loop->line > found.line && loop->line < compiler.scanner.LinesRead();
    return isInLoop ? Block{T_FOR, loop->line} : found;
}

std::string SyntaxErrors::TextOf(const Block& block) const {
    const BlockWords& words = *std::ranges::find(blocks, block.token, &BlockWords::token);
    return std::string("'") + words.opening + "' of " + compiler.source.PlaceOf(block.line) +
           " still waits for its '" + words.closing + "'";
}
