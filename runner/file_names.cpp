#include "runner/file_names.h"

#include "platform/letter_case.h"

static std::size_t nameStart(const std::string& path) {
    return path.find_last_of("/\\") + 1;
}

bool hasExtension(const std::string& path) {
    return path.find('.', nameStart(path)) != std::string::npos;
}

bool isModuleName(const std::string& path) {
    constexpr std::string_view ending = ".orb";
    return path.size() > ending.size() &&
           platform::equalNoCase(path.substr(path.size() - ending.size()), ending);
}

std::string fileNameOf(const std::string& path) {
    return path.substr(nameStart(path));
}

std::string replaceExtension(const std::string& path, const std::string& extension) {
    return path.substr(0, hasExtension(path) ? path.rfind('.') : path.size()) + extension;
}
