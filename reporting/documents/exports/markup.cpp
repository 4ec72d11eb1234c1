#include "reporting/documents/exports/markup.h"

namespace reporting {

// The length of the first character if XML forbids it, as most control characters, U+FFFE and U+FFFF; else 0.
static std::size_t forbiddenLength(std::string_view text) {
    if (text.starts_with("\xef\xbf\xbe") || text.starts_with("\xef\xbf\xbf")) return 3;
    const char c = text.front();
    return static_cast<unsigned char>(c) < ' ' && c != '\t' && c != '\n' && c != '\r' ? 1 : 0;
}

std::string escapedMarkup(std::string_view text) {
    std::string escaped;
    for (std::size_t i = 0; i < text.size(); i++) {
        const char c = text[i];
        if (const std::size_t length = forbiddenLength(text.substr(i))) {
            i += length - 1;
            continue;
        }
        switch (c) {
            case '&': escaped += "&amp;"; break;
            case '<': escaped += "&lt;"; break;
            case '>': escaped += "&gt;"; break;
            case '"': escaped += "&quot;"; break;
            default: escaped += c;
        }
    }
    return escaped;
}

}  // namespace reporting
