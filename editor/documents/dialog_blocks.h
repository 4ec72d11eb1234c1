#pragma once

#include <string>
#include <string_view>

#include "editor/text/editable_text.h"

// The lines of a macro from "Begin Dialog" to "End Dialog".

// Selects the dialog around the caret, unless one is selected already, and returns its text. Empty: there is
// none, and the caret moves to the start of its line.
std::string findDialogDefinition(EditableText& text);

// The first line of the dialog around the caret if its "End Dialog" is missing, else nothing.
std::string unfinishedDialogAt(const EditableText& text);

std::string nameOfDialog(std::string_view block);

// Replaces the selected dialog, and selects the new one, so that it can be replaced again. A new dialog goes
// to the caret's line, or into a procedure if the caret is outside of all.
void putDialog(EditableText& text, const std::string& block);
TextLines linesWithDialog(const EditableText& text, const std::string& block);

// The indent for a new dialog at the caret's line.
std::string indentForNewDialog(const TextLines& lines, std::size_t caretLine);
std::string indentedBlock(std::string_view block, const std::string& indent);

// A name that no dialog of the macro has.
std::string nameForNewDialog(const TextLines& lines);
