/*
 * Decides whether a text matches a Like pattern. The two entry points differ only in whether
 * letter case counts; both turn the operands into Strings and give their texts to a Matcher. It
 * walks text and pattern together, one character against one part of the pattern, and after a
 * mismatch goes back to the latest star. The outcome shares its return value with the error codes.
 */
#include "core/values/like.h"

#include <string_view>

#include "core/errors/message_names.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace {

// Invalid is kept apart from No, because after a No the search may go on behind a star, while
// Invalid ends it at once.
enum class Match { No, Yes, Invalid };

class Matcher {
public:
    Matcher(std::string_view wholeText, std::string_view wholePattern, bool ignoreLetterCase)
        : text(wholeText), pattern(wholePattern), ignoresCase(ignoreLetterCase) {}

    // Going back to the latest star is enough, since letting an earlier one take more opens no new
    // match. With "aab" and "*ab", the star takes nothing at first; the second "a" fails against
    // "b", so the star takes one character and "ab" matches from there.
    Match Run() {
        constexpr std::size_t none = std::string_view::npos;
        std::size_t behindStar = none;  // of the latest "*", which takes the text before starEnd
        std::size_t starEnd = 0;
        for (std::size_t at = 0; at < text.size();) {
            if (position < pattern.size() && pattern[position] == '*') {
                behindStar = ++position;
                starEnd = at;
                // No character of the text is used up, so the star may stand for nothing.
                continue;
            }
            Match match = position < pattern.size() ? MatchNext(text[at]) : Match::No;
            if (match == Match::Invalid) return match;
            if (match == Match::Yes) {
                ++at;
            } else {
                if (behindStar == none) return Match::No;
                position = behindStar;
                at = ++starEnd;
            }
        }
        // The text is used up, so only stars may be left: "a" matches "a**" but not "a?".
        return pattern.find_first_not_of('*', position) == none ? Match::Yes : Match::No;
    }

private:
    // Compares with the next part of the pattern and steps over that.
    Match MatchNext(char character) {
        // Steps on even when the comparison fails; Run then sets the position back. A "#" here
        // takes only a digit, so a literal one has to be written as "[#]".
        char expected = pattern[position++];
        if (expected == '[') return MatchList(character);
        bool isSame = expected == '?' || (expected == '#' && platform::isDigit(character)) ||
                      (expected != '#' && IsSame(character, expected));
        return isSame ? Match::Yes : Match::No;
    }

    Match MatchList(char character) {
        // The search starts right behind the bracket, so a "]" can't be a member of a list. "[]"
        // is an empty list that takes nothing, and "[!]" takes any one character.
        std::size_t end = pattern.find(']', position);
        if (end == std::string_view::npos) return Match::Invalid;
        std::string_view list = pattern.substr(position, end - position);
        position = end + 1;
        bool negated = list.starts_with('!');
        if (negated) list.remove_prefix(1);
        return IsInList(character, list) != negated ? Match::Yes : Match::No;
    }

    // The bounds of a range are signed and never change their case.
    bool IsInList(char character, std::string_view list) const {
        for (std::size_t i = 0; i < list.size(); ++i) {
            // A range needs a character behind the "-", so in "[a-]" both "a" and "-" stand for
            // themselves.
            bool isRange = i + 2 < list.size() && list[i + 1] == '-';
            auto value = static_cast<signed char>(character);
            if (isRange && value >= static_cast<signed char>(list[i]) &&
                value <= static_cast<signed char>(list[i + 2]))
                return true;
            if (isRange)
                i += 2;
            else if (IsSame(character, list[i]))
                return true;
        }
        return false;
    }

    bool IsSame(char left, char right) const {
        return left == right || (ignoresCase && platform::toLower(left) == platform::toLower(right));
    }

    std::string_view text, pattern;
    std::size_t position = 0;  // in the pattern
    bool ignoresCase;
};

ORX_ERROR like(orxContext& context, ORX_VARIANT& text, ORX_VARIANT& pattern, bool ignoresCase) {
    // Converts in place, so the caller's operands stay Strings afterwards. The error of the text
    // comes before that of the pattern.
    for (ORX_VARIANT* operand : {&text, &pattern}) {
        ORX_ERROR error = changeVariantType(context, *operand, *operand, ORX_VT_STRING);
        if (error) return error;
    }
    switch (Matcher(textOf(text.asString), textOf(pattern.asString), ignoresCase).Run()) {
        case Match::Yes: return -1;
        case Match::No: return 0;
        default: return Message::InvalidPattern;
    }
}

}  // namespace

ORX_ERROR likeBinary(orxContext& context, ORX_VARIANT& text, ORX_VARIANT& pattern) {
    return like(context, text, pattern, false);
}

ORX_ERROR likeText(orxContext& context, ORX_VARIANT& text, ORX_VARIANT& pattern) {
    return like(context, text, pattern, true);
}
