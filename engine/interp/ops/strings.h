#pragma once

#include <string_view>

#include "core/orx.h"

class Interpreter;

// The one descriptor of an empty String in code. It points at an empty text; nobody writes to it.
ORX_DESCR* emptyText();

// Text of fixed length has blanks behind it and no NUL.
void storeFixed(char* to, size_t length, std::string_view text);

// A copy that lasts as long as the statement.
const ORX_DESCR* keepText(Interpreter& interpreter, const ORX_DESCR& text);

// Gives a String the text of another, which holds no value for anyone afterwards.
void moveText(orxContext& context, ORX_DESCR& to, ORX_DESCR& from);

// While a call has a String variable by reference as a Variant, an engine string stands in place of the text.
void takeText(ORX_DESCR& text);
void restoreText(orxContext& context, ORX_DESCR& text);
