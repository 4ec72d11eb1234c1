#include <chrono>
#include <filesystem>
#include <vector>

#include "core/errors/error.h"
#include "core/files/paths.h"
#include "core/instance/context.h"
#include "core/threads/long_wait.h"
#include "core/threads/thread_block.h"
#include "core/values/descriptor.h"
#include "interp/interpreter.h"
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

void kill(orxContext& context, const ORX_DESCR& nameText) {
    std::string_view name = textOf(nameText);
    if (name.empty()) raiseNotFound(context, name);
    FoundFiles found = findFiles(name, 0);
    if (found.names.empty()) raiseNotFound(context, name);
    for (const std::string& match : found.names) {
        std::string path = found.folder + match;
        if (isOpen(*context.Instance(), path)) throw orxError(Message::FileAlreadyOpen);
        std::optional<platform::FileStatus> status = platform::fileStatus(path);
        std::error_code error;
        if (status && status->isReadOnly) throw orxError(Message::PathAccessError);
        fs::remove(path, error);
        if (error) throw orxError(Message::PathAccessError);
    }
}

// The new path of a file that is renamed. A name that differs in letter case alone is taken as written.
std::string newPath(const std::string& oldPath, std::string_view newName) {
    std::string path = plainPath(newName);
    fs::path found = platform::absolutePath(path), old = platform::absolutePath(oldPath);
    std::error_code error;
    bool isItself =
        found.filename() == old.filename() && fs::equivalent(found.parent_path(), old.parent_path(), error);
    if (!isItself) return path;
    return found.replace_filename(platform::toUtf8(newName.substr(platform::startOfFileName(newName))));
}

void name(orxContext& context, const ORX_DESCR& oldText, const ORX_DESCR& newText) {
    std::string_view oldName = textOf(oldText), newName = textOf(newText);
    if (oldName.empty() || newName.empty()) throw orxError(Message::PathNotFound);
    std::string oldPath = plainPath(oldName);
    std::errc error = platform::renameFile(oldPath, newPath(oldPath, newName));
    if (error == std::errc{}) return;
    switch (error) {
        case std::errc::file_exists: throw orxError(Message::FileAlreadyExists);
        case std::errc::cross_device_link: throw orxError(Message::RenameAcrossDrives);
        case std::errc::not_a_directory: throw orxError(Message::BadFileName);
        case std::errc::no_such_file_or_directory: raiseNotFound(context, oldName);
        default: {
            constexpr int firstSystemError = 2000;
            throw orxError(static_cast<int16_t>(firstSystemError + static_cast<int>(error)),
                           std::make_error_code(error).message());
        }
    }
}

void copyContents(orxContext& context, platform::SharedFile& source, platform::SharedFile& target) {
    constexpr std::size_t blockSize = 65536;
    constexpr std::chrono::milliseconds pause{50};  // of the windows
    auto windowsWork = std::chrono::steady_clock::now() + pause;
    std::vector<char> block(blockSize);
    for (int64_t position = 0;;) {
        if (std::chrono::steady_clock::now() > windowsWork) {
            if (Interpreter* run = ThreadBlock::Current().run) run->CallHost(letWindowsWork);
            windowsWork = std::chrono::steady_clock::now() + pause;
        }
        context.RaiseStoredError();  // a halt
        platform::SharedFile::Transfer read = source.Read(position, block.data(), blockSize);
        if (read.error != std::errc{}) throw orxError(Message::DiskNotReady);
        if (target.Write(position, block.data(), read.count).count < read.count)
            throw orxError(Message::DiskFull);
        position += static_cast<int64_t>(read.count);
        if (read.count < blockSize) break;
    }
    if (!target.Close()) throw orxError(Message::DiskFull);
}

void fileCopy(orxContext& context, const ORX_DESCR& sourceText, const ORX_DESCR& targetText) {
    std::string_view sourceName = textOf(sourceText), targetName = textOf(targetText);
    if (sourceName.empty()) raiseNotFound(context, sourceName);
    platform::SharedFile source, target;
    std::errc error =
        source.Open(checkedPath(sourceName), platform::FileAccess::read, {}, platform::FileCreation::never);
    if (error != std::errc{}) raiseNotFound(context, sourceName);

    if (targetName.empty()) raiseNotFound(context, targetName);
    std::string targetPath = checkedPath(targetName);
    bool isPattern = targetName.find_first_of(wildcards) != targetName.npos;
    if (isPattern || source.IsSameAs(targetPath)) throw orxError(Message::PermissionDenied);
    std::error_code ignored;
    const bool isNew = !fs::exists(fs::symlink_status(targetPath, ignored));
    error = target.Open(targetPath, platform::FileAccess::write, {}, platform::FileCreation::alwaysEmpty);
    if (error != std::errc{}) throw orxError(Message::PermissionDenied);

    try {
        copyContents(context, source, target);
    } catch (...) {
        // Removes the incomplete copy.
        if (isNew && target.IsSameAs(targetPath)) fs::remove(targetPath, ignored);
        throw;
    }
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Kill, kill>,
    builtinHandler<BuiltinId::Name, name>,
    builtinHandler<BuiltinId::FileCopy, fileCopy>,
};

}  // namespace
