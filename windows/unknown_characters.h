#pragma once

#include <QString>

class QLineEdit;

// The characters that no macro can hold, since code page 1252 lacks them. Each once. Names of files have them
// all the same, so those of a text that a macro has given go back to it.
QString unknownCharactersIn(const QString& text, const QString& given = "");
// Those of them that can be seen. Texts of web pages have others too.
QString unknownSignsIn(const QString& text, const QString& given = "");

// With a question mark for each of them that can be seen, or nobody would find the place again.
QString withKnownCharacters(const QString& text, const QString& given = "");

// Which ones have to go before a macro gets the text. Empty: none but some that nobody sees, which
// `withKnownCharacters` leaves out.
QString problemWithCharactersIn(const QString& text, const QString& given = "");

// What is typed or pasted there would reach macros with question marks in their place. The field says what it
// has refused.
void refuseUnknownCharacters(QLineEdit& edit);
// But not those of a text that a macro puts there, which goes behind this.
void takeCharactersOf(const QString& given, QLineEdit& edit);
