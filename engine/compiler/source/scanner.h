#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

// Cuts the source into tokens. It reads no further than the token asked for needs, and the parser asks only
// when it must: the action of a rule may change what the next word means.
class Scanner : public CompilerPart {
public:
    static constexpr size_t longestLiteral = 1023;
    static constexpr size_t longestComment = 1023;

    using CompilerPart::CompilerPart;

    int NextToken(Operand& value);          // 0 at the end of the input
    uint32_t Line() const { return line; }  // of the current file
    // Goes on through all files, so that no two lines have the same. SourceReader::PlaceOf names them.
    uint32_t LinesRead() const { return linesRead; }
    std::string_view TokenText() const { return Text(start, next); }
    std::string_view TextBeforeToken() const { return Text(0, start); }
    std::string_view TextAfterToken() const { return Text(next, text.size()); }
    std::string_view LineText() const { return text; }

    void Restart(uint32_t firstLine);  // another file begins or goes on

private:
    enum class Place {
        Statement,
        Member,        // a dot and the name behind it, which may be any word
        BehindOperand  // a member's dot may come behind blanks and line breaks, if the host allows it
    };

    int Scan(Operand& value);
    int ScanMember(Operand& value);
    int ScanBehindOperand();
    int ScanStatement(Operand& value);

    int ScanWord(bool mayBeLabel, Operand& value);
    int ScanName(size_t end, Operand& value);
    int ScanBracketedName(Operand& value);
    int ScanNumber(Operand& value);
    int ScanDate(Operand& value);
    int ScanString(Operand& value);
    bool ReadLiteral();
    int ScanDot(Operand& value);
    int ScanSign();
    int ScanComment();
    int ScanLineEnd();
    void SkipBlanks();  // and a line break after them, if the statement goes on behind it

    std::string_view Text(size_t from, size_t to) const {
        return std::string_view(text).substr(from, to - from);
    }
    size_t NameEnd(size_t at) const;
    size_t BlanksEnd(size_t at) const;
    size_t LineEnd(size_t at) const;
    size_t ContinuationEnd(size_t at) const;
    size_t LineBreakEnd(size_t at) const;
    bool IsMemberAccess(size_t at) const;
    Place PlaceBehindOperand() const;
    size_t CommentEnd(size_t at);

    std::string text;     // the current line with its end; more than one after a look behind a line break
    std::string literal;  // the string being read
    size_t start = 0;     // of the current token
    size_t next = 0;
    size_t unclosedUntil = 0;  // no "]" stands between the last "[" and here
    Place place = Place::Statement;
    uint32_t line = 1;
    uint32_t linesRead = 1;
    bool lineHasEnded = false;  // it counts as the current one until the next token is read
    bool atLineStart = true;
};
