#pragma once

#include <optional>
#include <string>

#include "windows/recovery_files.h"

// Keeps a copy of what is in no macro yet. The macro editor finds it at its next start, when both programs
// have ended by force.
class DialogRecovery {
public:
    ~DialogRecovery() { Keep(""); }

    void Keep(const std::string& text);  // empty: nothing

private:
    std::optional<RecoveryFile> file;
    std::string kept;
};
