#pragma once

#include <QLineEdit>
#include <QValidator>

#include "windows/engine_text.h"

// For fields whose text goes to a macro: what code page 1252 lacks becomes a question mark there.
class KnownCharacters : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override {
        text = fromEngineText(toEngineText(text));
        return Acceptable;
    }
};

// A text that a macro gives may be the name of a file. Those have all characters, and go back as they came.
inline void admitCharactersOf(const QString& given, QLineEdit& edit) {
    if (!platform::fitsEngine(given.toStdString())) edit.setValidator(nullptr);
}
