#pragma once

#include <string>

namespace platform {

// Programs that write one file at the same moment come one after the other, so that the later one finds it
// changed. Who reads it meanwhile waits too, as it may be written in place. Others may hold such a lock for
// ever, so nobody waits longer than a second.
class FileTurn {
public:
    enum Work { reading, writing };
    FileTurn(const std::string& path, Work work);
    ~FileTurn();
    FileTurn(const FileTurn&) = delete;
    FileTurn& operator=(const FileTurn&) = delete;

private:
    int file;
};

}  // namespace platform
