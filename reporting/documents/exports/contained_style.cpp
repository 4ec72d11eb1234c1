/*
 * Copies CSS in one pass from front to back, so that the copy can stand inside the braces of
 * another rule. WriteToken takes one comment, string, file-loading function or single character at
 * a time and moves `position` past it. Decisions about the next character rest on what was already
 * written and on the stack of open brackets, not on the source, so what was left out can't
 * influence them. At the end, brackets that are still open are closed.
 */
#include "reporting/documents/exports/contained_style.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

// Copies a style sheet token by token.
class StyleWriter {
public:
    explicit StyleWriter(std::string_view text) : css(text) {}

    // Moves the result out at the end, so it can be called once for each writer.
    std::string Write() {
        while (position < css.size()) WriteToken();
        // Innermost first: "a { width: calc(1px" gets ")" and then "}".
        for (; !open.empty(); open.pop_back()) written += open.back();
        return std::move(written);
    }

private:
    void WriteToken() {
        if (css.substr(position, 2) == "/*") {
            std::size_t end = css.find("*/", position + 2);
            position = end == css.npos ? css.size() : end + 2;
            written += ' ';
            return;
        }
        char c = css[position++];
        if (c == '"' || c == '\'') return WriteString(c);
        constexpr std::string_view opening = "([{", closing = ")]}";
        if (std::size_t kind = opening.find(c); kind != opening.npos) {
            // Has to come before the bracket is written, because LoadsFile and SkipFile look for
            // the name at the end of `written`.
            if (c == '(' && LoadsFile()) return SkipFile();
            open += closing[kind];
        } else if (closing.find(c) != closing.npos) {
            // A bracket that doesn't close the innermost open one is dropped. With nothing open, a
            // "}" would end the rule around this style sheet.
            if (open.empty() || open.back() != c) return;
            open.pop_back();
        } else if (!IsHarmless(c)) {
            c = ' ';
        }
        written += c;
    }

    // "&" and a leading "~" or "+" select elements outside of the rule. A backslash could hide the name of a
    // function such as url().
    bool IsHarmless(char c) const {
        if (c == '&' || c == '<' || c == '\\') return false;
        if (c == '+' && open.ends_with(')')) return true;  // a sum
        return (c != '~' && c != '+') || FollowsSelector();
    }

    bool FollowsSelector() const {
        // Blanks don't count: in "h1 + p" the "+" follows "h1" and stays, while in "{ + p" it
        // follows a brace and becomes a blank.
        const std::size_t last = written.find_last_not_of(" \t\r\n\f");
        if (last == written.npos) return false;
        const char c = written[last];
        return platform::toLower(c) != platform::toUpper(c) || platform::isDigit(c) || (c & 0x80) ||
               std::string_view("-_*])").find(c) != std::string_view::npos;
    }

    void WriteString(char quote) {
        written += quote;
        for (; position < css.size() && css[position] != quote && css[position] != '\n'; position++) {
            bool isPair = css[position] == '\\' && position + 1 < css.size() && css[position + 1] != '\n';
            // "<" is written as its CSS escape, so that no HTML tag can begin in a string. A
            // backslash before it is dropped, as it would otherwise escape the backslash of "\3c".
            if (css[position] == '<')
                written += "\\3c ";
            else if (isPair && css[position + 1] != '<')
                written.append(css.substr(position++, 2));
            else if (css[position] != '\\')
                written += css[position];
        }
        // Skips the closing quote, or the line break that ended an unfinished string. Either way
        // the copy gets its closing quote.
        position++;
        written += quote;
    }

    std::size_t StartOfName() const {
        std::size_t start = written.size();
        while (start > 0 && (platform::toLower(written[start - 1]) != platform::toUpper(written[start - 1]) ||
                             written[start - 1] == '-'))
            start--;
        return start;
    }

    // Whether the "(" that was just read belongs to a function such as url().
    bool LoadsFile() const {
        std::string name = written.substr(StartOfName());
        std::ranges::transform(name, name.begin(), platform::toLower);
        // CSS ignores case in these names, hence the lower case. The ending also finds names with
        // a prefix, such as "-webkit-image-set".
        return name.starts_with("url") || name == "src" || name.ends_with("image-set") || name == "image";
    }

    void SkipFile() {
        written.resize(StartOfName());
        written += "none";
        std::size_t end = css.find(')', position);
        position = end == css.npos ? css.size() : end + 1;
    }

    std::string_view css;
    std::size_t position = 0;
    std::string written;
    std::string open;  // the closing brackets that are still missing, the innermost last
};

}  // namespace

std::string containedStyle(std::string_view css) {
    return StyleWriter(css).Write();
}

}  // namespace reporting
