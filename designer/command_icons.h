#pragma once

#include <QIcon>

#include "designeragent/commands/command.h"

QIcon commandIcon(DesignerCommand command);  // null: it has none
