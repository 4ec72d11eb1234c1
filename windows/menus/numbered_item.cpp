/*
 * Joins a number and a name into the text of a menu item, at most half a screen wide for the name.
 */
#include "windows/menus/numbered_item.h"

#include <QMenu>
#include <QScreen>

QString numberedItem(const QMenu& menu, qsizetype number, const QString& name) {
    const int mostWidth = menu.screen()->availableGeometry().width() / 2;
    const QString shown = menu.fontMetrics().elidedText(name, Qt::ElideMiddle, mostWidth);
    QString digits = QString::number(number);
    // 3 becomes "&3" and 10 becomes "1&0", whose mnemonic is 0.
    if (number <= 10) digits.insert(digits.size() - 1, '&');
    return digits + ' ' + QString(shown).replace('&', "&&");
}
