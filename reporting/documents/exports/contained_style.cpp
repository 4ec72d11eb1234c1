#include "reporting/documents/exports/contained_style.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

// Writes the text anew, piece by piece, so that browsers see the same pieces as this class.
class StyleWriter {
public:
    explicit StyleWriter(std::string_view text) : css(text) {}

    std::string Write() {
        while (place < css.size()) WritePiece();
        for (; !closing.empty(); closing.pop_back()) written += closing.back();
        return std::move(written);
    }

private:
    void WritePiece() {
        if (css.substr(place, 2) == "/*") {
            std::size_t end = css.find("*/", place + 2);
            place = end == css.npos ? css.size() : end + 2;
            written += ' ';
            return;
        }
        char c = css[place++];
        if (c == '"' || c == '\'') return WriteText(c);
        constexpr std::string_view opening = "([{", closers = ")]}";
        if (std::size_t kind = opening.find(c); kind != opening.npos) {
            if (c == '(' && LoadsFile()) return SkipFile();
            closing += closers[kind];
        } else if (closers.find(c) != closers.npos) {
            if (closing.empty() || closing.back() != c) return;
            closing.pop_back();
        } else if (!IsHarmless(c)) {
            c = ' ';
        }
        written += c;
    }

    // With an "&", or a neighbour's sign at its start, a selector finds elements outside. With a backslash, a
    // name could be written so that nobody here knows it.
    bool IsHarmless(char c) const {
        constexpr std::string_view outside = "&<\\";
        const bool isNeighbour = c == '~' || c == '+', isSum = c == '+' && closing.ends_with(')');
        return isNeighbour ? isSum || FollowsElement() : outside.find(c) == outside.npos;
    }

    bool FollowsElement() const {
        const std::size_t last = written.find_last_not_of(" \t\r\n\f");
        if (last == written.npos) return false;
        const char c = written[last];
        return platform::toLower(c) != platform::toUpper(c) || platform::isDigit(c) || (c & 0x80) ||
               std::string_view("-_*])").find(c) != std::string_view::npos;
    }

    void WriteText(char quote) {
        written += quote;
        for (; place < css.size() && css[place] != quote && css[place] != '\n'; place++) {
            bool isPair = css[place] == '\\' && place + 1 < css.size() && css[place + 1] != '\n';
            if (css[place] == '<')
                written += "\\3c ";
            else if (isPair && css[place + 1] != '<')
                written.append(css.substr(place++, 2));
            else if (css[place] != '\\')
                written += css[place];
        }
        place++;
        written += quote;
    }

    std::size_t StartOfName() const {
        std::size_t start = written.size();
        while (start > 0 && (platform::toLower(written[start - 1]) != platform::toUpper(written[start - 1]) ||
                             written[start - 1] == '-'))
            start--;
        return start;
    }

    // Of a function whose "(" was just read.
    bool LoadsFile() const {
        std::string name = written.substr(StartOfName());
        std::ranges::transform(name, name.begin(), platform::toLower);
        return name.starts_with("url") || name == "src" || name.ends_with("image-set") || name == "image";
    }

    void SkipFile() {
        written.resize(StartOfName());
        written += "none";
        std::size_t end = css.find(')', place);
        place = end == css.npos ? css.size() : end + 1;
    }

    std::string_view css;
    std::size_t place = 0;
    std::string written, closing;  // what still has to be closed, the innermost last
};

}  // namespace

std::string containedStyle(std::string_view css) {
    return StyleWriter(css).Write();
}

}  // namespace reporting
