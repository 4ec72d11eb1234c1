#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "editor/text/editable_text.h"

// The lines of a macro from "Begin Dialog" to "End Dialog".

// Selects the block that is selected or around the caret, and gives its text. Empty: there is none, and the
// caret goes to the start of its line.
std::string findDialogDefinition(EditableText& text);

// The first line of the dialog around the caret, where "End Dialog" is missing; else nothing.
std::string unfinishedDialogAt(const EditableText& text);

std::string nameOfDialog(std::string_view block);

// Puts a changed block in place of the selected one and selects it, so that it can be replaced again.
void replaceDialogDefinition(EditableText& text, std::string_view block);

struct WrittenDialog {
    std::size_t line = 0;        // where it begins
    std::string procedure = {};  // that has it; empty: none
    std::string text = {};
};
// Each procedure may have one of the same name.
std::vector<WrittenDialog> dialogsNamed(const TextLines& lines, std::string_view name);

// The line for a new one: that of the caret, or one in a procedure if the caret is outside of all.
std::size_t placeForNewDialog(const TextLines& lines, std::size_t caret);
// For one that was in this procedure, or in none. Where that is gone, or has another one of the same name, it
// is in a procedure that hasn't.
std::size_t placeForFormerDialog(const TextLines& lines, std::string_view name, std::string_view procedure);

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
