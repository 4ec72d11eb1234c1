#pragma once

#include <optional>
#include <string>

#include "windows/recovery_files.h"

// Keeps a copy of what is in no macro yet. The macro editor finds what is left at its next start.
class DialogRecovery {
public:
    bool Keep(const std::string& text);  // empty: nothing. False: there is no room for it

private:
    std::optional<RecoveryFile> file;
    std::string kept;
};
