#pragma once

#include "designeragent/print/print_lines.h"

// Writes a description as text: two blanks for each step of indentation, one between a label and its value.
// Further values, which pages show in a column of their own, stand below the first one.
class PlainTextLines : public PrintLines {
public:
    void AddText(const PrintText& text) override;
    void AddBlankLine() override { written += '\n'; }

    const std::string& Text() const { return written; }

private:
    int IndentOf(const PrintText& text) const;

    std::string written;
    int lineIndent = 0;    // of the last line that began at the left
    int labelIndent = -1;  // of the label that waits for its value
};
