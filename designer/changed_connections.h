#pragma once

#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/connections/connection_manager.h"

// Applies the user's changes of a connection to an open universe that uses it, as a command of its own: each
// universe has a copy of its connection.
void applyConnectionChanges(UniverseDocument& document,
                            const std::vector<reporting::ChangedConnection>& changes);
