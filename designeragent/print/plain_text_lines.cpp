#include "designeragent/print/plain_text_lines.h"

void PlainTextLines::AddText(const PrintText& text) {
    // A value of several lines goes on below its label.
    int indent = labelIndent < 0 ? text.indent : labelIndent + 1;
    written += labelIndent < 0 ? std::string(2 * std::size_t(indent), ' ') : text.text.empty() ? "" : " ";
    for (char c : text.text) {
        if (c == '\r') continue;
        written += c;
        if (c == '\n') written.append(2 * std::size_t(indent), ' ');
    }
    if (text.endsLine) written += '\n';
    labelIndent = text.endsLine ? -1 : labelIndent < 0 ? text.indent : labelIndent;
}
