#pragma once

#include <string>

namespace platform {

// A temporary folder that only this user can enter. It is deleted with this object.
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
