#pragma once

#include <string>
#include <vector>

#include "editor/dialog_editor/dialog_line.h"

// The lines of a macro from "Begin Dialog" to "End Dialog". Unchanged lines stay byte for byte.
class DialogBlock {
public:
    // Empty: a new dialog with two buttons. An incomplete first line is completed.
    explicit DialogBlock(const std::string& written = "", const std::string& nameOfNew = "");

    static bool IsBlock(const std::string& text);  // or empty

    std::string Text() const;
    std::vector<DialogLine>& Lines() { return lines; }  // the first describes the dialog itself
    const std::vector<DialogLine>& Lines() const { return lines; }
    bool IncludesFile() const;              // whose controls aren't known here
    std::size_t End() const;                // the line with "End Dialog"
    std::size_t LineOf(int control) const;  // by its id; 0: deleted

    // Inserts a line with a control, and returns the control's id.
    int Insert(std::size_t place, std::string_view statement);
    void Remove(std::size_t line);
    void Move(std::size_t line, std::size_t place);  // before the line with this number

    bool HasName(const std::string& name) const;  // without regard to case
    std::string UnusedName(const std::string& beginning) const;
    std::size_t GroupOf(std::size_t option) const;  // 0: it has none
    std::vector<std::size_t> OptionsOf(std::size_t group) const;

    bool hasWordUnits = false;  // numbers are converted when the dialog opens, and may be rounded up

    bool operator==(const DialogBlock& other) const { return Text() == other.Text(); }

private:
    void CompleteFirstLine(const std::string& name);
    void BreakLineBefore(std::size_t place);
    std::string LineEnd() const;
    std::string IndentAt(std::size_t place) const;

    std::vector<DialogLine> lines;
    int lastId = 0;
};
