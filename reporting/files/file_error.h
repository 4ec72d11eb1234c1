#pragma once

#include <stdexcept>
#include <string>

namespace reporting {

// Why a file can't be opened or saved, with the error codes that scripts get.
enum class FileFault {
    missing = 1,
    writeProtected = 2,
    notPermitted = 3,
    damaged = 6,
    tooNew = 7,
    diskFull = 8,
    other = 9
};

// The text names the file and says what to do.
class FileError : public std::runtime_error {
public:
    FileError(FileFault errorFault, const std::string& text) : runtime_error(text), fault(errorFault) {}
    FileFault Fault() const { return fault; }

private:
    FileFault fault;
};

}  // namespace reporting
