#include "services/automation/servers.h"

#include "platform/letter_case.h"
#include "platform/libraries.h"
#include "platform/settings.h"
#include "platform/text.h"

// Settings are in UTF-8.
static std::string readSetting(const std::string& section, std::string_view key) {
    for (const auto& [name, value] : platform::readSettings(section))
        if (platform::equalNoCase(platform::fromUtf8(name), key)) return value;
    return {};
}

std::string serverLibrary(std::string_view className) {
    return readSetting("servers", className);
}

ObjectHolder makeServerObject(std::string_view className) {
    void* library = platform::openLibrary(serverLibrary(className));
    if (!library) return nullptr;
    auto make = reinterpret_cast<decltype(&OrxMakeServerObject)>(
        platform::findFunction(library, "OrxMakeServerObject"));
    return ObjectHolder(make ? make(std::string(className).c_str()) : nullptr);
}

std::string classOfDocument(std::string_view file) {
    size_t dot = file.find_last_of("./\\");
    if (dot == std::string_view::npos || file[dot] != '.') return {};
    return platform::fromUtf8(readSetting("documents", file.substr(dot)));
}
