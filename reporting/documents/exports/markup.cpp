#include "reporting/documents/exports/markup.h"

namespace reporting {

// XML has no place for the last two numbers of a plane.
static bool isNoCharacter(std::string_view text) {
    return text == "\xef\xbf\xbe" || text == "\xef\xbf\xbf";
}

std::string escapedMarkup(std::string_view text) {
    std::string escaped;
    for (std::size_t i = 0; i < text.size(); i++) {
        char c = text[i];
        if (c == '\xef' && isNoCharacter(text.substr(i, 3))) {
            i += 2;
            continue;
        }
        bool isControl = static_cast<unsigned char>(c) < ' ' && c != '\t' && c != '\n' && c != '\r';
        if (isControl) continue;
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
