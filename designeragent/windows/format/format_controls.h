#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <functional>
#include <optional>
#include <span>

#include "reporting/universe/object_format.h"

// Controls of the format dialog. They are empty if the objects have different values, and report changes by
// the user alone.
// The names are indexed by code. Those before `first` aren't offered.
QComboBox* choiceOf(std::span<const char* const> names, int first, std::optional<int> present,
                    const std::function<void(int code)>& choose);

QCheckBox* switchOf(const QString& text, std::optional<bool> present,
                    const std::function<void(bool)>& choose);

// A list of usual colours, with a dialog for any other.
QComboBox* colourChoice(const std::optional<reporting::Colour>& present,
                        const std::function<void(const reporting::Colour&)>& choose);

inline QColor shownColour(const reporting::Colour& colour, const QColor& automatic) {
    return colour.isAutomatic ? automatic : QColor(colour.red, colour.green, colour.blue);
}
