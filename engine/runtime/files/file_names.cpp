#include "runtime/files/file_names.h"

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/files/file_name.h"
#include "core/files/held_files.h"
#include "core/files/paths.h"
#include "core/instance/context.h"
#include "platform/files.h"
#include "platform/text.h"

void raiseNotFound(orxContext& context, std::string_view name) {
    throw orxError(Message::FileNotFound, formatErrorText(context.Instance(), 53, {name}));
}

std::string checkedPath(std::string_view name) {
    if (orxInstance* instance = orxInstance::Current()) flushFiles(*instance);
    FileName parts;
    if (splitPath(name, parts)) throw orxError(Message::BadFileName);
    std::optional<std::string> path = nativePath(name);
    if (!path) throw orxError(hasDrive(name) ? Message::DeviceUnavailable : Message::BadFileName);
    return *path;
}

bool canBeNamed(const std::string& nativeName) {
    std::string text = platform::fromUtf8(nativeName);
    return platform::toUtf8(text) == nativeName && !hasDrive(text) &&
           text.find_first_of(wildcards) == text.npos && text.find('\\') == text.npos;
}

std::string plainPath(std::string_view name) {
    auto hasWildcards = [](std::string_view part) { return part.find_first_of(wildcards) != part.npos; };
    std::size_t fileStart = platform::startOfFileName(name);
    std::string_view folder = name.substr(0, fileStart);
    // In a folder, a question mark may stand for a character that code page 1252 lacks.
    bool isFolder = !hasWildcards(folder) || platform::fileStatus(checkedPath(folder));
    if (hasWildcards(name.substr(fileStart)) || !isFolder) throw orxError(Message::BadFileName);
    return checkedPath(name);
}

std::string singleFilePath(orxContext& context, std::string_view name) {
    if (name.empty()) raiseNotFound(context, name);
    return plainPath(name);
}
