#include "windows/dialogs/controls/text_box.h"

#include "windows/unknown_characters.h"

TextBox::TextBox(const QString& text, bool hidesInput) {
    setMaxLength(longestText);
    refuseUnknownCharacters(*this);
    SetText(text);
    if (hidesInput) setEchoMode(QLineEdit::Password);
}

void TextBox::SetText(const QString& text) {
    takeCharactersOf(text, *this);
    setText(text);
}
