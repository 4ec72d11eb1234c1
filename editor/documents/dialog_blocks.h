#pragma once

#include <string>
#include <string_view>

#include "editor/text/editable_text.h"

// The lines of a macro from "Begin Dialog" to "End Dialog".

// Selects the block that is selected or around the caret, and gives its text. Empty: there is none, and the
// caret goes to the start of its line.
std::string findDialogDefinition(EditableText& text);

// The first line of the dialog around the caret, where "End Dialog" is missing; else nothing.
std::string unfinishedDialogAt(const EditableText& text);

// Selects the definition of the dialog with this name, where the selection no longer holds one: the text may
// have been read anew. The caret stands behind it still, should others have the same name.
void findDialogAgain(EditableText& text, std::string_view name);
std::string nameOfDialog(std::string_view block);

// Puts a changed block in place of the selected one and selects it, so that it can be replaced again.
void replaceDialogDefinition(EditableText& text, std::string_view block);

// A dialog that is drawn elsewhere, for its place in a macro.
struct DrawnDialog {
    std::string name = {};    // as it stands in the macro; empty: it isn't there yet
    std::string indent = {};  // of a new one
    std::string block = {};   // as it is drawn; empty: as the macro has it
};
// A new one goes to the caret's line, or into a procedure if the caret is outside of all.
void putDialog(EditableText& text, DrawnDialog& dialog);
// False: the macro doesn't have the former dialog.
bool putLaterDialog(EditableText& text, const std::string& former, const std::string& later);
TextLines linesWithDialog(const EditableText& text, DrawnDialog dialog);

// The blanks before the lines of a new block there, as somebody would write it.
std::string indentForNewDialog(const TextLines& lines, std::size_t caretLine);
std::string indentedBlock(std::string_view block, const std::string& indent);
// Statements belong into a procedure: a text without any gets one with its first dialog. What macros include
// has dialogs without one.
inline const std::string insideProcedure(4, ' ');
bool hasProcedures(const TextLines& lines);
std::string procedureAround(std::string_view block);

// A macro's dialogs have different names.
std::string nameForNewDialog(const TextLines& lines);
