/*
 * Finds characters that toEngineText turns into question marks, and refuses, names or replaces
 * them. The other functions build on unknownCharactersIn, whose second text lists characters to
 * let pass. In a line edit, a validator refuses them and keeps what it refused for the handler of
 * inputRejected.
 */
#include "windows/unknown_characters.h"

#include <QApplication>
#include <QLineEdit>
#include <QToolTip>
#include <QValidator>
#include <utility>

#include "windows/engine_text.h"

namespace {

class KnownCharacters : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override {
        refused = unknownCharactersIn(text, given);
        return refused.isEmpty() ? Acceptable : Invalid;
    }

    // The first lasts from validate to the handler of inputRejected, the second grows by
    // takeCharactersOf.
    mutable QString refused, given;
};

}  // namespace

QString unknownCharactersIn(const QString& text, const QString& given) {
    QString unknown;
    for (char32_t code : text.toStdU32String()) {  // some characters are two QChars
        const QString character = QString::fromUcs4(&code, 1);
        // A question mark stands for what can't be converted, so a real one needs a case of its
        // own.
        bool isKnown = character == "?" || toEngineText(character) != "?" || given.contains(character);
        if (!isKnown && !unknown.contains(character)) unknown += character;
    }
    return unknown;
}

QString unknownSignsIn(const QString& text, const QString& given) {
    QString seen;
    for (char32_t code : unknownCharactersIn(text, given).toStdU32String())
        if (QChar::isPrint(code)) seen += QString::fromUcs4(&code, 1);
    return seen;
}

QString withKnownCharacters(const QString& text, const QString& given) {
    QString known;
    for (char32_t code : text.toStdU32String()) {
        const QString character = QString::fromUcs4(&code, 1);
        // An unknown combining accent after an "e" vanishes and leaves the "e", while an unknown
        // letter becomes one question mark.
        if (unknownCharactersIn(character, given).isEmpty()) {
            known += character;
        } else if (QChar::isPrint(code) && !QChar::isMark(code)) {
            known += '?';
        }
    }
    return known;
}

QString problemWithCharactersIn(const QString& text, const QString& given) {
    const QString seen = unknownSignsIn(text, given);
    return seen.isEmpty() ? "" : "Remove these characters, since macros can't hold them: " + seen;
}

void refuseUnknownCharacters(QLineEdit& edit) {
    const auto* known = new KnownCharacters(&edit);
    edit.setValidator(known);
    QObject::connect(&edit, &QLineEdit::inputRejected, &edit, [&edit, known] {
        QApplication::beep();
        // Taken out, or a later rejection for lack of room could show the old characters again.
        const QString refused = std::exchange(known->refused, {});
        if (refused.isEmpty()) return;  // there was no room
        const bool isSecret = edit.echoMode() != QLineEdit::Normal;
        QToolTip::showText(edit.mapToGlobal(QPoint(0, edit.height())),
                           "These characters can't be entered here" + (isSecret ? "." : ": " + refused),
                           &edit);
    });
}

void takeCharactersOf(const QString& given, QLineEdit& edit) {
    const auto* known = dynamic_cast<const KnownCharacters*>(edit.validator());
    // Only those that don't pass yet are added, so the list holds each once.
    if (known && !platform::fitsEngine(given.toStdString()))
        known->given += unknownCharactersIn(given, known->given);
}
