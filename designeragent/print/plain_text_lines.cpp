#include "designeragent/print/plain_text_lines.h"

// Values begin in one of the columns from 8 on; 24 is a step inside 22.
int PlainTextLines::IndentOf(const PrintText& text) const {
    constexpr int firstValueColumn = 8, innerColumn = 24;
    if (text.indent < firstValueColumn) return text.indent;
    return lineIndent + (text.indent == innerColumn ? 2 : 1);
}

void PlainTextLines::AddText(const PrintText& text) {
    // A value of several lines goes on below its label.
    int indent = labelIndent < 0 ? IndentOf(text) : labelIndent + 1;
    if (labelIndent < 0 && indent == text.indent) lineIndent = indent;
    if (labelIndent < 0) {
        written.append(2 * std::size_t(indent), ' ');
    } else if (!text.text.empty()) {
        written += ' ';
    }
    for (char c : text.text) {
        if (c == '\r') continue;
        written += c;
        if (c == '\n') written.append(2 * std::size_t(indent), ' ');
    }
    if (text.endsLine) written += '\n';
    if (text.endsLine) {
        labelIndent = -1;
    } else if (labelIndent < 0) {
        labelIndent = text.indent;
    }
}
