/*
 * Cuts the source into tokens, one for each call of NextToken, which reads a line when the last is
 * used up and calls Scan until something gives a token. The place decides how the next character
 * is taken: in a statement, as part of a member access or behind an operand. start and next mark
 * the current token within text, and the words found there go to ReservedWords. Comments with a
 * command go to Metacommands, which may switch to another file in the middle of a scan.
 */
#include "compiler/source/scanner.h"

#include <array>
#include <utility>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "compiler/source/number_literal.h"
#include "core/symbols/builtin_symbols.h"
#include "core/values/date_parser.h"
#include "platform/letter_case.h"

namespace {

constexpr int noToken = -1;  // what was read gives none
constexpr char endOfFile = SourceReader::endOfFile;

enum CharacterClass : uint8_t {
    Letter = 1,
    Digit = 2,
    Underscore = 4,
    Blank = 8,
    Suffix = 16,
    End = 32,
    Sign = 64  // a token of its own
};

// Classes overlap: "#" and "&" are both signs and suffixes. A character without a class, such as
// "?", ends up in ScanSign as unknown. Bytes from 128 pass as letters here, and ScanIdentifier
// rejects those that no name may have.
constexpr auto characterClasses = [] {
    std::array<uint8_t, 256> classes{};
    for (int c = 'A'; c <= 'Z'; c++) classes[c] = classes[c + ('a' - 'A')] = Letter;
    for (int c = 128; c < 256; c++) classes[c] = Letter;
    for (int c = '0'; c <= '9'; c++) classes[c] = Digit;
    for (uint8_t c : {'\t', '\f', ' '}) classes[c] = Blank;
    for (char c : std::string_view("#&()*+,-/:;<=>\\]^")) classes[uint8_t(c)] = Sign;
    for (uint8_t c : {'#', '$', '%', '&', '@', '!'}) classes[c] |= Suffix;
    for (uint8_t c : {'\n', endOfFile}) classes[c] = End;
    classes['_'] = Underscore;
    return classes;
}();

// char may be signed, and without the cast a byte above 127 would give a negative index.
bool is(int classes, char character) {
    return characterClasses[uint8_t(character)] & classes;
}

bool isDot(char character) {
    return character == '.' || character == '!';
}

bool beginsName(char character) {
    return is(Letter, character) || character == '[';
}

int tokenOfSigns(char first, char second) {
    switch (first) {
        case '<': return second == '=' ? int{T_LE} : second == '>' ? int{T_NE} : noToken;
        case '>': return second == '=' ? int{T_GE} : second == '<' ? int{T_NE} : noToken;
        case ':': return second == '=' ? int{T_NAMED_ARG} : noToken;
        default: return noToken;
    }
}

}  // namespace

// The rest of the current line is lost, so that whatever is still needed must be pushed back
// before, as ScanComment does.
void Scanner::Restart(uint32_t firstLine) {
    text.clear();
    start = next = unclosedUntil = 0;
    place = Place::Statement;
    line = firstLine;
    linesRead++;
    lineHasEnded = false;
    atLineStart = true;
}

int Scanner::NextToken(Operand& value) {
    value = {};
    int token = noToken;
    while (token == noToken) {
        // Counted only now, so that T_EOL still reports the line it closes.
        if (std::exchange(lineHasEnded, false)) {
            line++;
            linesRead++;
        }
        // After a look ahead in ScanBehindOperand the text holds a further line, which has to be
        // used up first.
        if (next == text.size()) {
            text.clear();
            start = next = unclosedUntil = 0;
            if (!compiler.source.ReadLine(text)) return T_END_OF_INPUT;
        }
        start = next;
        token = Scan(value);
    }
    return token;
}

int Scanner::Scan(Operand& value) {
    switch (place) {
        case Place::Member: return ScanMember(value);
        case Place::BehindOperand: return ScanBehindOperand();
        default: return ScanStatement(value);
    }
}

int Scanner::ScanMember(Operand& value) {
    if (isDot(text[next])) return text[next++] == '.' ? int{T_MEMBER_DOT} : '!';
    place = Place::Statement;
    // A name in brackets is left to ScanStatement.
    if (!is(Letter, text[next])) return noToken;
    // Behind a dot, words like print are plain names; only End stays reserved.
    bool singleWords = compiler.words.SetSingleWordMode(true);
    int token = ScanName(NameEnd(next), value);
    compiler.words.SetSingleWordMode(singleWords);
    place = PlaceBehindOperand();
    return token;
}

int Scanner::ScanBehindOperand() {
    if (is(Blank, text[next])) {
        SkipBlanks();
        return noToken;
    }
    place = Place::Statement;
    if (!isDot(text[next])) return noToken;

    // next stays put during this look ahead. If no name follows, the dot is scanned again as part
    // of a statement, and a line read meanwhile waits in text. If the name stands on the next
    // line, the dot still counts for the old one.
    size_t afterDot = next + 1;
    size_t name = ContinuationEnd(afterDot);
    if (name == text.size()) compiler.source.ReadLine(text);
    bool isContinued = name != afterDot;
    name = BlanksEnd(name);
    if (!beginsName(text[name])) return noToken;
    int token = text[next] == '.' ? int{T_MEMBER_DOT} : '!';
    next = name;
    lineHasEnded = isContinued;
    place = Place::Member;
    return token;
}

int Scanner::ScanStatement(Operand& value) {
    // A label has to start in the first column, so blanks before the word rule it out.
    bool mayBeLabel = std::exchange(atLineStart, false);
    if (is(Blank, text[next])) {
        SkipBlanks();
        if (lineHasEnded) return noToken;
        start = next;
        mayBeLabel = false;
    }
    char character = text[next];
    if (is(Letter, character)) return ScanWord(mayBeLabel, value);
    if (is(Digit, character)) return ScanNumber(value);
    switch (character) {
        case '\n': return ScanLineEnd();
        case endOfFile: next++; return compiler.source.WrapInput() ? int{T_EOF_MARK} : noToken;
        case '\'': return ScanComment();
        case '"': return ScanString(value);
        case '[': return ScanBracketedName(value);
        case '#': return ScanDate(value);
        case '&': return ScanNumber(value);
        case '.':
        case '!': return ScanDot(value);
        default: return ScanSign();
    }
}

int Scanner::ScanLineEnd() {
    // The token's own text is empty, and TextBeforeToken includes the line end.
    start = ++next;
    lineHasEnded = atLineStart = true;
    return T_EOL;
}

// The last character of every line ends each of these loops.

size_t Scanner::NameEnd(size_t at) const {
    while (is(Letter | Digit | Underscore, text[at])) at++;
    return at;
}

size_t Scanner::BlanksEnd(size_t at) const {
    while (is(Blank, text[at])) at++;
    return at;
}

size_t Scanner::LineEnd(size_t at) const {
    while (!is(End, text[at])) at++;
    return at;
}

// Behind the line end if the statement goes on there: after blanks, an underscore and at most a comment.
size_t Scanner::ContinuationEnd(size_t at) const {
    // The underscore needs a blank before it; in "a_" it belongs to the name.
    size_t underscore = BlanksEnd(at);
    if (underscore == at || text[underscore] != '_') return at;
    size_t end = LineBreakEnd(underscore + 1);
    return end ? end : at;
}

// 0 when more than a comment stands before the line end.
size_t Scanner::LineBreakEnd(size_t at) const {
    size_t end = BlanksEnd(at);
    if (text[end] == '\'') end = LineEnd(end);
    return text[end] == '\n' ? end + 1 : 0;
}

void Scanner::SkipBlanks() {
    size_t end = BlanksEnd(next);
    // An underscore that continues nothing is left standing, and ScanSign reports it.
    size_t afterBreak = text[end] == '_' ? ContinuationEnd(next) : next;
    lineHasEnded = afterBreak != next;
    next = lineHasEnded ? afterBreak : end;
}

bool Scanner::IsMemberAccess(size_t at) const {
    return isDot(text[at]) && beginsName(text[at + 1]);
}

// A name with a suffix has no members.
Scanner::Place Scanner::PlaceBehindOperand() const {
    if (IsMemberAccess(next) && !is(Suffix, text[next - 1])) return Place::Member;
    return compiler.instance.HasFlag(ORX_INSTANCE_DOT_AFTER_BREAK) ? Place::BehindOperand : Place::Statement;
}

int Scanner::ScanWord(bool mayBeLabel, Operand& value) {
    size_t end = NameEnd(next);
    std::string_view word = Text(next, end);
    // Reserved and builtin words keep their meaning before a colon, as in "stop: x = 1". The colon
    // itself is left for the next token.
    if (mayBeLabel && text[end] == ':' && !lookupReservedWord(word) && builtinSpelling(word).empty()) {
        next = end;
        compiler.words.ScanIdentifier(word, value);
        return T_LABEL;
    }
    // rem$ and rem.x are names and no comments.
    if (platform::equalNoCase(word, "rem") && !is(Suffix, text[end]) && !IsMemberAccess(end)) {
        next = is(Blank, text[end]) ? CommentEnd(next) : end;
        return T_REM;
    }
    // An object's member may call a parameter like a statement, as in `name:="x"`.
    if (size_t sign = BlanksEnd(end); text[sign] == ':' && text[sign + 1] == '=') {
        next = end;
        compiler.words.ScanIdentifier(word, value);
        place = PlaceBehindOperand();
        return T_IDENT;
    }
    int token = ScanName(end, value);
    if (token == T_IDENT) place = PlaceBehindOperand();
    return token;
}

// With its suffix; the "!" before a member's name is none.
int Scanner::ScanName(size_t end, Operand& value) {
    next = end;
    // TokenText runs from start, which must still be at the word's first character. In a!b the "!"
    // is left for the member access, in "a! + 1" it is the suffix.
    if (is(Suffix, text[next]) && !IsMemberAccess(next)) next++;
    return compiler.words.ScanWord(TokenText(), value);
}

int Scanner::ScanBracketedName(Operand& value) {
    // An earlier "[" has already searched this stretch in vain. Without this, a line full of "["
    // would be searched again for each of them.
    if (next < unclosedUntil) return ScanSign();
    size_t end = next + 1;
    while (text[end] != ']' && !is(End, text[end])) end++;
    if (text[end] != ']') unclosedUntil = end;
    if (text[end] != ']' || end == next + 1) return ScanSign();
    compiler.words.ScanIdentifier(Text(next + 1, end), value);
    next = end + 1;
    place = PlaceBehindOperand();
    return T_IDENT;
}

static void setConstant(Operand& value, ORX_DATATYPE type, const ORX_VARIANT& constant) {
    value.type = type;
    value.flags = operandConstant;
    value.constant = constant;
}

// Of "&" too, which is a sign unless digits follow.
int Scanner::ScanNumber(Operand& value) {
    NumberLiteral number = readNumberLiteral(Text(next, text.size()), *compiler.instance.international);
    if (number.length == 0) return ScanSign();
    next += number.length;
    // The number is passed by now and still gives a token, with the value 0.
    if (number.error) compiler.errors.Raise(number.error);
    setConstant(value, number.type, number.value);
    return T_NUMBER;
}

// Between two "#". One before a file number may have another behind it on the line.
int Scanner::ScanDate(Operand& value) {
    size_t end = next + 1;
    while (text[end] != '#' && !is(End, text[end])) end++;
    ORX_VARIANT date{};
    date.type = ORX_VT_DATE;
    // In `Print #1, "#"` the text between the signs is no date, so only the first "#" is taken and
    // the rest is scanned anew. #2/1/95# is the first of February, whatever order the user has
    // set.
    if (text[end] != '#' || end == next + 1 ||
        !parseDate(Text(next + 1, end), ValueTextRules::Of(compiler.instance), DateOrder::MonthDayYear,
                   date.asDate))
        return ScanSign();
    next = end + 1;
    setConstant(value, ORX_DATATYPE_DATE, date);
    return T_NUMBER;
}

int Scanner::ScanDot(Operand& value) {
    if (text[next] == '.' && is(Digit, text[next + 1])) return ScanNumber(value);
    // No operand stands before this dot, so its own character is the token instead of
    // T_MEMBER_DOT. The next call reads the name as a member.
    if (is(Letter, text[next + 1])) place = Place::Member;
    return text[next++];
}

int Scanner::ScanSign() {
    char sign = text[next++];
    int token = tokenOfSigns(sign, text[next]);
    if (token != noToken) {
        next++;
        return token;
    }
    // These end an operand just as a name does: in f(1).x a member follows.
    if (sign == ')' || sign == ']') place = PlaceBehindOperand();
    if (is(Sign, sign)) return sign;
    compiler.errors.RaiseErrorOnce(Message::UnknownCharacter, std::string(1, sign));
    // In "a +_" the underscore lacks its blank. The error is raised, but the statement still goes
    // on in the next line.
    if (size_t end = LineBreakEnd(next); sign == '_' && end) {
        next = end;
        lineHasEnded = true;
    }
    return noToken;
}

size_t Scanner::CommentEnd(size_t at) {
    size_t end = LineEnd(at);
    if (end - at > longestComment) compiler.errors.RaiseError(Message::ParsingError, "Syntax Error");
    return end;
}

int Scanner::ScanComment() {
    size_t end = CommentEnd(next);
    if (text[next + 1] != '$') {
        next = end;
        return noToken;
    }
    // An include begins here, so that the line's end has to wait until it is read.
    std::string command(Text(next + 2, end));
    // The pushed back end is read later as a line of its own, which gives the T_EOL. The command
    // had to be copied, since Restart clears the text.
    compiler.source.PushBack(text[end]);
    next = text.size();
    compiler.metacommands.Metacommand(command);
    return noToken;
}

int Scanner::ScanString(Operand& value) {
    next++;
    bool isClosed = ReadLiteral();
    // Checked before the escapes are applied, so that the limit counts characters as written. A
    // literal that is too long doesn't also report a missing quote.
    if (literal.size() > longestLiteral) {
        compiler.errors.RaiseError(Message::LiteralTooLong);
        literal.resize(longestLiteral);
    } else if (!isClosed) {
        compiler.errors.RaiseError(Message::MissingQuote, literal);
    }
    if (compiler.metacommands.cStrings) compiler.metacommands.ApplyCStrings(literal);
    value.name = compiler.arena.CopyText(literal);
    value.number = int32_t(literal.size());
    return T_STRING_LITERAL;
}

// Up to the closing quote; false when the line ends first. A doubled quote stands for one. With escapes, a
// backslash takes the character behind it along.
bool Scanner::ReadLiteral() {
    bool hasEscapes = compiler.metacommands.cStrings;
    literal.clear();
    while (!is(End, text[next])) {
        char character = text[next++];
        if (character == '"') {
            // Without escapes "a""b" reads as a"b; with them it ends behind the a.
            if (hasEscapes || text[next] != '"') return true;
            next++;
        }
        literal += character;
        // The pair stays as written until ApplyCStrings gets it. A line end isn't taken along, so
        // that the loop stops there and T_EOL still follows.
        if (hasEscapes && character == '\\' && !is(End, text[next])) literal += text[next++];
    }
    return false;
}
