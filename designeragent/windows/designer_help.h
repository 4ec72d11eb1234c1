#pragma once

#include <QString>

class QWidget;

// The help of the designer: the chapters in designeragent/help/.
bool hasHelpPage(const QString& keyword);
// Shows a page in a help window that belongs to the asking window, so that a modal dialog doesn't block it.
void showHelpPage(QWidget& asking, const QString& keyword);
