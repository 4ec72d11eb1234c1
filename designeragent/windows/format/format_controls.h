#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <functional>
#include <optional>
#include <span>

#include "reporting/universe/object_format.h"

// Controls of the format dialog. They show nothing until there is a common value, and tell only what the user
// chooses.
// The names stand behind each other by their codes; those before the first one aren't offered.
QComboBox* choiceOf(std::span<const char* const> names, int first, std::optional<int> present,
                    const std::function<void(int code)>& choose);

QCheckBox* switchOf(const QString& text, std::optional<bool> present,
                    const std::function<void(bool)>& choose);

// Usual colours by their names, and any other from a dialog.
QComboBox* colourChoice(const std::optional<reporting::Colour>& present,
                        const std::function<void(const reporting::Colour&)>& choose);

inline QColor shownColour(const reporting::Colour& colour, const QColor& automatic) {
    return colour.isAutomatic ? automatic : QColor(colour.red, colour.green, colour.blue);
}
