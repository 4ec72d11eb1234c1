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

// Replaces the selected dialog, or inserts a new one above the caret's line. It is selected afterwards, so
// that it can be replaced again.
void putDialog(EditableText& text, const std::string& block);
TextLines linesWithDialog(const EditableText& text, const std::string& block);

std::string indentedBlock(std::string_view block, const std::string& indent);

// A name that no dialog of the macro has.
std::string nameForNewDialog(const TextLines& lines);
