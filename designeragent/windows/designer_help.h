#pragma once

#include <QString>

class QWidget;

// The help of the designer: the chapters in designeragent/help/.
bool hasHelpPage(const QString& keyword);
// In a window that belongs to the one that asks, so that a dialog doesn't hold it back.
void showHelpPage(QWidget& asking, const QString& keyword);
