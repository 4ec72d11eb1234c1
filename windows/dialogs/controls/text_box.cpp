/*
 * Limits the length of a line of text, checks input with KnownCharacters and passes each text set
 * by code to admitCharactersOf first.
 */
#include "windows/dialogs/controls/text_box.h"

#include "windows/known_characters.h"

TextBox::TextBox(const QString& text, bool hidesInput) {
    setMaxLength(longestText);
    setValidator(new KnownCharacters(this));
    SetText(text);
    if (hidesInput) setEchoMode(QLineEdit::Password);
}

void TextBox::SetText(const QString& text) {
    admitCharactersOf(text, *this);
    setText(text);
}
