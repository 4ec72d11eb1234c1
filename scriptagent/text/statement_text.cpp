/*
 * Builds macro text from literals and patterns.
 */
#include "scriptagent/text/statement_text.h"

#include <algorithm>

std::string quotedText(std::string_view text) {
    std::string quoted = "\"";
    for (char character : text) {
        // Without the cast, bytes above 127 could be negative and count as control characters. A
        // tab between a and b gives "a" & Chr$(9) & "b".
        bool isControl = static_cast<unsigned char>(character) < ' ';
        if (isControl)
            quoted += "\" & Chr$(" + std::to_string(character) + ") & \"";
        else
            quoted.append(character == '"' ? 2 : 1, character);
    }
    return quoted + '"';
}

std::string fillPattern(std::string_view pattern,
                        const std::function<std::string(std::string_view name)>& valueOf) {
    std::string text;
    while (!pattern.empty()) {
        std::size_t start = std::min(pattern.find('{'), pattern.size());
        text += pattern.substr(0, start);
        pattern.remove_prefix(start);
        if (pattern.empty()) break;
        // Each opening brace needs a closing one after it. Values go straight into the result and
        // aren't searched, so braces in a name stay as they are.
        std::size_t end = pattern.find('}');
        text += valueOf(pattern.substr(1, end - 1));
        pattern.remove_prefix(end + 1);
    }
    return text;
}
