/*
 * Reads and writes pieces of macro source. maskedStatement gives the first statement of a text
 * with strings, comments and nested commas made harmless, so that others can search it for
 * separators. quoted and unquoted turn a text into a string expression and back, with tabs written
 * as calls of Chr$.
 */
#include "editor/dialog_editor/macro_text.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/macro_names.h"

namespace {

bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\r';
}

// The mask has one character for each character read, so a position in it is the same position in
// the source. The statement Text 1,"a,b" becomes Text 1,"xxx". What ends the statement becomes a
// space.
class MaskedStatement {
public:
    explicit MaskedStatement(std::string_view macroText) : text(macroText) {
        while (masked.size() < text.size() && !hasEnded) Take(text[masked.size()]);
    }
    std::string masked;

private:
    void Take(char character) {
        std::size_t place = masked.size();
        if (character == '\n') {
            hasEnded = true;
            masked += ' ';
        } else if (character == '"') {
            // A doubled quotation mark switches twice, so the string goes on after it.
            isQuoted = !isQuoted;
            masked += '"';
        } else if (isQuoted) {
            masked += 'x';
        } else if (character == '\'' || IsRemark(place)) {
            // Stops before the line break, which then ends the statement in the next round.
            Blank(std::min(text.find('\n', place), text.size()));
        } else if (character == '_' && place > 0 && isBlank(text[place - 1]) && ContinuedAt(place)) {
            // Blanks the line break too, so the statement goes on in the next line.
            Blank(ContinuedAt(place));
        } else if (character == ':' && depth == 0) {
            hasEnded = true;
            masked += ' ';
        } else {
            if (character == '(') depth++;
            if (character == ')') depth--;
            if (isBlank(character)) character = ' ';
            // Only commas outside of parentheses separate arguments: F(a,b),c becomes F(axb),c.
            if (depth > 0 && character == ',') character = 'x';
            masked += character;
        }
    }

    void Blank(std::size_t end) { masked.resize(end, ' '); }

    bool IsRemark(std::size_t place) const {
        // "Rem" begins a comment only as the first word of the statement, and "Remark" isn't one.
        bool isFirst = masked.find_first_not_of(' ') == std::string::npos;
        return isFirst && platform::equalNoCase(text.substr(place, 3), "rem") &&
               (place + 3 >= text.size() || isBlank(text[place + 3]) || text[place + 3] == '\n');
    }

    // The start of the next line if the underscore continues this one, else 0. A comment may follow the
    // underscore.
    std::size_t ContinuedAt(std::size_t underscore) const {
        std::size_t end = text.find('\n', underscore);
        std::size_t next = std::min(text.find_first_not_of(" \t\r", underscore + 1), text.size());
        bool isLast = end != std::string_view::npos && (next == end || text[next] == '\'');
        // A next line starts at 1 or later, so 0 is free to mean that there is none. An underscore
        // in the last line continues nothing.
        return isLast ? end + 1 : 0;
    }

    std::string_view text;
    bool isQuoted = false, hasEnded = false;
    int depth = 0;
};

// In the source of a macro, a tab character would look like spaces.
constexpr std::string_view writtenTab = "Chr$(9)";

}  // namespace

bool belongsToWord(char character) {
    return platform::belongsToMacroName(character);
}

bool isName(std::string_view text) {
    return !text.empty() && platform::beginsMacroName(text.front()) &&
           std::ranges::all_of(text, belongsToWord);
}

std::string maskedStatement(std::string_view text) {
    return MaskedStatement(text).masked;
}

std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (char character : text) {
        if (character == '\t') {
            // Closes the string, adds the tab and opens a new string: a and b with a tab between
            // them become "a" + Chr$(9) + "b".
            result += "\" + " + std::string(writtenTab) + " + \"";
        } else {
            result.append(character == '"' ? 2 : 1, character);
        }
    }
    return result + '"';
}

// Takes only strings that are joined by a tab, with + or & on both sides; other expressions give
// nothing. The text has to end with its closing quotation mark, as even a blank after it gives
// nothing.
std::optional<std::string> unquoted(std::string_view written) {
    std::string text;
    while (written.starts_with('"')) {
        written.remove_prefix(1);
        // Two quotation marks in a row stand for one in the text, and a single one ends the
        // string.
        while (!written.empty() && (written[0] != '"' || written.substr(1).starts_with('"'))) {
            text += written[0];
            written.remove_prefix(written[0] == '"' ? 2 : 1);
        }
        if (written.empty()) return {};
        written.remove_prefix(1);
        if (written.empty()) return text;
        std::string_view next = written.substr(std::min(written.find('"'), written.size()));
        std::string between;
        for (char character : written.substr(0, written.size() - next.size()))
            if (!isBlank(character)) between += platform::toLower(character);
        if (between != "+chr$(9)+" && between != "&chr$(9)&" && between != "+chr(9)+" &&
            between != "&chr(9)&")
            return {};
        text += '\t';
        written = next;
    }
    // Gets here if the text doesn't begin with a quotation mark, or if no string follows the last
    // tab.
    return {};
}
