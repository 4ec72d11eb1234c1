#pragma once

#include <QString>

class QMenu;

// "1 Shop": a file or a window in a menu, with its number as the mnemonic as far as there is a key for it.
// Of a long name the middle goes, so that its file and the keys of other items stay in sight.
QString numberedItem(const QMenu& menu, qsizetype number, const QString& name);
