#pragma once

#include <optional>
#include <string>
#include <string_view>

// The lines of a text file with one row each, in UTF-8. Fields are written as they are: nothing is quoted.
class DelimitedText {
public:
    // The delimiter stands between fields. Without one a TAB follows every field, the last one too.
    explicit DelimitedText(std::optional<std::string_view> fieldDelimiter)
        : delimiter(fieldDelimiter.value_or("\t")), delimitsLast(!fieldDelimiter) {}

    void AddField(std::string_view field) {
        if (!delimitsLast && !atLineStart) text += delimiter;
        text += field;
        if (delimitsLast) text += delimiter;
        atLineStart = false;
    }
    void EndLine() {
        text += "\r\n";
        atLineStart = true;
    }

    std::string text;  // what was added; whoever writes it away clears it

private:
    std::string delimiter;
    bool delimitsLast;
    bool atLineStart = true;
};
