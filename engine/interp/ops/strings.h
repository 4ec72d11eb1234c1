#pragma once

#include <string_view>

#include "core/orx.h"

class Interpreter;

// The descriptor of the empty String in code, which is never written to.
ORX_DESCR* emptyText();

// Strings of fixed length are filled with blanks, and have no NUL.
void storeFixed(char* to, size_t length, std::string_view text);

// A copy that is released at the end of the statement.
const ORX_DESCR* keepText(Interpreter& interpreter, const ORX_DESCR& text);

// Moves the text of another String, whose value is undefined afterwards.
void moveText(orxContext& context, ORX_DESCR& to, ORX_DESCR& from);

// Turns the text of a String variable into an engine string, which a call gets by reference in a Variant, and
// back.
void takeText(ORX_DESCR& text);
void restoreText(orxContext& context, ORX_DESCR& text);
