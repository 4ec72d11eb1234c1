#include "windows/menus/numbered_item.h"

#include <QMenu>
#include <QScreen>

QString numberedItem(const QMenu& menu, qsizetype number, const QString& name) {
    const int mostWidth = menu.screen()->availableGeometry().width() / 2;
    const QString shown = menu.fontMetrics().elidedText(name, Qt::ElideMiddle, mostWidth);
    QString digits = number < 10    ? "&" + QString::number(number)
                     : number == 10 ? "1&0"
                                    : QString::number(number);
    return digits + ' ' + QString(shown).replace('&', "&&");
}
