#include "runtime/files/file_names.h"

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/files/file_name.h"
#include "core/files/paths.h"
#include "core/instance/context.h"
#include "platform/text.h"

void orxRaiseNotFound(orxContext& context, std::string_view name) {
    throw orxError(Message::FileNotFound, FormatErrorText(context.Instance(), 53, {name}));
}

std::string orxCheckedPath(std::string_view name) {
    orxFileName parts;
    if (SplitPath(name, parts)) throw orxError(Message::BadFileName);
    std::optional<std::string> path = orxNativePath(name);
    if (!path) throw orxError(Message::DeviceUnavailable);
    return *path;
}

bool orxCanBeNamed(const std::string& nativeName) {
    std::string text = platform::fromUtf8(nativeName);
    return platform::toUtf8(text) == nativeName && !orxHasDrive(text) &&
           text.find_first_of(orxWildcards) == text.npos && text.find('\\') == text.npos;
}

std::string orxPlainPath(std::string_view name) {
    if (name.find_first_of(orxWildcards) != std::string_view::npos) throw orxError(Message::BadFileName);
    return orxCheckedPath(name);
}

std::string orxSingleFilePath(orxContext& context, std::string_view name) {
    if (name.empty()) orxRaiseNotFound(context, name);
    return orxPlainPath(name);
}
