#pragma once

#include <string_view>

// Knows while a line of a macro is read whether a character belongs to a text in quotes or a remark.
class QuoteReader {
public:
    explicit QuoteReader(std::string_view start = {}) {
        for (char c : start) Take(c);
    }
    void Take(char c) {
        if (c == '"' && !isRemark) isText = !isText;
        if (c == '\'' && !isText) isRemark = true;
    }
    bool IsInText() const { return isText; }
    bool IsInRemark() const { return isRemark; }

private:
    bool isText = false, isRemark = false;
};
