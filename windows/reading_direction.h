#pragma once

#include <QString>
#include <algorithm>

#include "platform/reading_direction.h"

// The same as in platform/reading_direction.h for texts of Qt.

inline bool hasTurns(const QString& text) {
    return std::ranges::any_of(text, [](QChar letter) { return platform::turnsDirection(letter.unicode()); });
}

inline QString withoutTurns(QString text) {
    if (hasTurns(text))
        text.removeIf([](QChar letter) { return platform::turnsDirection(letter.unicode()); });
    return text;
}
