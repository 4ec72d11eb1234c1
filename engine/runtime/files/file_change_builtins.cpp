#include <filesystem>
#include <vector>

#include "core/errors/error.h"
#include "core/files/paths.h"
#include "core/instance/context.h"
#include "core/values/descriptor.h"
#include "platform/files.h"
#include "platform/shared_file.h"
#include "platform/text.h"
#include "runtime/builtins/adapter.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_search.h"
#include "runtime/files/file_table.h"

// Kill, Name and FileCopy.

namespace fs = std::filesystem;

namespace {

void Kill(orxContext& context, const ORX_DESCR& nameText) {
    std::string_view name = orxTextOf(nameText);
    if (name.empty()) orxRaiseNotFound(context, name);
    orxFoundFiles found = orxFindFiles(name, 0);
    if (found.names.empty()) orxRaiseNotFound(context, name);
    for (const std::string& match : found.names) {
        std::string path = found.folder + match;
        if (orxIsOpen(*context.Instance(), path)) throw orxError(Message::FileAlreadyOpen);
        std::optional<platform::FileStatus> status = platform::fileStatus(path);
        std::error_code error;
        if (status && status->isReadOnly) throw orxError(Message::PathAccessError);
        fs::remove(path, error);
        if (error) throw orxError(Message::PathAccessError);
    }
}

// Where a file goes that gets a new name. When that is its own in other letter case, it is taken as written.
std::string NewPath(const std::string& oldPath, std::string_view newName) {
    std::string path = orxPlainPath(newName);
    fs::path found = platform::absolutePath(path), old = platform::absolutePath(oldPath);
    std::error_code error;
    bool isItself =
        found.filename() == old.filename() && fs::equivalent(found.parent_path(), old.parent_path(), error);
    if (!isItself) return path;
    if (orxHasDrive(newName)) newName.remove_prefix(2);
    std::string_view written = newName.substr(newName.find_last_of("/\\") + 1);
    return found.replace_filename(platform::toUtf8(written));
}

void Name(orxContext& context, const ORX_DESCR& oldText, const ORX_DESCR& newText) {
    std::string_view oldName = orxTextOf(oldText), newName = orxTextOf(newText);
    if (oldName.empty() || newName.empty()) throw orxError(Message::PathNotFound);
    std::string oldPath = orxPlainPath(oldName);
    std::errc error = platform::renameFile(oldPath, NewPath(oldPath, newName));
    if (error == std::errc{}) return;
    switch (error) {
        case std::errc::file_exists: throw orxError(Message::FileAlreadyExists);
        case std::errc::cross_device_link: throw orxError(Message::RenameAcrossDrives);
        case std::errc::not_a_directory: throw orxError(Message::BadFileName);
        case std::errc::no_such_file_or_directory: orxRaiseNotFound(context, oldName);
        default: {
            // A number of its own for each error of the system.
            constexpr int firstSystemError = 2000;
            throw orxError(static_cast<int16_t>(firstSystemError + static_cast<int>(error)),
                           std::make_error_code(error).message());
        }
    }
}

void FileCopy(orxContext& context, const ORX_DESCR& sourceText, const ORX_DESCR& targetText) {
    constexpr std::size_t blockSize = 65536;
    std::string_view sourceName = orxTextOf(sourceText), targetName = orxTextOf(targetText);
    if (sourceName.empty()) orxRaiseNotFound(context, sourceName);
    platform::SharedFile source, target;
    std::errc error = source.open(orxCheckedPath(sourceName), platform::FileAccess::read, {},
                                  platform::FileCreation::never);
    if (error != std::errc{}) orxRaiseNotFound(context, sourceName);

    if (targetName.empty()) orxRaiseNotFound(context, targetName);
    std::string targetPath = orxCheckedPath(targetName);
    bool isPattern = targetName.find_first_of(orxWildcards) != targetName.npos;
    if (isPattern || source.isSameAs(targetPath)) throw orxError(Message::PermissionDenied);
    error = target.open(targetPath, platform::FileAccess::write, {}, platform::FileCreation::alwaysEmpty);
    if (error != std::errc{}) throw orxError(Message::PermissionDenied);

    std::vector<char> block(blockSize);
    for (int64_t position = 0;;) {
        platform::SharedFile::Transfer read = source.read(position, block.data(), blockSize);
        if (read.error != std::errc{}) throw orxError(Message::DiskNotReady);
        if (target.write(position, block.data(), read.count).count < read.count)
            throw orxError(Message::DiskFull);
        position += static_cast<int64_t>(read.count);
        if (read.count < blockSize) break;
    }
    if (!target.close()) throw orxError(Message::DiskFull);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Kill, Kill>,
    orxHandler<orxBuiltinId::Name, Name>,
    orxHandler<orxBuiltinId::FileCopy, FileCopy>,
};

}  // namespace
