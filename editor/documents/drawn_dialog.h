#pragma once

#include <optional>
#include <string>
#include <vector>

#include "editor/documents/dialog_blocks.h"

// Finds a dialog of a macro again after others have moved, renamed or deleted procedures, whose dialogs may
// have the same name.
class DialogPlace {
public:
    DialogPlace() = default;                         // it isn't in the macro yet
    explicit DialogPlace(const EditableText& text);  // of the selected one, if there is one

    bool IsKnown() const { return own < dialogs.size(); }
    std::string Text() const { return IsKnown() ? dialogs[own].text : ""; }  // as the macro had it
    std::string Procedure() const { return IsKnown() ? dialogs[own].procedure : ""; }
    // Nothing: the macro has it no more.
    std::optional<WrittenDialog> FindIn(const TextLines& lines) const;

private:
    std::vector<WrittenDialog> dialogs;  // all of its name
    std::size_t own = 0;
};

// A dialog that is drawn elsewhere, for its place in a macro.
struct DrawnDialog {
    DialogPlace place = {};
    std::string indent = {};  // of a new one
    std::string block = {};   // as it is drawn; empty: as the macro has it
};

// In place of the former one. A new one goes to the caret's line, or into a procedure if the caret is outside
// of all; one whose place is gone, into its procedure or another one.
void putDialog(EditableText& text, DrawnDialog& dialog);
// False: the macro doesn't have the former dialog, or several that are the same.
bool putLaterDialog(EditableText& text, const std::string& former, const std::string& later);
TextLines linesWithDialog(const EditableText& text, DrawnDialog dialog);
