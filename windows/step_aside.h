#pragma once

#include <QRect>

class QWidget;

// An open dialog goes away from a part of the screen that is to be seen, as little as possible.
void stepAside(QWidget& dialog, QRect shown);
