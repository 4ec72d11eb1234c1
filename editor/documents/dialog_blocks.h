#pragma once

#include <string>
#include <string_view>

#include "editor/text/editable_text.h"

// The lines of a macro from "Begin Dialog" to "End Dialog".

// Selects the block that is selected or around the caret, and gives its text. Empty: there is none, and the
// caret goes to the start of its line, where a new block belongs.
std::string findDialogDefinition(EditableText& text);

// Puts a changed block in place of the selected one and selects it, so that it can be replaced again.
void replaceDialogDefinition(EditableText& text, std::string_view block);

// A macro's dialogs have different names.
std::string nameForNewDialog(const TextLines& lines);
