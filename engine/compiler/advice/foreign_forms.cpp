/*
 * Chooses one piece of advice for a statement or character that doesn't fit the language, and
 * returns an empty text where no rule applies. adviceOnForeignForm is a chain in which the first
 * match wins: operators, the tables of foreign words, tests by the statement's first word, and
 * then mostly tests of the token and its neighbours. Later tests rely on earlier ones having
 * returned, so a new test has to stand where a broader one can't hide it.
 */
#include "compiler/advice/foreign_forms.h"

#include "compiler/advice/foreign_words.h"
#include "compiler/advice/words.h"
#include "compiler/source/source_reader.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

using platform::equalNoCase;

bool beginsForeignRemark(std::string_view line) {
    line = trimmed(line);
    return line.starts_with('/') || line.starts_with('#');
}

constexpr std::string_view operators = "+-*/&";

// Compares the token with the end of the text before it: in a == b, reading stops at the second
// '=' while before ends with the first.
static std::string adviceOnOperator(const ReadingStop& stop) {
    std::string_view before = stop.before;
    if (stop.token == "=" && before.ends_with('=')) return "one '=' is enough";
    if (stop.token == "=" && before.ends_with('!')) return "unequal is written '<>'";
    if (stop.token == "*" && before.ends_with('*')) return "powers are written with '^'";
    if (stop.token == "&" && before.ends_with('&')) return "And joins conditions";
    if (stop.token == "!") return "write Not for the opposite";
    if (stop.token == "/" && before.ends_with('/'))
        return "'\\' divides whole numbers, and a remark begins with an apostrophe (')";
    if (before.empty() && beginsForeignRemark(stop.token)) return adviceOnRemarks;
    if (before.empty() || operators.find(before.back()) == operators.npos) return "";
    char sign = before.back();
    // For x++ the token is empty and before is "x++": two signs are cut off, and the advice is x =
    // x + 1. For x += 2 the token is '=' and before is "x +": one sign goes, and the advice is x =
    // x + ...
    bool isCounting = stop.token.empty() && (before.ends_with("++") || before.ends_with("--"));
    if (stop.token != "=" && !isCounting) return "";
    before.remove_suffix(isCounting ? 2 : 1);
    std::string target(trimmed(before));
    return "write " + target + " = " + target + " " + sign + (isCounting ? " 1" : " ...");
}

// Drops Call and the name behind it, then looks at the next sign. In Call Move 1, 2 that is '1',
// so there is advice; a '(' begins arguments, a '.' a member, and a ':' ends the statement.
std::string adviceOnCall(std::string_view line) {
    std::string_view rest = codeOf(line), first = takeWord(rest);
    takeWord(rest);
    rest = trimmed(rest);
    bool hasOthers = !rest.empty() && std::string_view("(.:").find(rest[0]) == std::string_view::npos;
    return equalNoCase(first, "call") && hasOthers ? "arguments stand in parentheses behind Call" : "";
}

std::string adviceOnParentheses(std::string_view function) {
    return "the arguments of a function stand in parentheses: " + std::string(function) + "(...)";
}

// Of a statement that reads or writes: its first word, what stands behind that, and where reading stopped.
static const char* adviceOnFiles(std::string_view first, std::string_view rest, std::string_view token) {
    rest = trimmed(rest);
    if (equalNoCase(first, "open") && token == "#") return "As stands before the number";
    if (equalNoCase(first, "open") && equalNoCase(token, "read")) return "write For Input";
    if (equalNoCase(first, "open") && equalNoCase(token, "write")) return "write For Output, or For Append";
    if (equalNoCase(first, "open") && token.empty() && hasWord(rest, "for"))
        return "the file needs a number: write As #1";
    if (equalNoCase(first, "write") && !token.empty() && !rest.starts_with('#'))
        return "write Print; Write is for files";
    if (equalNoCase(first, "print") && token == "," && rest.starts_with('('))
        return "values stand behind Print without parentheses";
    // Line Input is treated as Input from here on: its second word is dropped, so that rest begins
    // with what follows, such as #1.
    if (equalNoCase(first, "line")) takeWord(rest), rest = trimmed(rest), first = "input";
    // For Print #1 x, rest is "#1" and the token is x, so a comma is missing. Where rest already
    // has a comma, the number isn't the reason for the stop.
    bool isFileNumber = rest.starts_with('#') && rest.find(',') == rest.npos;
    bool isAboutFile = isOneOf(first, {"print", "write", "input"}) && isFileNumber && !token.empty();
    if (isAboutFile) return "a comma stands behind the number";
    bool isAboutQuestion = equalNoCase(first, "input") && (token == ";" || rest.ends_with('"'));
    return isAboutQuestion ? "commas stand between the question and its variables: Input \"Name?\", name"
                           : "";
}

std::string adviceOnForeignForm(const ReadingStop& stop, std::string_view line) {
    if (std::string known = adviceOnOperator(stop); !known.empty()) return known;
    // One blank joins the parts, as in the table of forms: before "Else" and token "If" give "Else
    // If".
    std::string read = stop.before + (stop.before.empty() ? "" : " ") + stop.token;
    // These lookups return an empty text and never null, so known[0] can be read without a check.
    if (const char* known = adviceOnForeignStatement(read); known[0]) return known;
    if (const char* known = adviceOnForeignOperator(stop.token); known[0]) return known;
    std::string_view rest = stop.before, token = stop.token;
    std::string_view first = takeWord(rest);
    // Where the token begins the line, before is empty and the token itself counts as the first
    // word.
    if (first.empty()) first = token;
    bool isEqualSign = token == "=", declares = isOneOf(first, {"dim", "static", "global"});
    if (declares && isEqualSign) return "a variable gets its value in a statement of its own";
    if (declares && token == ";") return "commas stand between variables";
    if (isOneOf(first, {"if", "elseif"}) && !hasWord(line, "then")) return "Then is missing";
    if (isOneOf(first, {"do", "loop", "while"}) && equalNoCase(token, "then")) return "leave out Then";
    if (equalNoCase(first, "select") && trimmed(rest).empty()) return "write Select Case";
    if (equalNoCase(first, "for") && equalNoCase(token, "in")) return "write For i = first To last";
    if (token == "." && hasWord(stop.before, "err"))
        return "Err is the number of the error, Error$ its text; Error 1000 raises one";
    if (const char* known = adviceOnFiles(first, rest, token); known[0]) return known;
    if (token == ";" && !stop.after.empty()) return "commas stand between values here";
    bool isDoubledQuote = stop.touchesText && token.starts_with('"');  // read so behind '$CStrings alone
    if (isDoubledQuote) return "behind '$CStrings, a quote within a text is written \\\"";
    // In "say "hi"" the text ends behind say, the token hi touches it, and after has another
    // quote. In "Total"n no quote follows, so the next test advises '&'.
    if (stop.touchesText && stop.after.find('"') != stop.after.npos)
        return "a quote within a text is written twice";
    if (stop.touchesText) return "'&' joins a text with what follows";
    if (stop.before.ends_with('"') && token.starts_with('"')) return "a comma or '&' stands between texts";
    // A second '#' on the line is taken for the end of a date, so this has to come before the test
    // that takes '#' for the beginning of a remark.
    if (token == "#" && stop.after.find('#') != stop.after.npos)
        return "there is no such day; dates are written #month/day/year#";
    std::string_view after = stop.after, note = takeWord(after);
    if (token == "#" && !note.empty() && !platform::isDigit(note[0])) return adviceOnRemarks;
    if (std::string known = adviceOnCall(line); !known.empty()) return known;
    // In MsgBox (a) & b, before is "MsgBox (a)" and the token is '&': without its first word, rest
    // begins with '(' and ends with ')'.
    bool isAfterArgument = trimmed(rest).starts_with('(') && rest.ends_with(')');
    if (isAfterArgument && !token.empty() && operators.find(token[0]) != operators.npos)
        return adviceOnBareArguments;
    bool isLabel = stop.before.empty() || equalNoCase(first, "goto");
    if (isLabel && !token.empty() && platform::isDigit(token[0]))
        return "a label is a name with a colon behind it, and no number";
    if (token == ";" && stop.after.empty()) return "a statement ends with its line: leave out the ';'";
    return "";
}

std::string adviceOnForeignCharacter(char unknown) {
    // These bytes are compared as char on both sides, so they match whether char is signed or not;
    // an int such as 0xa0 would miss a negative char.
    constexpr std::string_view curvedQuotes = "\x84\x91\x92\x93\x94\xab\xbb";
    constexpr char unbreakableBlank = '\xa0';
    if (curvedQuotes.find(unknown) != curvedQuotes.npos) return "texts stand between straight quotes (\")";
    constexpr std::string_view dashes = "\x96\x97";
    if (dashes.find(unknown) != dashes.npos) return "it looks like a minus sign: type an ordinary one there";
    if (unknown == '%') return "Mod gives the remainder of a division";
    if (unknown == '|') return "Or joins conditions";
    if (unknown == '{') return "blocks need no braces, and an array gets its values one by one";
    if (unknown == '}') return "a block ends with End If, Next, Loop or the like";
    if (unknown == '_') return "a blank stands before it where the statement goes on in the next line";
    if (unknown == '[') return "an element is written name(index)";
    return unknown == unbreakableBlank ? "it looks like a blank: type an ordinary one there" : "";
}
