#pragma once

#include <string>
#include <vector>

#include "editor/dialog_editor/dialog_line.h"

// The lines of a macro from "Begin Dialog" to "End Dialog". Lines that nobody changes stay byte for byte.
class DialogBlock {
public:
    explicit DialogBlock(const std::string& written = "");  // empty: a new dialog with two buttons

    std::string Text() const;
    std::vector<DialogLine>& Lines() { return lines; }  // the first describes the dialog itself
    const std::vector<DialogLine>& Lines() const { return lines; }

    std::size_t Add(const ControlKind& kind, int x, int y);  // behind all others; returns its line
    void Remove(std::size_t line);

    bool operator==(const DialogBlock& other) const { return Text() == other.Text(); }

private:
    std::string UnusedName(const std::string& beginning) const;

    std::vector<DialogLine> lines;
};
