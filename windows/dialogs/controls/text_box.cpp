#include "windows/dialogs/controls/text_box.h"

#include "windows/unknown_characters.h"

TextBox::TextBox(const QString& text, bool hidesInput) : QLineEdit(text) {
    setMaxLength(longestText);
    refuseUnknownCharacters(*this);
    if (hidesInput) setEchoMode(QLineEdit::Password);
}
