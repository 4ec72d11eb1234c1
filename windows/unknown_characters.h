#pragma once

#include <QString>

class QLineEdit;

// The characters that no macro can hold, since code page 1252 lacks them. Each once.
QString unknownCharactersIn(const QString& text);

// With a question mark for each of them that can be seen, or nobody would find the place again.
QString withKnownCharacters(const QString& text);

// What is typed or pasted there would reach macros with question marks in their place.
void refuseUnknownCharacters(QLineEdit& edit);
