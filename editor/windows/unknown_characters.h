#pragma once

#include <QString>

// The characters that no macro can hold, since code page 1252 lacks them. Each once.
QString unknownCharactersIn(const QString& text);
