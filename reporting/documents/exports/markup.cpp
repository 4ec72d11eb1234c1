#include "reporting/documents/exports/markup.h"

namespace reporting {

std::string escapedMarkup(std::string_view text) {
    std::string escaped;
    for (char c : text) {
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
