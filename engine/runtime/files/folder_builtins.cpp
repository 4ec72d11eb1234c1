/*
 * Changes, tells, lists, makes and removes folders for macros, and turns failures of the file
 * system into the macros' own errors. A listing takes several calls: dir finds all names at once
 * and leaves them in the thread's listedNames, from which dirNext takes one at a time. A new
 * search on a thread therefore replaces the one before it. The current folder belongs to the whole
 * process, not to a thread.
 */
#include <filesystem>

#include "core/errors/error.h"
#include "core/files/paths.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "platform/character_kinds.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_search.h"

// The current folder, the listing of folders, and making and removing them. C: is the only drive.

namespace fs = std::filesystem;

namespace {

// ---- The current folder

void chDir(orxContext&, const ORX_DESCR& pathText) {
    std::string_view path = textOf(pathText);
    bool isOnlyDrive = path.size() == 2 && hasDrive(path);
    // "C:" alone names a drive and no folder, so it is refused here before the path is converted.
    if (path.empty() || path.starts_with(' ') || isOnlyDrive) throw orxError(Message::PathNotFound);
    std::optional<std::string> folder = nativePath(path);
    std::error_code error;
    if (folder) fs::current_path(*folder, error);
    if (!folder || error) throw orxError(Message::PathNotFound);
}

// Changes nothing, as there is no other drive to go to. Only the first character counts: "c:"
// passes, "D" raises DeviceUnavailable, and "1" IllegalFunctionCall.
void chDrive(orxContext&, const ORX_DESCR& driveText) {
    std::string_view drive = textOf(driveText);
    if (drive.empty()) return;
    if (!platform::isLetter(drive[0])) throw orxError(Message::IllegalFunctionCall);
    if (platform::toUpper(drive[0]) != 'C') throw orxError(Message::DeviceUnavailable);
}

std::string curDir(orxContext&, const ORX_DESCR& driveText) {
    std::string_view drive = textOf(driveText);
    // Without a colon, find gives npos and the whole text is the name. The loop below leaves out
    // the last character of the argument, so "1:" raises IllegalFunctionCall, but "1" gets as far
    // as DeviceUnavailable.
    std::size_t nameLength = std::min(drive.find(':'), drive.size());
    for (std::size_t i = 0; i < nameLength && i + 1 < drive.size(); i++) {
        if (!platform::isLetter(drive[i])) throw orxError(Message::IllegalFunctionCall);
    }
    if (!drive.empty() && !platform::equalNoCase(drive.substr(0, nameLength), "C"))
        throw orxError(Message::DeviceUnavailable);
    std::error_code error;
    fs::path folder = fs::current_path(error);
    if (error) throw orxError(Message::DeviceUnavailable);
    return platform::nameFromUtf8(folder.native());
}

// ---- Listing

// The thread keeps the names that come next, the last one first. An empty one tells the end.
std::string dirNext(orxContext& context) {
    orxThread* thread = context.Thread();
    if (!thread || thread->listedNames.empty()) throw illegalCall("no search is open; Dir(path) begins one");
    std::string name = std::move(thread->listedNames.back());
    thread->listedNames.pop_back();
    return name;
}

std::string dir(orxContext& context, const ORX_DESCR& pathname, int16_t attributes) {
    orxThread* thread = context.Thread();
    if (!thread) throw orxError(Message::InternalError);
    std::string pattern(textOf(pathname));
    if (pattern.empty() || isSeparator(pattern.back())) pattern += "*.*";
    // Cleared before the search, so that an error raised by findFiles leaves no older search open.
    thread->listedNames.clear();
    FoundFiles found = findFiles(pattern, attributes);
    if (found.names.empty()) return "";
    // The empty end mark goes in first and the names follow backwards. For "a" and "b" the list is
    // "", "b", "a": the calls return "a", "b" and "", and one more raises an error.
    thread->listedNames.emplace_back();
    for (auto name = found.names.rbegin(); name != found.names.rend(); ++name)
        thread->listedNames.push_back(platform::fromUtf8(*name));
    return dirNext(context);
}

// ---- Making and removing

void mkDir(orxContext&, const ORX_DESCR& pathText) {
    std::string path = plainPath(textOf(pathText));
    std::error_code error;
    // create_directory also returns false when the folder exists already, without an error. That
    // case is told apart below and counts as success.
    if (fs::create_directory(path, error)) return;
    if (std::optional<platform::FileStatus> existing = platform::fileStatus(path)) {
        if (existing->isFolder) return;
        throw orxError(Message::PathAccessError);
    }
    bool isMissing = error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
    throw orxError(isMissing ? Message::PathNotFound : Message::OperatingSystemError);
}

void rmDir(orxContext&, const ORX_DESCR& pathText) {
    std::string path = checkedPath(textOf(pathText));
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) throw orxError(Message::PathNotFound);
    // Needed because fs::remove would delete a regular file too.
    if (!status->isFolder) throw orxError(Message::PathAccessError);
    std::error_code error;
    // Compares the folders themselves, so the current folder is refused in whatever way the path
    // spells it.
    if (fs::equivalent(path, ".", error)) throw orxError(Message::OperatingSystemError);
    if (fs::remove(path, error)) return;
    bool isRefused = error == std::errc::directory_not_empty || error == std::errc::permission_denied ||
                     error == std::errc::operation_not_permitted;
    throw orxError(isRefused ? Message::PathAccessError : Message::OperatingSystemError);
}

// The Variant forms share their functions with the plain ones, so a change to one changes both.
const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::ChDir, chDir>,     builtinHandler<BuiltinId::ChDrive, chDrive>,
    builtinHandler<BuiltinId::CurDir, curDir>,   builtinHandler<BuiltinId::CurDirVariant, curDir>,
    builtinHandler<BuiltinId::Dir, dir>,         builtinHandler<BuiltinId::DirVariant, dir>,
    builtinHandler<BuiltinId::DirNext, dirNext>, builtinHandler<BuiltinId::DirNextVariant, dirNext>,
    builtinHandler<BuiltinId::MkDir, mkDir>,     builtinHandler<BuiltinId::RmDir, rmDir>,
};

}  // namespace
