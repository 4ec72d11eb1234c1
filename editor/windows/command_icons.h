#pragma once

#include <QIcon>

#include "editor/commands/command.h"

// Drawn in the colours of the palette, sharp at any scale.
QIcon commandIcon(Command command);
