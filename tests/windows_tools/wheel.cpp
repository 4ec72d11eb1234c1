/*
 * Sends a widget a wheel event at its middle, marked as spontaneous so that it passes for one from
 * the window system.
 */
#include "windows_tools/wheel.h"

#include <QApplication>
#include <QTest>
#include <QWheelEvent>

void turnWheelOver(QWidget& widget) {
    constexpr QPoint notch(0, -120);
    const QPoint place = widget.rect().center();
    QWheelEvent turn(place, widget.mapToGlobal(place), {}, notch, Qt::NoButton, Qt::NoModifier,
                     Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&turn);
    qApp->notify(&widget, &turn);
}
