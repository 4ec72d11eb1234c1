#include "windows/menus/numbered_item.h"

QString numberedItem(qsizetype number, const QString& name) {
    QString digits = number < 10    ? "&" + QString::number(number)
                     : number == 10 ? "1&0"
                                    : QString::number(number);
    return digits + ' ' + QString(name).replace('&', "&&");
}
