#pragma once

#include <QString>

class QMenu;

// The text of a file or a window in a menu, such as "1 Shop". Up to 10, the number is the mnemonic. Long
// names are shortened in the middle.
QString numberedItem(const QMenu& menu, qsizetype number, const QString& name);
