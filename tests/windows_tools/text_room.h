#pragma once

#include <QWidget>

// Whether the caption of a control can be read whole. What users type or choose may be longer than its field.
bool showsWholeText(const QWidget& control);
