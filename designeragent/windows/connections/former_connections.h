#pragma once

#include <optional>

#include "reporting/connections/named_connection.h"

namespace reporting {

// What stood in a connection of the user, and the later one lacks, stays for a week among the former versions
// of universes: as one that has the connection, and its texts in a note. The password isn't kept.
void keepFormer(const std::optional<NamedConnection>& former, const NamedConnection& later = {});

}  // namespace reporting
