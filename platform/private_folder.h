#pragma once

#include <string>

namespace platform {

// A new folder that only this user can enter. It goes away with this object, and so does all that it holds.
class PrivateFolder {
public:
    PrivateFolder();  // throws std::system_error when there is no room for it
    ~PrivateFolder();
    PrivateFolder(const PrivateFolder&) = delete;
    PrivateFolder& operator=(const PrivateFolder&) = delete;

    const std::string& Path() const { return path; }

private:
    std::string path;
};

}  // namespace platform
