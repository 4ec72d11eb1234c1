#pragma once

#include <QString>

// "1 Shop": a file or a window in a menu, with its number as the mnemonic as far as there is a key for it.
QString numberedItem(qsizetype number, const QString& name);
