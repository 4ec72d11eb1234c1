#pragma once

#include <string>

#include "reporting/databases/connection.h"

namespace reporting {

// Who stands for a universe's connection text: the user, when the own list has a connection that says the
// same. Relative names of files in the text count from the folder.
TextAuthor authorOf(const std::string& connectionText, const std::string& folder);

}  // namespace reporting
