#pragma once

#include <vector>

#include "designeragent/document/universe_document.h"
#include "reporting/connections/connection_list.h"

// A universe has its own copy of the connection that it uses. When the user has changed that connection, an
// open universe takes the new one over, as a command of its own.
void followConnection(UniverseDocument& document, const std::vector<reporting::NamedConnection>& former,
                      const reporting::ConnectionList& present);
