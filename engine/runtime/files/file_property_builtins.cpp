#include <filesystem>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/serial_date.h"
#include "platform/files.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_search.h"

// What macros ask about files by their names, and their attributes. Only "read-only" can be changed.

namespace fs = std::filesystem;

namespace {

// The first plain file that matches.
platform::FileStatus StatusOf(orxContext& context, std::string_view name) {
    if (name.empty()) orxRaiseNotFound(context, name);
    orxFoundFiles found = orxFindFiles(name, 0);
    if (found.names.empty()) orxRaiseNotFound(context, name);
    std::optional<platform::FileStatus> status = platform::fileStatus(found.folder + found.names[0]);
    if (!status) orxRaiseNotFound(context, name);
    return *status;
}

ORX_VARIANT FileDateTime(orxContext& context, const ORX_DESCR& name) {
    platform::LocalTime time = StatusOf(context, orxTextOf(name)).modified;
    ORX_DATE date = 0;
    orxBuildSerialDate({time.year, time.month, time.day, time.hour, time.minute, time.second}, date);
    return orxDateVariant(date);
}

// -1 when no Long holds the length.
int32_t FileLen(orxContext& context, const ORX_DESCR& name) {
    orxSingleFilePath(context, orxTextOf(name));
    uint64_t size = StatusOf(context, orxTextOf(name)).size;
    return size > INT32_MAX ? -1 : static_cast<int32_t>(size);
}

int32_t GetAttr(orxContext& context, const ORX_DESCR& name) {
    std::string path = orxSingleFilePath(context, orxTextOf(name));
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) orxRaiseNotFound(context, orxTextOf(name));
    std::string last = fs::path(path).filename();
    bool isHidden = last.starts_with('.') && last != "." && last != "..";
    return (status->isReadOnly ? orxReadOnlyFile : 0) | (isHidden ? orxHiddenFile : 0) |
           (status->isFolder ? orxFolder : 0);
}

void SetAttr(orxContext& context, const ORX_DESCR& name, int32_t attributes) {
    constexpr int32_t possible = 0x27;
    constexpr fs::perms everyoneWrites =
        fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    std::string path = orxSingleFilePath(context, orxTextOf(name));
    if (attributes & ~possible) throw orxError(Message::IllegalFunctionCall);
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) orxRaiseNotFound(context, orxTextOf(name));
    // Only some users would heed it.
    if (status->isFolder && attributes & orxReadOnlyFile) throw orxError(Message::PermissionDenied);
    std::error_code error;
    if (attributes & orxReadOnlyFile)
        fs::permissions(path, everyoneWrites, fs::perm_options::remove, error);
    else
        fs::permissions(path, fs::perms::owner_write, fs::perm_options::add, error);
    if (error) throw orxError(Message::PermissionDenied);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::FileDateTime, FileDateTime>,
    orxHandler<orxBuiltinId::FileLen, FileLen>,
    orxHandler<orxBuiltinId::GetAttr, GetAttr>,
    orxHandler<orxBuiltinId::SetAttr, SetAttr>,
};

}  // namespace
