#pragma once

#include <QKeySequence>
#include <QList>

#include "designeragent/commands/command.h"

// For windows that have a command of the main window too.
QList<QKeySequence> keysOf(DesignerCommand command);
