#include "core/files/paths.h"

#include "platform/files.h"
#include "platform/text.h"

std::string fullPath(std::string_view name) {
    std::optional<std::string> native = nativePath(name);
    if (!native) return std::string(name);
    std::string absolute = platform::absolutePath(*native);
    std::string text = platform::fromUtf8(absolute);
    // The engine's text can't spell every folder, but the name leads to the file from where it stands.
    return platform::toUtf8(text) == absolute ? text : platform::fromUtf8(*native);
}
