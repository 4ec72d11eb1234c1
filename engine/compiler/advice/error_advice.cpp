/*
 * Finds a short hint for an error of the compiler from its code, the blocks that are open and the
 * place where reading stopped. NoteStop keeps that place in stop, and For goes from advice about
 * blocks through a fixed text for the code to AboutStop, which looks at the words around the stop.
 * The other methods give hints for single kinds of errors, such as unknown names or wrong types.
 * Reported lines, failed declarations, misused words and two flags are remembered between errors,
 * so that what merely follows from an earlier error can be recognized.
 */
#include "compiler/advice/error_advice.h"

#include <algorithm>

#include "compiler/advice/foreign_forms.h"
#include "compiler/advice/foreign_words.h"
#include "compiler/advice/similar_names.h"
#include "compiler/advice/words.h"
#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "compiler/source/reserved_words.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"
#include "core/symbols/variable_symbol.h"
#include "core/values/international.h"
#include "core/values/string.h"
#include "core/values/value_description.h"
#include "core/values/variant.h"
#include "platform/edit_distance.h"
#include "platform/letter_case.h"

using platform::editDistance, platform::equalNoCase;

namespace {

std::string quoted(std::string_view text) {
    return "'" + std::string(text) + "'";
}

// In place of a text stands a remark such as 'this'.
bool endsWithQuotes(std::string_view line) {
    // What codeOf leaves over is the remark with its leading quote. Behind x = 'this' the rest is
    // this', whose first quote is also its last character, so it counts. In 'it's' a quote comes
    // earlier, and it doesn't.
    std::string_view remark = trimmed(line.substr(codeOf(line).size()));
    if (remark.size() < 2 || !remark.ends_with('\'')) return false;
    remark.remove_prefix(1);
    return remark.find('\'') == remark.size() - 1;
}

}  // namespace

// ---- Blocks

namespace {

struct BlockWords {
    int token;
    const char* opening;
    const char* closing;
};

// A token that isn't listed here gets no advice about its block: wordsOf gives null for it, and
// Unclosed and UnclosedAbove return nothing.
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

// Gives the innermost block that began above the current line, or an empty Block. The list of open
// tokens is walked from the innermost outwards. Entries of the current line are skipped, since the
// statement being read is no block that waits for its end.
ErrorAdvice::Block ErrorAdvice::OpenBlock() const {
    Block found;
    for (int place = 0; place < compiler.OpenCount(); place++) {
        auto [token, line] = compiler.OpenAt(place);
        if (line == 0 || line >= compiler.scanner.LinesRead()) continue;
        // The condition of a Do begins with While too.
        if (found.token && (found.token != T_WHILE || line != found.line)) break;
        if (std::ranges::find(blocks, token, &BlockWords::token) != std::end(blocks)) found = {token, line};
    }
    const ForRecord* loop = compiler.loops.innermost;
    bool isInLoop = loop && loop->line > found.line && loop->line < compiler.scanner.LinesRead();
    return isInLoop ? Block{T_FOR, loop->line} : found;
}

static const BlockWords* wordsOf(int token) {
    auto words = std::ranges::find(blocks, token, &BlockWords::token);
    return words == std::end(blocks) ? nullptr : words;
}

std::string ErrorAdvice::TextOfUnclosed(const Block& block, uint32_t place) const {
    // The token must be listed in blocks, or this would follow a null pointer. Both callers test
    // it with wordsOf first.
    const BlockWords& words = *wordsOf(block.token);
    return quoted(words.opening) + " of " + compiler.source.TextOf(block.line, place) +
           " still waits for its " + quoted(words.closing);
}

// What an included file has begun and left open is to be ended there.
Advice ErrorAdvice::Unclosed(const Block& block) const {
    if (!wordsOf(block.token)) return {};
    // There is a value when the block was left open in an included file. The message then moves to
    // that place, and the opening line is described as seen from the block's own line instead of
    // the line read last.
    const std::optional<SourceLine> end = compiler.source.EndBehind(block.line);
    Advice advice = TextOfUnclosed(block, end ? block.line : compiler.scanner.LinesRead());
    advice.place = end;
    return advice;
}

// The word that doesn't fit may be the wrong one, so that the message stays at its line.
std::string ErrorAdvice::UnclosedAbove(const Block& block) const {
    // Without an open block the token is 0, which gives an empty text, so callers may pass what
    // OpenBlock returns without a test.
    return wordsOf(block.token) ? TextOfUnclosed(block, compiler.scanner.LinesRead()) : "";
}

bool ErrorAdvice::IsReported(const Block& block) const {
    // Blocks are recognized by their line alone, so any error reported on the line that opens a
    // block also counts for that block.
    return std::ranges::find(reportedLines, block.line) != reportedLines.end();
}

bool ErrorAdvice::IsInProcedure() const {
    // Looks through all open tokens, because a procedure may lie outside of several other blocks.
    for (int place = 0; place < compiler.OpenCount(); place++)
        if (int token = compiler.OpenAt(place).token; token == T_SUB || token == T_FUNCTION) return true;
    return false;
}

bool ErrorAdvice::IsStopped() const {
    // The stop is kept while reading goes on, so its words mean something only on the line where
    // it was noted. What reads stop for the current error has to ask this first.
    return stop.line == compiler.scanner.LinesRead();
}

// A procedure begins or ends there.
bool ErrorAdvice::IsAtProcedureWord() const {
    // NoteStop moves an End at the start of a line from the token to the text before it. With
    // nothing behind it, the token is then empty.
    bool isEndAlone = stop.token.empty() && equalNoCase(stop.before, "end");
    return IsStopped() &&
           (isEndAlone || isOneOf(stop.token, {"sub", "function", "private", "static", "declare"}));
}

// Tells whether the error at the stop is a consequence of one that was reported. After a bad
// Select this holds for each Case, and for the End Select too, which clears the flag and still
// returns true. A procedure word is a consequence when the block left open above it was reported.
bool ErrorAdvice::IsKnownFault() {
    if (inBadSelect && equalNoCase(stop.token, "case")) return true;
    if (inBadSelect && equalNoCase(stop.before, "end") && equalNoCase(stop.token, "select"))
        return std::exchange(inBadSelect, false);
    return IsAtProcedureWord() && IsReported(OpenBlock());
}

std::string ErrorAdvice::WholeLine() const {
    // The three parts of the scanner together give the line, wherever in it the current token
    // lies.
    const Scanner& scanner = compiler.scanner;
    std::string line(scanner.TextBeforeToken());
    return line.append(scanner.TokenText()).append(scanner.TextAfterToken());
}

bool ErrorAdvice::IsAtProcedureEnd() const {
    std::string line = WholeLine();
    std::string_view rest = line;
    // takeWord removes the word it returns from rest, so the second call reads the word behind
    // End.
    return equalNoCase(takeWord(rest), "end") && isOneOf(takeWord(rest), {"sub", "function"});
}

// Tells an If that ends with its line from one that opens a block. "If x Then y = 1" has text
// behind Then and gives true, "If x Then" gives false. A remark behind Then doesn't count, since
// codeOf cuts it off first.
bool ErrorAdvice::IsLineIf() const {
    std::string line = WholeLine();
    std::string_view rest = trimmed(codeOf(line));
    while (!rest.empty()) {
        if (equalNoCase(takeWord(rest), "then")) return !trimmed(rest).empty();
        // takeWord gives nothing at a sign such as '=' or '(', so one character is dropped by
        // hand; otherwise the loop would never end.
        rest.remove_prefix(std::min<size_t>(rest.size(), 1));
    }
    // Without Then, as in "If x y = 1" stopped at y, a word at the stop is taken for the beginning
    // of the statement.
    std::string_view statement = stop.token;  // the word is missing
    return IsStopped() && !takeWord(statement).empty();
}

// ---- Where reading stopped

void ErrorAdvice::NoteStop() {
    // Copies are kept because the scanner goes on. The text before the token is cut where a remark
    // begins, and endsWithQuotes looks at the uncut text, since it needs the remark.
    stop = {compiler.scanner.LinesRead(),
            std::string(trimmed(compiler.scanner.TokenText())),
            std::string(trimmed(codeOf(compiler.scanner.TextBeforeToken()))),
            std::string(trimmed(compiler.scanner.TextAfterToken())),
            compiler.scanner.TextBeforeToken().ends_with('"'),
            endsWithQuotes(compiler.scanner.TextBeforeToken())};
    if (!stop.before.empty() || !equalNoCase(stop.token, "end")) return;
    // The word behind End tells what it is about.
    std::string_view rest = stop.after;
    // "End If" stopped at End becomes End before the token, If as the token and nothing after it,
    // the same form as when reading stops at the If. rest is a view into stop.after, which is why
    // that is replaced last.
    stop.before = std::exchange(stop.token, std::string(takeWord(rest)));
    stop.after = std::string(trimmed(rest));
}

std::string ErrorAdvice::AboutReservedWord(std::string_view word) {
    // Remembered so that AboutStop gives the same advice wherever reading stops at this word
    // again, even if the code of that error doesn't ask for a name.
    misusedWords.emplace_back(word);
    return quoted(word) + " is a reserved word: choose another name";
}

// Keeps what a faulty line would have declared, so that later uses of these names aren't taken for
// new errors. Of a procedure only the name is kept. Of another declaration all code behind its
// first word is kept: "Dim a, b As Foo" leaves "a, b As Foo", in which both a and b are found.
void ErrorAdvice::NoteFailedDeclaration() {
    std::string line = WholeLine();
    std::string_view rest = line;
    std::string_view first = takeWord(rest);
    if (isOneOf(first, {"sub", "function"}))
        failedDeclarations.push_back({compiler.scanner.LinesRead(), std::string(takeWord(rest))});
    else if (isOneOf(first, {"dim", "static", "global", "const"}) || !IsInProcedure())
        failedDeclarations.push_back({compiler.scanner.LinesRead(), std::string(codeOf(rest))});
}

// Of a procedure whose first line can't be read, the other lines say nothing.
bool ErrorAdvice::IsInBadProcedure() {
    // Call this only for a line that has an error. If the line begins a procedure, that procedure
    // is marked as bad from here on.
    std::string line = stop.before + ' ' + stop.token + ' ' + stop.after;
    std::string_view rest = line, first = takeWord(rest);
    if (isOneOf(first, {"public", "end"})) {
        std::string_view second = takeWord(rest);
        bool isProcedure = isOneOf(second, {"sub", "function"});
        // The End Sub or End Function of a bad procedure still belongs to it, but clears the flag
        // for the lines that follow.
        if (isProcedure && equalNoCase(first, "end")) return std::exchange(inBadProcedure, false);
        if (isProcedure) first = second;
    }
    // The first line of a procedure sets the flag and returns false, so that its own error is
    // still reported. The lines after it return true. A misspelt Function with one wrong letter
    // counts as a beginning too.
    bool begins = isOneOf(first, {"sub", "function"}) || editDistance(first, "function") == 1;
    return std::exchange(inBadProcedure, begins || inBadProcedure) && !begins;
}

// An end that belongs to another block than the one that is open.
std::string ErrorAdvice::AboutOtherBlock() {
    Block open = OpenBlock();
    // Directly within a procedure no other block is to blame. The empty text lets For fall back to
    // the fixed advice, such as "no While is open here" for a Wend.
    if (!open.token || open.token == T_SUB || open.token == T_FUNCTION) return "";
    // When a Wend meets an open If, the advice names the If. Its line is noted, so that the End If
    // missing there counts as reported.
    reportedLines.push_back(open.line);
    return UnclosedAbove(open);
}

// The statement belongs to a block that isn't there, or lies outside of the one that is open.
std::string ErrorAdvice::AboutMisplacedWord() const {
    std::string_view rest = stop.before, first = takeWord(rest), word = stop.token;
    // Only a word that begins the line, or stands right behind End, can be judged here. Elsewhere
    // the stop lies within a statement.
    if (!first.empty() && !equalNoCase(first, "end")) return "";
    // "End While" or "End Loop" closes nothing in this language. If a block is open, the advice
    // names the words that do close it.
    if (!first.empty() && isOneOf(word, {"while", "do", "for", "loop", "next", "wend"})) {
        Block open = OpenBlock();
        bool isInBlock = open.token && open.token != T_SUB && open.token != T_FUNCTION;
        return isInBlock ? UnclosedAbove(open) : "no loop is open here";
    }
    // Finds the block that the word needs around it. Loop and Wend come here only as the first
    // word of a line, since the forms behind End have returned above.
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
    // Another block lies between the word and its procedure, so that one is named as still open.
    // With no block at all the text stays empty.
    if (open.token != T_SUB && open.token != T_FUNCTION) return UnclosedAbove(open);
    // All the tokens chosen above are listed in blocks, so wordsOf can't give null here.
    std::string advice = "no " + quoted(wordsOf(token)->opening) + " is open here";
    // "If x Then y = 1" is complete at the end of its line, so an Else on the next line finds no
    // If.
    return token == T_IF ? advice + "; a statement right behind Then ends its If" : advice;
}

// A statement that gives a value to a reserved word.
std::string ErrorAdvice::AboutAssignedWord() {
    std::string_view rest = stop.before, token = stop.token, first = takeWord(rest);
    if (first.empty()) first = token;
    // These words begin a condition, in which '=' compares.
    if (!lookupReservedWord(first) || isOneOf(first, {"if", "elseif", "while"})) return "";
    // Comparing addresses tells where the word came from, even when both texts are equal. In "Next
    // = 5" reading may stop at Next, with the '=' behind the stop, or at the '=', with Next before
    // it; each case looks for the '=' in another place.
    bool isFirst = first.data() == token.data();
    bool isAssigned = isFirst ? stop.after.starts_with('=')
                              : trimmed(rest).starts_with('=') || (trimmed(rest).empty() && token == "=");
    return isAssigned ? AboutReservedWord(first) : "";
}

// A reserved word where a statement declares a name: the token itself, or the word before it, which a rule
// has taken for a part of the statement.
std::string ErrorAdvice::ReservedName() const {
    std::string_view rest = stop.before, last = lastWord(stop.before);
    if (!isOneOf(takeWord(rest), {"dim", "static", "global", "const", "redim", "for"})) return "";
    rest = trimmed(rest);
    // In "Dim Next As Integer" stopped at Next, only Dim stands before, so the token itself is the
    // bad name. Const may stand between, as in "Global Const". Each is left out because "For Each"
    // is a proper beginning.
    if (rest.empty() || equalNoCase(rest, "const"))
        return lookupReservedWord(stop.token) && !equalNoCase(stop.token, "each") ? stop.token : "";
    // In "Dim Shared As Integer" reading stops at As, where the name should already have ended.
    // Shared is the only word behind Dim, so it was meant as the name. With a further word behind
    // it, rest and last differ.
    bool isNameEnd = stop.token.empty() || isOneOf(stop.token, {"as", ",", "(", "="});
    return isNameEnd && rest == last && isOneOf(last, {"shared", "preserve"}) ? std::string(last) : "";
}

std::string ErrorAdvice::NameToDeclare() const {
    // ReservedName reads the stop, which may belong to an earlier line; then the current token is
    // used.
    std::string reserved = IsStopped() ? ReservedName() : "";
    return reserved.empty() ? std::string(compiler.scanner.TokenText()) : reserved;
}

// The tests go from the special to the general, and the first that knows something wins. A new one
// belongs before the test of the token at the end, which answers for every stop that has a token.
// The caller has to make sure that the stop lies on the current line.
std::string ErrorAdvice::AboutStop(int16_t code) {
    if (std::string reserved = ReservedName(); !reserved.empty()) return AboutReservedWord(reserved);
    if (code == Message::SharedInProcedure) return "leave out Shared";
    bool isReserved = !stop.token.empty() && lookupReservedWord(stop.token);
    // With these codes a name was expected, so a reserved word at the stop was probably meant as
    // one.
    bool wantsName = code == Message::IllegalRedefinition || code == Message::InvalidProcedureDefinition ||
                     code == Message::BadTypeStatement;
    auto isSame = [&](const std::string& word) { return equalNoCase(word, stop.token); };
    bool isMisused = isReserved && std::ranges::any_of(misusedWords, isSame);
    if (isReserved && (wantsName || isMisused)) return AboutReservedWord(stop.token);
    if (std::string known = adviceOnForeignForm(stop, WholeLine()); !known.empty()) return known;
    if (std::string known = AboutFunctionBeforeStop(); !known.empty()) return known;
    if (std::string known = AboutAssignedWord(); !known.empty()) return known;
    if (code == Message::InvalidType && equalNoCase(stop.token, "date")) return AboutUnknownType(stop.token);
    // An open parenthesis tells a bound from a name: "Dim a(n)" stopped at n has "Dim a(" before
    // it and gets the advice on bounds, while "Dim 5" has none.
    if (code == Message::IllegalRedefinition && stop.before.find('(') == stop.before.npos)
        return "a name must stand there";
    if (code == Message::IllegalRedefinition)
        return "a bound is a number or a constant; ReDim takes computed ones";
    if (!stop.token.empty())
        return (isReserved ? "reading stopped at the reserved word " : "reading stopped at ") +
               quoted(stop.token);
    // From here on the token is empty, so the statement ended too early. "x = Len(a" has one '('
    // and no ')'.
    bool lacksEnd = std::ranges::count(stop.before, '(') > std::ranges::count(stop.before, ')');
    if (lacksEnd) return "a ')' is missing";
    return stop.endsWithQuotes ? "texts stand between double quotes, and ' begins a remark"
                               : "something is missing at the end of the line";
}

// ---- Outside of procedures

std::string ErrorAdvice::AboutItem() {
    std::string_view rest = stop.before, first = takeWord(rest), second = takeWord(rest);
    // Reading may have stopped at the first word itself. The second word is then looked for behind
    // the stop instead of before it.
    if (first.empty()) {
        first = stop.token;
        rest = stop.after;
        second = takeWord(rest);
    }
    if (beginsForeignRemark(WholeLine())) return adviceOnRemarks;
    if (editDistance(first, "function") == 1) {
        // The lines of the body would all fail as well. With the flag set, IsInBadProcedure
        // recognizes them as consequences.
        inBadProcedure = true;
        return "did you mean Function?";
    }
    if (equalNoCase(first, "static")) return "write Dim";
    if (equalNoCase(first, "private")) return "leave out Private, which is for procedures";
    if (equalNoCase(first, "public")) return "leave out Public, or write Global for a variable";
    if (isOneOf(first, {"sub", "function"})) {
        // In "Sub Next" stopped at Next, the name is the token, and nothing stands between it and
        // Sub.
        std::string_view name = second.empty() ? std::string_view(stop.token) : second;
        if (lookupReservedWord(name)) return AboutReservedWord(name);
        return "";
    }
    inBadProcedure = true;  // its first line may be missing
    return "statements belong between Sub Main and End Sub";
}

// ---- Names

// "EndIf" or "EndWhile".
static bool isJoinedEnd(std::string_view name) {
    constexpr std::string_view end = "End";
    // "EndIf" is read as one name and split here after three letters. substr throws when its start
    // lies behind the end of the text, hence the min for short names. "End" alone leaves an empty
    // rest, which isn't in the list.
    return equalNoCase(name.substr(0, end.size()), end) &&
           isOneOf(name.substr(std::min(name.size(), end.size())),
                   {"if", "select", "with", "while", "do", "for"});
}

// Looks for the reason from the surest to the vaguest: a procedure of the source, a failed
// declaration, a function of another language, a joined End, a file name without quotes and at
// last a similar name. The caller's text is used when nothing fits.
std::string ErrorAdvice::AboutUnknownName(std::string_view name, const char* otherwise) const {
    if (uint32_t line = compiler.source.LineOfProcedure(name)) {
        std::string place = "line " + std::to_string(line);
        // A procedure that begins above and is still unknown must have failed itself. One further
        // down just hasn't been read yet.
        bool isAbove = line <= compiler.scanner.Line();
        return isAbove ? place + " has an error"
                       : "it stands in " + place + ": move it up, or Declare it above";
    }
    for (const FailedDeclaration& failed : failedDeclarations)
        if (hasWord(failed.text, name)) return compiler.source.TextOf(failed.line) + " has an error";
    // These functions give an empty text, not null, when they know nothing, so the first character
    // is tested.
    if (const char* known = adviceOnForeignFunction(name); known[0]) return known;
    if (isJoinedEnd(name)) return UnclosedAbove(OpenBlock());
    std::string line = WholeLine();
    std::string_view rest = line;
    if (equalNoCase(takeWord(rest), "open")) return "the name of a file stands between quotes";
    std::string similar = similarName(*compiler.instance.names, name);
    return similar.empty() ? otherwise : "did you mean " + similar + "?";
}

void ErrorAdvice::ReportUnknownName(int16_t code, const char* name) {
    uint32_t line = compiler.source.LineOfProcedure(name);
    // After an earlier error, a procedure above that isn't known is taken for a consequence of it,
    // just as a name from a failed declaration is. The line is then skipped without a message.
    bool isFaulty = compiler.errors.count && line && line < compiler.scanner.Line();
    if (isFaulty || IsOfFailedDeclaration(name))
        compiler.errors.SkipLine();
    else
        compiler.errors.With(AboutUnknownName(name)).RaiseError(code, name);
    // An "EndIf" was meant to close the block, so that block counts as reported and its missing
    // end isn't an error of its own.
    if (isJoinedEnd(name)) reportedLines.push_back(OpenBlock().line);
    NoteStop();  // the line makes no sense without it
}

bool ErrorAdvice::IsOfFailedDeclaration(std::string_view name) const {
    // The name may stand anywhere in the kept text, since one Dim can declare several names.
    return std::ranges::any_of(failedDeclarations,
                               [&](const FailedDeclaration& failed) { return hasWord(failed.text, name); });
}

bool ErrorAdvice::IsFailedType(std::string_view name) const {
    return std::ranges::any_of(failedDeclarations, [&](const FailedDeclaration& failed) {
        // A type is declared by the first word of the kept text alone. In "p As Point" the name
        // Point is only used, so it must not count as declared there.
        std::string_view rest = failed.text, declared = takeWord(rest);
        return !declared.empty() && equalNoCase(declared, name);
    });
}

std::string ErrorAdvice::AboutUnknownType(std::string_view name) const {
    if (const char* known = adviceOnForeignType(name); known[0]) return known;
    std::string similar = similarType(*compiler.instance.names, name);
    return similar.empty() ? "no Type of that name stands above" : "did you mean " + similar + "?";
}

std::string ErrorAdvice::FieldsOf(const SymbolTable& record) {
    std::string fields;
    // Two fields x and y give "it has x, y". A record without fields gives an empty text.
    for (const Symbol* field = record.First(); field; field = field->next)
        fields += (fields.empty() ? "it has " : ", ") + field->name;
    return fields;
}

std::string ErrorAdvice::AboutMember(const HostClass& type, std::string_view name, bool isSet) {
    bool canBeRead = false, canBeSet = false;
    // Members of the parent classes count too, and each overload adds what it allows: a property
    // put makes the member settable, any other form makes it readable.
    for (const HostClass* owner = &type; owner; owner = owner->parent) {
        const ProcedureSymbol* member = owner->FindRegisteredMember(name);
        const ProcDescriptor* form = member ? member->overloads.get() : nullptr;
        for (; form; form = form->next.get()) (form->IsPropertyPut() ? canBeSet : canBeRead) = true;
    }
    // A member that exists in one direction only gets its own advice. In the other cases a similar
    // name is looked for.
    if (canBeRead && !canBeSet && isSet) return "it can't be set";
    if (canBeSet && !canBeRead && !isSet) return "it can only be set";
    std::string similar = similarMember(type, name);
    return similar.empty() ? "" : "did you mean " + similar + "?";
}

// A Variant may hold an object, but only the class of a variable tells which members there are.
const char* ErrorAdvice::AboutNoMembers(const Symbol* owner, ORX_DATATYPE type) {
    // The owner may be null. Only variables and parameters are considered, because only their
    // declaration can be changed to As Object.
    bool isVariable = owner && (owner->kind == SymbolKind::Variable || owner->kind == SymbolKind::Parameter);
    return isVariable && typeCodeOf(type) == TypeCode::Variant
               ? "to use an object's members, declare it As Object or as its class"
               : "";
}

// A variable that needs no declaration, but is misspelt when nothing ever sets it.
std::string ErrorAdvice::AboutNewVariable(std::string_view name) const {
    // "cuont = 1" sets the name and is a fair first use. In "x = cuont" a known count is
    // suggested, but only if no line of the source sets cuont.
    if (setsVariable(WholeLine(), name)) return "";
    std::string similar = similarVariable(*compiler.instance.names, name);
    return similar.empty() || compiler.source.Sets(name) ? "" : "did you mean " + similar + "?";
}

std::string ErrorAdvice::AboutMissingParentheses(std::string_view name) const {
    std::string line = WholeLine(), known = adviceOnCall(line);
    if (!known.empty()) return known;
    std::string_view rest = codeOf(line);
    while (!rest.empty()) {
        std::string_view word = takeWord(rest);
        // A '$' belongs to the name before it and is dropped, so that beginsArgument sees what
        // follows the whole name. Where no word begins, one character is dropped, so that the loop
        // moves on. Behind a plain word the blank is kept.
        bool hasOther = word.empty() || rest.starts_with('$');
        rest.remove_prefix(std::min<size_t>(rest.size(), hasOther));
        if (equalNoCase(word, name) && beginsArgument(rest)) return adviceOnParentheses(word);
    }
    return "";
}

// A function whose arguments may be left out, and that has some behind it.
std::string ErrorAdvice::AboutFunctionBeforeStop() const {
    std::string_view before = stop.before;
    if (before.ends_with('$')) before.remove_suffix(1);
    std::string_view name = lastWord(before);
    // A name that fills the whole text before the stop begins the statement, where a call needs no
    // parentheses. In "x = Len a" stopped at a, more stands before Len, so it is used for its
    // value. The blank restores the gap that trimming took away.
    if (name.empty() || name.size() == before.size() || !beginsArgument(" " + stop.token)) return "";
    const Symbol* symbol = lookupSymbol(name, compiler.instance, AskHost::No);
    bool isFunction = isReservedFunction(name) || (symbol && symbol->kind == SymbolKind::Procedure);
    return isFunction ? adviceOnParentheses(name) : "";
}

// Where a name is used already that is declared now.
std::string ErrorAdvice::AboutTakenName(const Symbol& earlier) const {
    if (earlier.kind == SymbolKind::FunctionResult) return "the value of the function has that name";
    if (earlier.kind == SymbolKind::Parameter) return "a parameter has that name, and needs no Dim";
    // Compares addresses, not names: a symbol of the program or of the engine may share its name
    // with one of the macro, and only the symbol given here matters.
    bool isOfMacro = compiler.instance.names->unitNames.Find(earlier.name) == &earlier ||
                     compiler.instance.names->localNames.Find(earlier.name) == &earlier;
    if (earlier.kind == SymbolKind::Procedure && isOfMacro) {
        uint32_t line = compiler.source.LineOfProcedure(earlier.name);
        return line ? "a procedure has that name, in line " + std::to_string(line)
                    : "a procedure has that name";
    }
    if (!isOfMacro && earlier.kind != SymbolKind::Procedure)
        return "the program has that name: choose another";
    if (!isOfMacro) return "a function has that name: choose another, or declare it inside a Sub";
    // Results, parameters, procedures and all symbols from outside the macro have returned above.
    // What is left is read as a variable of the macro.
    const auto& variable = static_cast<const VariableSymbol&>(earlier);
    std::string place = "line " + std::to_string(variable.line);
    if (!variable.line) return "declare each name once";
    // A variable without Dim came into being at its first use. A declaration further down then
    // comes too late and has to move above that line.
    return variable.hasDim ? place + " declares that name already"
                           : place + " uses it already: declare it above that line";
}

// A variable that is no array stands before arguments.
std::string ErrorAdvice::AboutNoArray(const VariableSymbol& variable) const {
    // A variable that shares its name with a function hides it, so the parentheses were probably
    // meant as a call. The advice is then to rename the variable.
    bool isHiding =
        findBuiltinSymbol(variable.name, compiler.instance) || compiler.source.LineOfProcedure(variable.name);
    if (isHiding) {
        std::string place = variable.line ? ", in line " + std::to_string(variable.line) : "";
        return "a variable has the name of that function" + place + ": choose another for it";
    }
    std::string line = WholeLine();
    std::string_view rest = line;
    // The variable begins the line and no parenthesis follows directly, so the line was taken for
    // a statement with arguments.
    if (equalNoCase(takeWord(rest), variable.name) && !rest.starts_with('('))
        return "a value alone is no statement; write " + variable.name + " = ... to change it";
    return variable.kind == SymbolKind::Parameter
               ? "a parameter that takes an array is written " + variable.name + "()"
               : "";
}

const char* ErrorAdvice::AboutOverflow(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::Integer: return "an Integer ends at 32767; Long takes larger numbers";
        case TypeCode::Long: return "a Long ends at 2147483647; Double takes larger numbers";
        default: return "the number is too large for its type";
    }
}

std::string ErrorAdvice::AboutConversion(ORX_DATATYPE from, ORX_DATATYPE to) {
    auto isText = [](ORX_DATATYPE type) {
        return typeCodeOf(type) == TypeCode::String || typeCodeOf(type) == TypeCode::FixedString;
    };
    // Texts of fixed length count as texts as well. A text that goes to a number is tested before
    // records, and the way back comes last.
    if (isText(from) && isNumericType(typeCodeOf(to))) return "Val gives the number of a text";
    if (typeCodeOf(to) == TypeCode::Record || typeCodeOf(from) == TypeCode::Record)
        return "name a member of the record";
    return isText(to) && isNumericType(typeCodeOf(from)) ? "CStr gives the text of a number" : "";
}

std::string ErrorAdvice::AboutConstant(const Operand& operand, TypeCode wanted) const {
    if (!operand.Is(operandConstant)) return "";
    if (operand.constant.type == ORX_VT_NULL) return "only a Variant can be Null";
    if (operand.constant.type != ORX_VT_STRING) return "";
    const std::string_view text = textOf(operand.constant.asString);
    if (wanted == TypeCode::Date) return quotedText(text) + " is no date";
    if (!isNumericType(wanted)) return "";
    // The text is converted on trial to see whether it holds a number. "12" succeeds, so only its
    // quotes are wrong. A text that fails gets advice that depends on the decimal separator in
    // use.
    ORX_VARIANT number{};
    if (!changeVariantType(compiler.context, number, operand.constant, ORX_VT_DOUBLE))
        return "a number stands without quotes";
    const std::string advice = adviceOnNumber(text, compiler.instance.international->decimalSeparator);
    return quotedText(text) + " is no number" + (advice.empty() ? "" : "; " + advice);
}

std::string ErrorAdvice::TypeName(ORX_DATATYPE type) const {
    // Classes are named by their descriptor. Other types, and objects without a known descriptor,
    // get the general name of their type.
    const TypeDescriptor* known =
        isObjectType(type) ? descriptorFromTypeHandle(compiler.instance, typeHandleOf(type)) : nullptr;
    return known ? known->name : compiler.operands.TypeNameText(type);
}

std::string ErrorAdvice::AboutObject(ORX_DATATYPE type) const {
    const std::string name = TypeName(type);
    // A class name that begins with '_' isn't offered for a declaration; Variant takes its place.
    return "a variable for it is declared As " + (name.starts_with('_') ? "Variant" : name);
}

std::string ErrorAdvice::AboutParameter(ORX_DATATYPE wanted, ORX_DATATYPE given) const {
    // Whether a type is an array is a single bit beside its type code, so it is compared before
    // the names, which then tell the elements apart.
    bool takesArray = wanted & ORX_DATATYPE_ARRAY, givesArray = given & ORX_DATATYPE_ARRAY;
    if (takesArray && !givesArray) return "it takes a whole array";
    if (givesArray && !takesArray)
        return "it takes one element, written name(index); a parameter that takes an array is written name()";
    std::string wantedName = TypeName(wanted), givenName = TypeName(given);
    // Equal names would give "it takes Long, not Long". A Variant isn't a matter of the wrong
    // type, so nothing is said about it.
    bool isKnown = wantedName != givenName && typeCodeOf(wanted) != TypeCode::Variant;
    return isKnown ? "it takes " + wantedName + ", not " + givenName : "";
}

const char* ErrorAdvice::AboutOperands(ORX_DATATYPE left, ORX_DATATYPE right) {
    if (isObjectType(left) || isObjectType(right)) return "Is compares objects";
    bool hasRecord = typeCodeOf(left) == TypeCode::Record || typeCodeOf(right) == TypeCode::Record;
    return hasRecord ? "name a member of the record" : "";
}

const char* ErrorAdvice::AboutNumbers(int16_t error, std::string_view operation) {
    if (error == Message::IllegalArguments) return "it takes whole numbers up to 2147483647";
    if (error != Message::Overflow) return "";
    return operation == "division" ? "the result is too large, or 0 is divided by 0"
                                   : "the result is too large";
}

// ---- The advice

// What to do about messages that always mean the same.
static const char* fixedAdvice(int16_t code) {
    // The empty text of the default sends For on to AboutStop. It must not be null, because Advice
    // makes a std::string of it.
    switch (code) {
        case Message::ExpressionTypeMismatch:
        case Message::IllegalArguments: return "'&' joins texts, Val gives the number of a text";
        case Message::TypeMismatch: return "the value can't be converted; Val gives the number of a text";
        case Message::Overflow:
            return "the value is too large for its type; Long and Double take larger ones";
        case Message::BadRecordNumber: return "records count from 1";
        case Message::WendWithoutWhile: return "no While is open here";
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
    if (open.token == T_FOR) return UnclosedAbove(open);
    if (open.token == T_SUB || open.token == T_FUNCTION) return "";
    return "a Next within the " + quoted(wordsOf(open.token)->opening) + " of " +
           compiler.source.TextOf(open.line) + " ends a loop from outside";
}

// A procedure begins where members are expected.
Advice ErrorAdvice::AboutMissingEndType() {
    std::string line = WholeLine();
    std::string_view rest = line;
    // Any other line is just a faulty member, for which the empty text leads to the fixed advice
    // on members.
    if (!isOneOf(takeWord(rest), {"sub", "function"})) return "";
    Block type = OpenBlock();
    // The type counts as reported from now on, so the procedure word that revealed the missing End
    // Type isn't a second error.
    reportedLines.push_back(type.line);
    return Unclosed(type);
}

// Records an error for the judgement of later ones. Since blocks are compared by line, a block
// that opens on this line counts as reported, and IsKnownFault can pass over its missing end.
void ErrorAdvice::NoteError(int16_t code) {
    if (code == Message::SelectSyntaxError) inBadSelect = true;
    NoteFailedDeclaration();
    reportedLines.push_back(compiler.scanner.LinesRead());
}

// A file that is included twice declares its names twice.
Advice ErrorAdvice::AboutRepeatedFile(int16_t code) const {
    constexpr int16_t redefinitions[] = {Message::VariableRedefinition,   Message::RecordTypeRedefinition,
                                         Message::DialogTypeRedefinition, Message::ProcedureRedefinition,
                                         Message::IllegalRedefinition,    Message::DuplicateDefaultType,
                                         Message::DuplicateOption,        Message::OptionBaseAfterArray};
    // Only errors about something declared twice can come from a file that is included twice.
    if (std::ranges::find(redefinitions, code) == std::end(redefinitions)) return {};
    const auto repeated = compiler.source.RepeatedFile();
    if (!repeated) return {};
    Advice advice = compiler.source.CurrentName() + std::string(" is included in ") +
                    compiler.source.TextOf(repeated->first, repeated->second) + " already";
    // The message moves to the line that includes the file again, since nothing in the file itself
    // needs a change.
    advice.place = compiler.source.LineOf(repeated->second);
    return advice;
}

// Each step may replace the advice of the one before, its place included, so their order matters.
// The fixed text and AboutStop come last and only fill in when no step has found anything. The
// call also updates what is remembered, so it belongs to an error that is really reported.
Advice ErrorAdvice::For(int16_t code) {
    constexpr int16_t aboutBlocks[] = {Message::UnexpectedEndOfFile, Message::MissingEndSelect,
                                       Message::MissingEndIf, Message::MissingEndType};
    bool isMisplaced = code == Message::IllegalStatement || code == Message::ErrorInStatement;
    bool isAboutBlock = std::ranges::find(aboutBlocks, code) != std::end(aboutBlocks);
    Advice advice;
    // Both methods read the stop, so it must lie on this line.
    if (isMisplaced && IsStopped()) advice = IsInProcedure() ? AboutMisplacedWord() : AboutItem();
    if (isAboutBlock || (isMisplaced && IsAtProcedureWord())) {
        // The block is noted as reported after its advice is made. The same open block would
        // otherwise be named again at the next procedure word.
        Block block = OpenBlock();
        advice = Unclosed(block);
        reportedLines.push_back(block.line);
    }
    // A Case outside of a Select means that the Select above is missing or broken, so the further
    // Cases and the End Select count as known.
    if (isMisplaced && IsStopped() && equalNoCase(stop.token, "case")) inBadSelect = true;
    if (code == Message::MissingAsType) advice = AboutMissingEndType();
    // A faulty End or Until was still meant to close the open block, whose end must not be missed
    // a second time.
    if (isMisplaced && IsStopped() && (equalNoCase(stop.before, "end") || equalNoCase(stop.token, "until")))
        reportedLines.push_back(OpenBlock().line);
    // Within a Select, an Else without an If is most likely the branch for all other values.
    if (code == Message::ElseWithoutIf && OpenBlock().token == T_SELECT) advice = "write Case Else";
    if (code == Message::ProcedureKindMismatch)
        advice = compiler.state.procedureKind == T_SUB ? "this is a Sub" : "this is a Function";
    if (code == Message::ForAndNextInDifferentBlocks) advice = AboutLoopEnd();
    constexpr int16_t ends[] = {Message::WendWithoutWhile, Message::LoopWithoutDo, Message::NextWithoutFor};
    // AboutOtherBlock gives an empty text when no other block is open, and the fixed advice then
    // says that no such loop is open.
    if (std::ranges::find(ends, code) != std::end(ends)) advice = AboutOtherBlock();
    if (advice.text.empty()) advice = fixedAdvice(code);
    if (advice.text.empty() && IsStopped()) advice = AboutStop(code);
    return advice;
}
