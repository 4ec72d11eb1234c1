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

std::string nameOfDialog(std::string_view block);

// Puts a block in place of the selected one and selects it, so that it can be replaced again. A new one goes
// to the caret's line, or into a procedure if the caret is outside of all.
void putDialog(EditableText& text, const std::string& block);
TextLines linesWithDialog(const EditableText& text, const std::string& block);

// The blanks before the lines of a new block there, as somebody would write it.
std::string indentForNewDialog(const TextLines& lines, std::size_t caretLine);
std::string indentedBlock(std::string_view block, const std::string& indent);

// A macro's dialogs have different names.
std::string nameForNewDialog(const TextLines& lines);
