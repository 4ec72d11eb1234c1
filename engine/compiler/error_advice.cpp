/*
 * Finds a short hint to go with a compile error, mostly how to write what was probably meant.
 * NoteStop records the words around the place where reading stopped, and For turns an error code
 * into a text: first from the open blocks and misplaced words, then from a fixed list, then from
 * the stop. An empty text means no advice. The lists of reported lines, failed declarations and
 * misused words, and the flags for a bad Select or procedure, carry knowledge from one error to
 * later ones, so that mere consequences can be recognised. A stop counts only while the scanner is
 * still on its line.
 */
#include "compiler/error_advice.h"

#include <algorithm>
#include <numeric>

#include "compiler/foreign_words.h"
#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "core/codes/builtins.h"
#include "core/codes/types.h"
#include "core/symbols/name_scopes.h"
#include "platform/letter_case.h"

using platform::equalNoCase;

namespace {

std::string quoted(std::string_view text) {
    return "'" + std::string(text) + "'";
}

std::string_view trimmed(std::string_view text) {
    // The DOS end-of-file character 0x1a counts as a blank too.
    constexpr std::string_view blanks = " \t\r\n\x1a";
    size_t begin = text.find_first_not_of(blanks);
    return begin == text.npos ? std::string_view()
                              : text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

// Takes leading blanks and one word off the front of the text and returns the word. At any other
// sign the word is empty and the text stays there, so a loop must step over the sign itself:
// "a(3)" gives "a", then an empty word at the parenthesis.
std::string_view takeWord(std::string_view& text) {
    text = trimmed(text);
    auto end = std::ranges::find_if(text, [](char c) {
        // A letter is what has two cases, so accented letters count as far as the platform knows
        // them.
        bool isLetter = platform::toLower(c) != platform::toUpper(c);
        return !isLetter && !(c >= '0' && c <= '9') && c != '_';
    });
    std::string_view word = text.substr(0, size_t(end - text.begin()));
    text.remove_prefix(word.size());
    return word;
}

bool hasWord(std::string_view text, std::string_view word) {
    while (!text.empty()) {
        if (equalNoCase(takeWord(text), word)) return true;
        // Steps over the sign that ended the word; without this the loop would get empty words
        // forever. The minimum covers a text that is used up.
        text.remove_prefix(std::min<size_t>(text.size(), 1));
    }
    return false;
}

// In place of a text stands a remark such as 'this'.
bool endsWithQuotes(std::string_view line) {
    std::string_view remark = trimmed(line.substr(codeOf(line).size()));
    if (remark.size() < 2 || !remark.ends_with('\'')) return false;
    remark.remove_prefix(1);
    // There must be just one more apostrophe, at the very end: 'this' passes, 'it's' does not.
    return remark.find('\'') == remark.size() - 1;
}

bool isOneOf(std::string_view word, std::initializer_list<std::string_view> words) {
    return std::ranges::any_of(words, [&](std::string_view other) { return equalNoCase(word, other); });
}

// How many letters differ, are missing, were added or changed places with their neighbour.
size_t differingLetters(std::string_view left, std::string_view right) {
    // An edit distance, worked out row by row and without regard to case. While row is filled for
    // i + 1 letters of left, last holds the row for i letters and older the one for i - 1.
    std::vector<size_t> older, last(right.size() + 1), row(right.size() + 1);
    // Against no letters of left, each letter of right has to be added: 0, 1, 2 and so on.
    std::iota(last.begin(), last.end(), 0);
    auto isSame = [&](size_t i, size_t j) {
        return platform::toLower(left[i]) == platform::toLower(right[j]);
    };
    for (size_t i = 0; i < left.size(); i++) {
        row[0] = i + 1;
        for (size_t j = 0; j < right.size(); j++) {
            // The three ways are a changed letter, which costs nothing if both are the same, an
            // added one and a missing one.
            row[j + 1] = std::min({last[j] + !isSame(i, j), row[j] + 1, last[j + 1] + 1});
            // Two neighbours that changed places cost 1 and not 2: the count goes on from before
            // both letters. So "fucntion" is 1 away from "function".
            if (i > 0 && j > 0 && isSame(i, j - 1) && isSame(i - 1, j))
                row[j + 1] = std::min(row[j + 1], older[j - 1] + 1);
        }
        older = last;
        last = row;
    }
    return last.back();
}

}  // namespace

// ---- Blocks

namespace {

struct BlockWords {
    int token;
    const char* opening;
    const char* closing;
};

// Ties the tokens of the parser's open entries to the words shown in messages. OpenBlock passes
// over an entry whose token has no row here.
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

}  // namespace

ErrorAdvice::Block ErrorAdvice::OpenBlock() const {
    Block found;
    for (int place = 0; place < compiler.OpenCount(); place++) {
        auto [token, line] = compiler.OpenAt(place);
        // What the current line itself opens can't be waiting for its end yet.
        if (line == 0 || line >= compiler.scanner.Line()) continue;
        // The condition of a Do begins with While too.
        if (found.token && (found.token != T_WHILE || line != found.line)) break;
        // The first entry that fits is kept. Only a While gives way to another entry of its own
        // line, so that Do While is reported as a Do.
        if (std::ranges::find(blocks, token, &BlockWords::token) != std::end(blocks)) found = {token, line};
    }
    // For loops have a list of their own. The loop is the inner block if it began on a later line
    // than the block found, but before the current line.
    const ForRecord* loop = compiler.loops.innermost;
    bool isInLoop = loop && loop->line > found.line && loop->line < compiler.scanner.Line();
    return isInLoop ? Block{T_FOR, loop->line} : found;
}

static const BlockWords* wordsOf(int token) {
    auto words = std::ranges::find(blocks, token, &BlockWords::token);
    // Null for a token without a row, as when no block is open; Unclosed then gives no advice.
    return words == std::end(blocks) ? nullptr : words;
}

std::string ErrorAdvice::Unclosed(const Block& block) {
    const BlockWords* words = wordsOf(block.token);
    if (!words) return "";
    return quoted(words->opening) + " of line " + std::to_string(block.line) + " still waits for its " +
           quoted(words->closing);
}

bool ErrorAdvice::IsReported(const Block& block) const {
    // A block is known by the line it began on, the same number that NoteError and For put into
    // the list.
    return std::ranges::find(reportedLines, block.line) != reportedLines.end();
}

bool ErrorAdvice::IsInProcedure() const {
    for (int place = 0; place < compiler.OpenCount(); place++)
        if (int token = compiler.OpenAt(place).token; token == T_SUB || token == T_FUNCTION) return true;
    return false;
}

bool ErrorAdvice::IsStopped() const {
    // A stop from an earlier line says nothing about the current error.
    return stop.line == compiler.scanner.Line();
}

// A procedure begins or ends there.
bool ErrorAdvice::IsAtProcedureWord() const {
    // NoteStop moves a lone End into before and leaves the token empty.
    bool isEndAlone = stop.token.empty() && equalNoCase(stop.before, "end");
    return IsStopped() &&
           (isEndAlone || isOneOf(stop.token, {"sub", "function", "private", "static", "declare"}));
}

bool ErrorAdvice::IsKnownFault() {
    // After a Select that couldn't be read, its Case lines are errors that only follow from it.
    if (inBadSelect && equalNoCase(stop.token, "case")) return true;
    // The exchange returns the old true, so End Select itself still counts as known, and the flag
    // is cleared for the next Select.
    if (inBadSelect && equalNoCase(stop.before, "end") && equalNoCase(stop.token, "select"))
        return std::exchange(inBadSelect, false);
    // An unclosed block would otherwise be reported again at the next word that begins or ends a
    // procedure.
    return IsAtProcedureWord() && IsReported(OpenBlock());
}

std::string ErrorAdvice::WholeLine() const {
    const Scanner& scanner = compiler.scanner;
    // Joins the three pieces around the current token, because the scanner may stand anywhere in
    // the line.
    std::string line(scanner.TextBeforeToken());
    return line.append(scanner.TokenText()).append(scanner.TextAfterToken());
}

bool ErrorAdvice::IsAtProcedureEnd() const {
    std::string line = WholeLine();
    std::string_view rest = line;
    return equalNoCase(takeWord(rest), "end") && isOneOf(takeWord(rest), {"sub", "function"});
}

bool ErrorAdvice::IsLineIf() const {
    std::string line = WholeLine();
    std::string_view rest = trimmed(codeOf(line));
    while (!rest.empty()) {
        // Text behind Then makes it an If of one line, which needs no End If: "If a Then b = 1"
        // gives true, "If a Then" false.
        if (equalNoCase(takeWord(rest), "then")) return !trimmed(rest).empty();
        rest.remove_prefix(std::min<size_t>(rest.size(), 1));
    }
    // In "If a = 1 Beep" reading stops at Beep, and that word is taken for the statement.
    std::string_view statement = stop.token;  // the word is missing
    return IsStopped() && !takeWord(statement).empty();
}

// ---- Where reading stopped

void ErrorAdvice::NoteStop() {
    // The pieces are copied because the scanner moves on. The last two tests need the raw text
    // before the token: trimming would hide a blank between a quote and the token, and codeOf
    // would cut away the remark that endsWithQuotes looks for.
    stop = {compiler.scanner.Line(),
            std::string(trimmed(compiler.scanner.TokenText())),
            std::string(trimmed(codeOf(compiler.scanner.TextBeforeToken()))),
            std::string(trimmed(compiler.scanner.TextAfterToken())),
            compiler.scanner.TextBeforeToken().ends_with('"'),
            endsWithQuotes(compiler.scanner.TextBeforeToken())};
    if (!stop.before.empty() || !equalNoCase(stop.token, "end")) return;
    // The word behind End tells what it is about.
    std::string_view rest = stop.after;
    // Shifts all by one word: with "End Select x" before becomes End, the token Select, and x
    // stays behind.
    stop.before = std::exchange(stop.token, std::string(takeWord(rest)));
    // The view still points into stop.after, so a new string is made from it before the old one is
    // replaced.
    stop.after = std::string(trimmed(rest));
}

std::string ErrorAdvice::AboutReservedWord(std::string_view word) {
    // Remembered so that a later stop at the same word gets the same advice from AboutStop,
    // whatever its error code is.
    misusedWords.emplace_back(word);
    return quoted(word) + " is a reserved word: choose another name";
}

void ErrorAdvice::NoteFailedDeclaration() {
    std::string line = WholeLine();
    std::string_view rest = line;
    // Within a procedure only lines with a declaring word are kept, outside of one any line that
    // failed. The text begins behind the first word, so "Dim a As Foo" is kept as "a As Foo",
    // where the names are searched later.
    if (isOneOf(takeWord(rest), {"dim", "static", "global", "const"}) || !IsInProcedure())
        failedDeclarations.push_back({compiler.scanner.Line(), std::string(codeOf(rest))});
}

// Of a procedure whose first line can't be read, the other lines say nothing.
bool ErrorAdvice::IsInBadProcedure() {
    std::string line = stop.before + ' ' + stop.token + ' ' + stop.after;
    std::string_view rest = line, first = takeWord(rest);
    if (isOneOf(first, {"public", "end"})) {
        std::string_view second = takeWord(rest);
        bool isProcedure = isOneOf(second, {"sub", "function"});
        // The end line still counts as part of the bad procedure, and the flag is cleared for what
        // follows.
        if (isProcedure && equalNoCase(first, "end")) return std::exchange(inBadProcedure, false);
        if (isProcedure) first = second;
    }
    // A misspelled Function such as "Funtion" begins a procedure as well, being one letter off.
    bool begins = isOneOf(first, {"sub", "function"}) || differingLetters(first, "function") == 1;
    // The line that begins a procedure sets the flag but gives false for itself. The lines after
    // it give true until the procedure's end.
    return std::exchange(inBadProcedure, begins || inBadProcedure) && !begins;
}

// The statement belongs to a block that isn't there, or lies outside of the one that is open.
std::string ErrorAdvice::AboutMisplacedWord() const {
    std::string_view rest = stop.before, first = takeWord(rest), word = stop.token;
    // The word tells about a block only at the start of a statement or behind End.
    if (!first.empty() && !equalNoCase(first, "end")) return "";
    // Maps the word to the block it belongs to; 0 stands for a word that belongs to none of them.
    int token = isOneOf(word, {"if", "else", "elseif"}) ? T_IF
                : isOneOf(word, {"select", "case"})     ? T_SELECT
                : equalNoCase(word, "with")             ? T_WITH
                : equalNoCase(word, "loop")             ? T_DO
                : equalNoCase(word, "wend")             ? T_WHILE
                                                        : 0;
    if (isOneOf(word, {"type", "global", "declare"}))
        return std::string(word) + " stands above all procedures";
    if (!token) return "";
    Block open = OpenBlock();
    // If another block is open, its missing end is the more likely cause. Only directly within a
    // procedure is the word's own block really absent.
    if (open.token != T_SUB && open.token != T_FUNCTION) return Unclosed(open);
    std::string advice = "no " + quoted(wordsOf(token)->opening) + " is open here";
    return token == T_IF ? advice + "; a statement right behind Then ends its If" : advice;
}

static constexpr char remarks[] = "a remark begins with an apostrophe (')";

static bool beginsForeignRemark(std::string_view line) {
    line = trimmed(line);
    return line.starts_with('/') || line.starts_with('#');
}

std::string ErrorAdvice::AboutOperator() const {
    constexpr std::string_view operators = "+-*/&";
    std::string_view before = stop.before;
    // Of an operator with two signs, the first ends stop.before and the second is the token: "a ==
    // b" stops with "a =" before and "=" as the token.
    if (stop.token == "=" && before.ends_with('=')) return "one '=' is enough";
    if (stop.token == "=" && before.ends_with('!')) return "unequal is written '<>'";
    if (stop.token == "*" && before.ends_with('*')) return "powers are written with '^'";
    if (stop.token == "&" && before.ends_with('&')) return "And joins conditions";
    if (stop.token == "!") return "write Not for the opposite";
    if (stop.token == "/" && before.ends_with('/'))
        return "'\\' divides whole numbers, and a remark begins with an apostrophe (')";
    if (before.empty() && beginsForeignRemark(stop.token)) return remarks;
    // From here on a sign of arithmetic must end the text before the stop; otherwise it is no
    // short form of an assignment.
    if (before.empty() || operators.find(before.back()) == operators.npos) return "";
    char sign = before.back();
    // Counting forms end the line, so the token is empty and both signs stand in before.
    bool isCounting = stop.token.empty() && (before.ends_with("++") || before.ends_with("--"));
    if (stop.token != "=" && !isCounting) return "";
    before.remove_suffix(isCounting ? 2 : 1);
    std::string target(trimmed(before));
    // "i++" becomes "write i = i + 1", and "n += 2" becomes "write n = n + ...", since the value
    // behind the sign hasn't been read.
    return "write " + target + " = " + target + " " + sign + (isCounting ? " 1" : " ...");
}

std::string ErrorAdvice::AboutCallArguments() const {
    std::string line = WholeLine();
    std::string_view rest = codeOf(line), first = takeWord(rest);
    // Skips the name of the procedure. What follows decides: "Call Show 1, 2" gets the advice,
    // while a parenthesis, a member's dot or a colon that ends the statement does not.
    takeWord(rest);
    rest = trimmed(rest);
    bool hasOthers = !rest.empty() && std::string_view("(.:").find(rest[0]) == std::string_view::npos;
    return equalNoCase(first, "call") && hasOthers ? "arguments stand in parentheses behind Call" : "";
}

// Of a statement that reads or writes: its first word, what stands behind that, and where reading stopped.
static const char* adviceOnFiles(std::string_view first, std::string_view rest, std::string_view token) {
    rest = trimmed(rest);
    if (equalNoCase(first, "open") && token == "#") return "As stands before the number";
    if (equalNoCase(first, "open") && equalNoCase(token, "read")) return "write For Input";
    if (equalNoCase(first, "print") && token == "," && rest.starts_with('('))
        return "values stand behind Print without parentheses";
    // The text ends where reading stopped, so the lack of a comma means that something else stands
    // right behind the number, as in "Print #1 x".
    bool isFileNumber = rest.starts_with('#') && rest.find(',') == rest.npos;
    bool isAboutFile = isOneOf(first, {"print", "write", "input"}) && isFileNumber && !token.empty();
    return isAboutFile ? "a comma stands behind the number" : "";
}

// Forms of other dialects and slips that are seen often.
std::string ErrorAdvice::AboutForeignForm() {
    // The first test that fits gives the advice, so the narrow ones must stay ahead of the broad
    // ones. The test for reserved words comes last, because so many statements begin with one.
    if (std::string known = AboutOperator(); !known.empty()) return known;
    std::string line = stop.before + (stop.before.empty() ? "" : " ") + stop.token;
    if (const char* known = adviceOnForeignForm(line); known[0]) return known;
    if (const char* known = adviceOnForeignOperator(stop.token); known[0]) return known;
    std::string_view rest = stop.before, token = stop.token;
    std::string_view first = takeWord(rest);
    // If no word stands in front, first becomes a view of the token itself; isFirst below
    // recognises that by comparing the addresses.
    if (first.empty()) first = token;
    bool isEqualSign = token == "=", declares = isOneOf(first, {"dim", "static", "global"});
    if (declares && isEqualSign) return "a variable gets its value in a statement of its own";
    if (declares && token == ";") return "commas stand between variables";
    if (isOneOf(first, {"if", "elseif"}) && !hasWord(WholeLine(), "then")) return "Then is missing";
    if (equalNoCase(first, "select") && trimmed(rest).empty()) return "write Select Case";
    if (equalNoCase(first, "for") && equalNoCase(token, "in")) return "write For i = first To last";
    if (token == "." && hasWord(stop.before, "err"))
        return "Err is the number of the error, Error$ its text; Error 1000 raises one";
    if (const char* known = adviceOnFiles(first, rest, token); known[0]) return known;
    if (stop.touchesText) return "a quote within a text is written twice";
    // Here a blank lies between the two texts; those that touch were caught one line above.
    if (stop.before.ends_with('"') && token.starts_with('"')) return "a comma or '&' stands between texts";
    std::string_view after = stop.after, note = takeWord(after);
    // A digit behind # makes it a file number, as in #1, and any other word a remark in a foreign
    // form.
    if (token == "#" && !note.empty() && !(note[0] >= '0' && note[0] <= '9')) return remarks;
    if (std::string known = AboutCallArguments(); !known.empty()) return known;
    bool isLabel = stop.before.empty() || equalNoCase(first, "goto");
    if (isLabel && !token.empty() && token[0] >= '0' && token[0] <= '9')
        return "a label is a name with a colon behind it, and no number";
    if (token == ";" && stop.after.empty()) return "a statement ends with its line: leave out the ';'";
    // Behind If, ElseIf and While an equal sign compares, so it is no sign of a reserved word used
    // as a variable.
    if (!lookupReservedWord(first) || isOneOf(first, {"if", "elseif", "while"})) return "";
    bool isFirst = first.data() == token.data();
    // If the word is the token, the equal sign must follow it. Otherwise it stands behind the
    // word, or reading stopped at the sign itself, as it may in "Next = 5".
    bool isAssigned = isFirst ? stop.after.starts_with('=')
                              : trimmed(rest).starts_with('=') || (trimmed(rest).empty() && isEqualSign);
    return isAssigned ? AboutReservedWord(first) : "";
}

std::string ErrorAdvice::AboutStop(int16_t code) {
    bool isReserved = !stop.token.empty() && lookupReservedWord(stop.token);
    // These errors arise where a name is expected, so a reserved word there was most likely meant
    // as one.
    bool wantsName = code == Message::IllegalRedefinition || code == Message::InvalidProcedureDefinition ||
                     code == Message::BadTypeStatement;
    auto isSame = [&](const std::string& word) { return equalNoCase(word, stop.token); };
    // A word that was misused before is probably used as a variable again, even if this error code
    // doesn't suggest it.
    bool isMisused = isReserved && std::ranges::any_of(misusedWords, isSame);
    if (isReserved && (wantsName || isMisused)) return AboutReservedWord(stop.token);
    if (std::string known = AboutForeignForm(); !known.empty()) return known;
    if (code == Message::InvalidType && equalNoCase(stop.token, "date")) return AboutUnknownType(stop.token);
    // Without a parenthesis before the stop the name itself is missing; with one, reading had got
    // as far as the bounds of an array.
    if (code == Message::IllegalRedefinition && stop.before.find('(') == stop.before.npos)
        return "a name must stand there";
    if (code == Message::IllegalRedefinition)
        return "a bound is a number or a constant; ReDim takes computed ones";
    if (!stop.token.empty())
        return (isReserved ? "reading stopped at the reserved word " : "reading stopped at ") +
               quoted(stop.token);
    // Reached only with an empty token, that is when the line ended too early. An open parenthesis
    // explains that best.
    bool lacksEnd = std::ranges::count(stop.before, '(') > std::ranges::count(stop.before, ')');
    if (lacksEnd) return "a ')' is missing";
    return stop.endsWithQuotes ? "texts stand between double quotes, and ' begins a remark"
                               : "something is missing at the end of the line";
}

// ---- Outside of procedures

std::string ErrorAdvice::AboutItem() {
    std::string_view rest = stop.before, first = takeWord(rest), second = takeWord(rest);
    // Reading stopped at the first word, so the words are taken from the token and from the text
    // behind it.
    if (first.empty()) {
        first = stop.token;
        rest = stop.after;
        second = takeWord(rest);
    }
    if (beginsForeignRemark(WholeLine())) return remarks;
    if (differingLetters(first, "function") == 1) {
        // The lines of this procedure will fail too, and the flag lets IsInBadProcedure recognise
        // them.
        inBadProcedure = true;
        return "did you mean Function?";
    }
    if (equalNoCase(first, "static")) return "write Dim";
    if (equalNoCase(first, "private")) return "leave out Private, which is for procedures";
    if (equalNoCase(first, "public")) return "leave out Public, or write Global for a variable";
    if (isOneOf(first, {"sub", "function"})) {
        // With nothing between Sub and the stop, the token stands where the name should be.
        std::string_view name = second.empty() ? std::string_view(stop.token) : second;
        if (lookupReservedWord(name)) return AboutReservedWord(name);
        return "";
    }
    inBadProcedure = true;  // its first line may be missing
    return "statements belong between Sub Main and End Sub";
}

// ---- Names

std::string ErrorAdvice::SimilarName(std::string_view name, bool isType) const {
    constexpr size_t shortestName = 3;
    if (name.size() < shortestName) return "";
    // One more than the greatest distance accepted: a name of 3 to 5 letters may differ in 1
    // letter, one of 9 letters in 3.
    size_t best = std::max<size_t>(name.size() / 3, 1) + 1;
    // A string of its own, because the reserved words are offered as temporaries that are gone
    // after their turn.
    std::string found;
    auto consider = [&](std::string_view other) {
        size_t longer = std::max(other.size(), name.size()), shorter = std::min(other.size(), name.size());
        // Names can't be closer than their lengths are apart, so those that can't win are dropped
        // before the costly comparison. Names with an underscore are not suggested.
        if (other.find('_') != other.npos || longer - shorter >= best || equalNoCase(other, name)) return;
        // Only a smaller distance replaces the name found, so among equals the first stays: local
        // names before those of the unit, then builtins, then reserved words.
        if (size_t distance = differingLetters(name, other); distance < best) {
            best = distance;
            found = other;
        }
    };
    const NameScopes& names = *compiler.instance.names;
    auto considerAll = [&](const SymbolTable& table) {
        for (const Symbol* symbol = table.First(); symbol; symbol = symbol->next) consider(symbol->name);
    };
    if (isType) {
        considerAll(names.unitTypes);
    } else {
        considerAll(names.localNames);
        considerAll(names.unitNames);
        for (const Builtin& row : builtinTable) consider(row.name);
    }
    for (const ReservedWord& word : allReservedWords()) {
        // Reserved words must be within one letter, however long the name is.
        if (differingLetters(name, word.name) > 1) continue;
        std::string written(word.name);
        written[0] = platform::toUpper(written[0]);
        consider(written);
    }
    return found;
}

std::string ErrorAdvice::AboutUnknownName(std::string_view name, const char* otherwise) const {
    // The line is 0 if the source has no procedure of that name. One that stands above and is
    // still unknown must have failed itself; one that stands below is merely too late.
    if (uint32_t line = compiler.source.LineOfProcedure(name)) {
        std::string place = "line " + std::to_string(line);
        bool isAbove = line <= compiler.scanner.Line();
        return isAbove ? place + " has an error"
                       : "it stands in " + place + ": move it up, or Declare it above";
    }
    for (const FailedDeclaration& failed : failedDeclarations)
        if (hasWord(failed.text, name)) return "line " + std::to_string(failed.line) + " has an error";
    // Known words of other dialects come before the search for similar names, which might offer
    // something that only looks alike.
    if (const char* known = adviceOnForeignFunction(name); known[0]) return known;
    std::string similar = SimilarName(name, false);
    return similar.empty() ? otherwise : "did you mean " + similar + "?";
}

void ErrorAdvice::ReportUnknownName(int16_t code, const char* name) {
    uint32_t line = compiler.source.LineOfProcedure(name);
    // The procedure stands above and there were errors already, so this one most likely follows
    // from them and the line is skipped without a message.
    bool isFaulty = compiler.errors.count && line && line < compiler.scanner.Line();
    if (isFaulty || IsOfFailedDeclaration(name))
        compiler.errors.SkipLine();
    else
        compiler.errors.With(AboutUnknownName(name)).RaiseError(code, name);
    NoteStop();  // the line makes no sense without it
}

bool ErrorAdvice::IsOfFailedDeclaration(std::string_view name) const {
    return std::ranges::any_of(failedDeclarations,
                               [&](const FailedDeclaration& failed) { return hasWord(failed.text, name); });
}

bool ErrorAdvice::IsFailedType(std::string_view name) const {
    return std::ranges::any_of(failedDeclarations, [&](const FailedDeclaration& failed) {
        // Only the first word counts, as a failed "Type Point" is kept as "Point".
        // IsOfFailedDeclaration looks for the name anywhere in the text instead.
        std::string_view rest = failed.text, declared = takeWord(rest);
        return !declared.empty() && equalNoCase(declared, name);
    });
}

std::string ErrorAdvice::AboutUnknownType(std::string_view name) const {
    if (const char* known = adviceOnForeignType(name); known[0]) return known;
    std::string similar = SimilarName(name, true);
    return similar.empty() ? "no Type of that name stands above" : "did you mean " + similar + "?";
}

std::string ErrorAdvice::FieldsOf(const SymbolTable& record) {
    std::string fields;
    // Gives "it has x, y"; a record without fields gives an empty text.
    for (const Symbol* field = record.First(); field; field = field->next)
        fields += (fields.empty() ? "it has " : ", ") + field->name;
    return fields;
}

std::string ErrorAdvice::AboutConversion(ORX_DATATYPE from, ORX_DATATYPE to) {
    auto isText = [](ORX_DATATYPE type) {
        return typeCodeOf(type) == TypeCode::String || typeCodeOf(type) == TypeCode::FixedString;
    };
    // Only pairs of a text and a number get advice here, one sentence for each direction.
    if (isText(from) && isNumericType(typeCodeOf(to))) return "Val gives the number of a text";
    return isText(to) && isNumericType(typeCodeOf(from)) ? "Str$ gives the text of a number" : "";
}

std::string ErrorAdvice::AboutParameter(ORX_DATATYPE wanted, ORX_DATATYPE given) const {
    // Arrays are settled first, since the names of the types alone would not show that difference.
    bool takesArray = wanted & ORX_DATATYPE_ARRAY, givesArray = given & ORX_DATATYPE_ARRAY;
    if (takesArray && !givesArray) return "it takes a whole array";
    if (givesArray && !takesArray) return "it takes one element, written name(index)";
    std::string wantedName = compiler.operands.TypeNameText(wanted),
                givenName = compiler.operands.TypeNameText(given);
    // Equal names would give "it takes Long, not Long", and naming Variant as the wanted type
    // would not help.
    bool isKnown = wantedName != givenName && typeCodeOf(wanted) != TypeCode::Variant;
    return isKnown ? "it takes " + wantedName + ", not " + givenName : "";
}

const char* ErrorAdvice::AboutOperands(ORX_DATATYPE left, ORX_DATATYPE right) {
    // Objects go first, so an object compared with a record gets the advice about Is.
    if (isObjectType(left) || isObjectType(right)) return "Is compares objects";
    bool hasRecord = typeCodeOf(left) == TypeCode::Record || typeCodeOf(right) == TypeCode::Record;
    return hasRecord ? "name a member of the record" : "";
}

std::string ErrorAdvice::AboutCharacter(char unknown) {
    constexpr std::string_view curvedQuotes = "\x84\x91\x92\x93\x94\xab\xbb";
    constexpr char unbreakableBlank = '\xa0';
    // The sets are searched byte by byte, so the character must be a single byte. One without a
    // case here gives an empty text.
    if (curvedQuotes.find(unknown) != curvedQuotes.npos) return "texts stand between straight quotes (\")";
    constexpr std::string_view dashes = "\x96\x97";
    if (dashes.find(unknown) != dashes.npos) return "it looks like a minus sign: type an ordinary one there";
    if (unknown == '%') return "Mod gives the remainder of a division";
    if (unknown == '|') return "Or joins conditions";
    if (unknown == '}') return "a block ends with End If, Next, Loop or the like";
    if (unknown == '_') return "a blank stands before it where the statement goes on in the next line";
    if (unknown == '[') return "an element is written name(index)";
    return unknown == unbreakableBlank ? "it looks like a blank: type an ordinary one there" : "";
}

// ---- The advice

// What to do about messages that always mean the same.
static const char* fixedAdvice(int16_t code) {
    // An empty text is the sign for For to go on with the place where reading stopped.
    switch (code) {
        case Message::ExpressionTypeMismatch:
        case Message::IllegalArguments: return "'&' joins texts, Val gives the number of a text";
        case Message::TypeMismatch: return "the value can't be converted; Val gives the number of a text";
        case Message::Overflow:
            return "the value is too large for its type; Long and Double take larger ones";
        case Message::WendWithoutWhile: return "no While is open here; a Do ends with Loop";
        case Message::ElseWithoutIf:
        case Message::ElseIfWithoutIf: return "a statement right behind Then ends its If";
        case Message::NotARecordType:
        case Message::ElementNotDefined: return "records and objects alone have members";
        case Message::UnknownArrayOrFunction: return "it is no array, and Mid gives parts of a text";
        case Message::InputTypeMismatch:
            return "Line Input reads into a String, Input into single members of a record";
        case Message::PrintTypeMismatch: return "print the members of a record one by one";
        case Message::ObjectRequired: return "Set is for objects, leave it out for other values";
        case Message::ArrayInExpression:
            return "an element is written name(index), and a whole array is passed without parentheses";
        case Message::ArrayNotDynamic: return "ReDim sizes arrays that Dim declares with empty parentheses";
        case Message::AssignmentToConstant: return "declare it with Dim to change it";
        case Message::VariableRedefinition: return "declare each name once";
        case Message::ByValueInMacroProcedure: return "leave it out, and call with (value) to pass a copy";
        case Message::ForAndNextInDifferentBlocks: return "the loop must end where it began";
        case Message::InvalidForVariable: return "a loop counts in a variable for numbers";
        case Message::NextWithoutFor: return "no For is open here";
        case Message::NextDoesNotMatchFor: return "the inner loop ends first";
        case Message::ExitForWithoutFor: return "no For is open here";
        case Message::ExitDoWithoutDo: return "no Do is open here";
        case Message::LoopWithoutDo: return "no Do is open here";
        case Message::InvalidFunctionType: return "a parameter can give back a record or an array";
        case Message::MissingAsType: return "a member is written name As type, and is no array";
        case Message::MissingQuote: return "a text ends on its line with a quote";
        case Message::MissingSubscripts: return "an element is written name(index)";
        case Message::ValueNotConstant: return "ReDim takes computed bounds, Const only constants";
        case Message::SubprogramUsedAsFunction: return "only a Function has a value";
        default: return "";
    }
}

std::string ErrorAdvice::AboutLoopEnd() const {
    Block open = OpenBlock();
    // The inner For is still open, so it is its own Next that is missing.
    if (open.token == T_FOR) return Unclosed(open);
    if (open.token == T_SUB || open.token == T_FUNCTION) return "";
    // Some other block is open: a Next inside an If that began after the For would end the loop
    // from within that If.
    return "a Next within the " + quoted(wordsOf(open.token)->opening) + " of line " +
           std::to_string(open.line) + " ends a loop from outside";
}

// A procedure begins where members are expected.
std::string ErrorAdvice::AboutMissingEndType() {
    std::string line = WholeLine();
    std::string_view rest = line;
    // Any other line is simply a bad member; the empty text then leaves the answer to fixedAdvice.
    if (!isOneOf(takeWord(rest), {"sub", "function"})) return "";
    Block type = OpenBlock();
    // Lets IsKnownFault recognise a later error about the same Type.
    reportedLines.push_back(type.line);
    return Unclosed(type);
}

void ErrorAdvice::NoteError(int16_t code) {
    // Makes IsKnownFault pass over the Case lines and the End Select of this Select.
    if (code == Message::SelectSyntaxError) inBadSelect = true;
    NoteFailedDeclaration();
    // If the failed line was to open a block, errors at that block's end can be told as
    // consequences.
    reportedLines.push_back(compiler.scanner.Line());
}

std::string ErrorAdvice::For(int16_t code) {
    constexpr int16_t aboutBlocks[] = {Message::UnexpectedEndOfFile, Message::MissingEndSelect,
                                       Message::MissingEndIf, Message::MissingEndType};
    bool isMisplaced = code == Message::IllegalStatement || code == Message::ErrorInStatement;
    bool isAboutBlock = std::ranges::find(aboutBlocks, code) != std::end(aboutBlocks);
    std::string advice;
    // Within a procedure a misplaced word points to a block, outside of one to the item that was
    // begun. Later steps may replace this advice.
    if (isMisplaced && IsStopped()) advice = IsInProcedure() ? AboutMisplacedWord() : AboutItem();
    // At the end of the file or the start of another procedure, the open block explains more than
    // the word that was met. Its line is noted so that the same block isn't reported twice.
    if (isAboutBlock || (isMisplaced && IsAtProcedureWord())) {
        Block block = OpenBlock();
        advice = Unclosed(block);
        reportedLines.push_back(block.line);
    }
    // A Case that was reported once stands for the whole Select, so the Case lines that follow
    // count as known.
    if (isMisplaced && IsStopped() && equalNoCase(stop.token, "case")) inBadSelect = true;
    if (code == Message::MissingAsType) advice = AboutMissingEndType();
    // An End with a wrong word behind it was probably meant for the open block, which therefore
    // counts as reported.
    if (isMisplaced && IsStopped() && equalNoCase(stop.before, "end"))
        reportedLines.push_back(OpenBlock().line);
    // In a Select the usual hint about Then would mislead, so this one comes before fixedAdvice is
    // asked.
    if (code == Message::ElseWithoutIf && OpenBlock().token == T_SELECT) advice = "write Case Else";
    if (code == Message::ProcedureKindMismatch)
        advice = compiler.state.procedureKind == T_SUB ? "this is a Sub" : "this is a Function";
    if (code == Message::ForAndNextInDifferentBlocks) advice = AboutLoopEnd();
    // The general sources fill in only if nothing special was found: first the fixed text for the
    // code, then the place where reading stopped, and that only if it is on this line.
    if (advice.empty()) advice = fixedAdvice(code);
    if (advice.empty() && IsStopped()) advice = AboutStop(code);
    return advice;
}
