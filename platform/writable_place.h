#pragma once

#include <optional>
#include <string>

#include "platform/private_folder.h"

namespace platform {

// Where a program writes a file that belongs beside another one. Where it can't or mustn't write, as among
// the installed examples, that is a private folder, which goes away with this object.
class WritablePlace {
public:
    // The same at each call. The path itself, when there is no room for a private folder.
    std::string For(const std::string& path);

private:
    std::optional<PrivateFolder> folder;
};

}  // namespace platform
