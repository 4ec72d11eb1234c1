#include <filesystem>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/serial_date.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_search.h"

// FileLen, FileDateTime, GetAttr and SetAttr, which changes "read-only" alone.

namespace fs = std::filesystem;

namespace {

// The first regular file that matches.
platform::FileStatus statusOf(orxContext& context, std::string_view name) {
    if (name.empty()) raiseNotFound(context, name);
    FoundFiles found = findFiles(name, 0);
    if (found.names.empty()) raiseNotFound(context, name);
    std::optional<platform::FileStatus> status = platform::fileStatus(found.folder + found.names[0]);
    if (!status) raiseNotFound(context, name);
    return *status;
}

ORX_VARIANT fileDateTime(orxContext& context, const ORX_DESCR& name) {
    platform::LocalTime time = platform::localTime(statusOf(context, textOf(name)).modified);
    ORX_DATE date = 0;
    buildSerialDate({time.year, time.month, time.day, time.hour, time.minute, time.second}, date);
    return dateVariant(date);
}

// -1 when no Long holds the length.
int32_t fileLen(orxContext& context, const ORX_DESCR& name) {
    singleFilePath(context, textOf(name));
    uint64_t size = statusOf(context, textOf(name)).size;
    return size > INT32_MAX ? -1 : static_cast<int32_t>(size);
}

int32_t getAttr(orxContext& context, const ORX_DESCR& name) {
    std::string path = singleFilePath(context, textOf(name));
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) raiseNotFound(context, textOf(name));
    const fs::path given(path);
    const std::string last = (given.has_filename() ? given : given.parent_path()).filename();
    return (status->isReadOnly ? readOnlyFile : 0) | (isHiddenName(last) ? hiddenFile : 0) |
           (status->isFolder ? folderEntry : 0);
}

void setAttr(orxContext& context, const ORX_DESCR& name, int32_t attributes) {
    constexpr int32_t possible = 0x27;
    constexpr fs::perms everyoneWrites =
        fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    std::string path = singleFilePath(context, textOf(name));
    if (attributes & ~possible) throw orxError(Message::IllegalFunctionCall);
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) raiseNotFound(context, textOf(name));
    // Only some users would heed it.
    if (status->isFolder && attributes & readOnlyFile) throw orxError(Message::PermissionDenied);
    std::error_code error;
    if (attributes & readOnlyFile)
        fs::permissions(path, everyoneWrites, fs::perm_options::remove, error);
    else
        fs::permissions(path, fs::perms::owner_write, fs::perm_options::add, error);
    if (error) throw orxError(Message::PermissionDenied);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::FileDateTime, fileDateTime>,
    builtinHandler<BuiltinId::FileLen, fileLen>,
    builtinHandler<BuiltinId::GetAttr, getAttr>,
    builtinHandler<BuiltinId::SetAttr, setAttr>,
};

}  // namespace
