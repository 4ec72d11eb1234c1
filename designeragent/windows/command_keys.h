#pragma once

#include <QKeySequence>
#include <QList>

#include "designeragent/commands/command.h"

// The keys of a command of the main window, for other windows that offer it.
QList<QKeySequence> keysOf(DesignerCommand command);
