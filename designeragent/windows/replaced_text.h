#pragma once

class QLineEdit;
class QPlainTextEdit;
class QString;

// Puts another text into a field because of something that was chosen beside it. Ctrl+Z in the field brings
// back what was typed there.
void replaceText(QPlainTextEdit& field, const QString& text);
void replaceText(QLineEdit& field, const QString& text);
