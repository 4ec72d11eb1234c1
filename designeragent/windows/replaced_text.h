#pragma once

class QLineEdit;
class QPlainTextEdit;
class QString;

// Puts another text into a field because of something that was chosen beside it. Ctrl+Z brings back what was
// typed there, in the whole dialog, as the user has just left the field for that choice.
void replaceText(QPlainTextEdit& field, const QString& text);
void replaceText(QLineEdit& field, const QString& text);
