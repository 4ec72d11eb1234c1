#pragma once

#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/connections/connection_manager.h"

// A universe has its own copy of the connection that it uses. When the user has changed that connection, an
// open universe takes the new one over, as a command of its own.
void followConnection(UniverseDocument& document, const std::vector<reporting::ChangedConnection>& changes);
