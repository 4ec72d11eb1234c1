#pragma once

#include "designeragent/print/print_lines.h"

// Writes a description as text: two blanks for each step of indentation, one between a label and its value.
class PlainTextLines : public PrintLines {
public:
    void AddText(const PrintText& text) override;
    void AddBlankLine() override { written += '\n'; }

    const std::string& Text() const { return written; }

private:
    std::string written;
    int labelIndent = -1;  // of the label that waits for its value
};
