#pragma once

#include <optional>
#include <string>

#include "windows/recovery_files.h"

// Keeps a copy of what is in no macro yet. The macro editor finds what is left at its next start.
class DialogRecovery {
public:
    // Empty: nothing. Behind it stands the former dialog, as a macro may have it. False: there is no room.
    bool Keep(const std::string& text, const std::string& former = "");

private:
    std::optional<RecoveryFile> file;
    std::string kept;
};
