#pragma once

#include <functional>
#include <string>

#include "designeragent/document/universe_document.h"

// Runs a change of the drawing alone as a command. What was undone before can still be repeated: a table that
// was moved by a slip of the mouse takes no work away. There, too, all lies where it has been moved to.
void runDrawingCommand(UniverseDocument& document, const std::string& name,
                       const std::function<void(reporting::Universe&)>& change);
