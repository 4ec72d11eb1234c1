#include "windows/unknown_characters.h"

#include <QApplication>
#include <QLineEdit>
#include <QValidator>

#include "windows/engine_text.h"

namespace {

class KnownCharacters : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override {
        return unknownCharactersIn(text).isEmpty() ? Acceptable : Invalid;
    }
};

}  // namespace

QString unknownCharactersIn(const QString& text) {
    QString unknown;
    for (char32_t code : text.toStdU32String()) {  // some characters are two QChars
        const QString character = QString::fromUcs4(&code, 1);
        bool isKnown = character == "?" || toEngineText(character) != "?";
        if (!isKnown && !unknown.contains(character)) unknown += character;
    }
    return unknown;
}

QString withKnownCharacters(const QString& text) {
    QString known;
    for (char32_t code : text.toStdU32String()) {
        const QString character = QString::fromUcs4(&code, 1);
        if (unknownCharactersIn(character).isEmpty()) {
            known += character;
        } else if (QChar::isPrint(code) && !QChar::isMark(code)) {
            known += '?';
        }
    }
    return known;
}

void refuseUnknownCharacters(QLineEdit& edit) {
    edit.setValidator(new KnownCharacters(&edit));
    QObject::connect(&edit, &QLineEdit::inputRejected, &QApplication::beep);
}
