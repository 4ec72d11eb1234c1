#include "runner/file_names.h"

static std::size_t nameStart(const std::string& path) {
    return path.find_last_of("/\\") + 1;
}

bool hasExtension(const std::string& path) {
    return path.find('.', nameStart(path)) != std::string::npos;
}

std::string fileNameOf(const std::string& path) {
    return path.substr(nameStart(path));
}

std::string replaceExtension(const std::string& path, const std::string& extension) {
    return path.substr(0, hasExtension(path) ? path.rfind('.') : path.size()) + extension;
}
