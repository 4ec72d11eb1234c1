/*
 * Makes a name absolute by way of its native path; a name without one comes back unchanged.
 */
#include "core/files/paths.h"

#include "platform/files.h"
#include "platform/spelled_names.h"

std::string fullPath(std::string_view name) {
    std::optional<std::string> native = nativePath(name);
    if (!native) return std::string(name);
    return platform::nameFromUtf8(platform::absolutePath(*native));
}
