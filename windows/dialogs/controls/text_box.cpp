#include "windows/dialogs/controls/text_box.h"

TextBox::TextBox(const QString& text, bool hidesInput) : QLineEdit(text) {
    setMaxLength(longestText);
    if (hidesInput) setEchoMode(QLineEdit::Password);
}
