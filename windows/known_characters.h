#pragma once

#include <QLineEdit>
#include <QValidator>

#include "windows/engine_text.h"

// Replaces characters that code page 1252 lacks by question marks, as a macro would get them.
class KnownCharacters : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override {
        text = fromEngineText(toEngineText(text));
        return Acceptable;
    }
};

// Admits all characters if a macro has given a text with others, such as the name of a file, so that the
// macro gets it back unchanged.
inline void admitCharactersOf(const QString& given, QLineEdit& edit) {
    if (!platform::fitsEngine(given.toStdString())) edit.setValidator(nullptr);
}
