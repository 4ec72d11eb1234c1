#pragma once

#include <string>
#include <vector>

#include "reporting/files/file_kinds.h"

namespace reporting {

// Asks the user for files. Programs with windows override it; this base class behaves as if the user
// cancelled.
class FileDialogs {
public:
    virtual ~FileDialogs() = default;

    // Return the absolute path of a file; empty: cancelled.
    virtual std::string AskToOpen(const std::vector<FileKind>& /*kinds*/, const std::string& /*folder*/) {
        return "";
    }
    virtual std::string AskToSave(const std::vector<FileKind>& /*kinds, the first is proposed*/,
                                  const std::string& /*folder*/, const std::string& /*name*/) {
        return "";
    }
};

}  // namespace reporting
