#include <limits>
#include <memory>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_table.h"

// Open, Close and the statements and functions about an open file.

namespace {

constexpr int64_t greatestLong = std::numeric_limits<int32_t>::max();

// ---- Opening and closing

// Two numbers can have one file when both only read it line by line, or both work on it in place.
bool CanShare(orxFileMode one, orxFileMode other) {
    auto worksInPlace = [](orxFileMode mode) {
        return mode == orxFileMode::Binary || mode == orxFileMode::Random;
    };
    if (one == orxFileMode::Input) return other == orxFileMode::Input;
    return worksInPlace(one) && worksInPlace(other);
}

void CheckConflicts(orxInstance& instance, const std::string& path, orxFileMode mode) {
    for (const orxFileSlot& slot : instance.fileSlots) {
        const orxScriptFile* file = slot.file;
        if (file && !CanShare(file->mode, mode) && file->file.isSameAs(path))
            throw orxError(Message::FileAlreadyOpen);
    }
}

[[noreturn]] void RaiseOpenError(orxContext& context, std::errc error, std::string_view name) {
    switch (error) {
        case std::errc::no_such_file_or_directory: orxRaiseNotFound(context, name);
        case std::errc::not_a_directory: throw orxError(Message::PathNotFound);
        case std::errc::too_many_files_open:
        case std::errc::too_many_files_open_in_system: throw orxError(Message::TooManyFiles);
        case std::errc::not_enough_memory: throw orxError(Message::OutOfMemory);
        case std::errc::no_such_device:
        case std::errc::no_such_device_or_address: throw orxError(Message::DeviceUnavailable);
        case std::errc::filename_too_long: throw orxError(Message::BadFileName);
        default: throw orxError(Message::PermissionDenied);
    }
}

// Gives no_such_device_or_address for a pipe without a reader.
std::errc OpenNow(orxContext& context, const std::string& name, int16_t modeWord, int16_t number,
                  int16_t length) {
    orxInstance& instance = *context.Instance();
    orxLockGuard guard(instance.fileTableLock);
    orxFileSlot& slot = instance.fileSlots[static_cast<std::size_t>(number)];
    if (slot.file) throw orxError(Message::FileAlreadyOpen);
    std::string path = orxPlainPath(name);

    int modeNumber = modeWord & 0xf;
    if (modeNumber < int(orxFileMode::Input) || modeNumber > int(orxFileMode::Random))
        throw orxError(Message::IllegalFunctionCall);
    auto mode = static_cast<orxFileMode>(modeNumber);
    CheckConflicts(instance, path, mode);
    if (length < 0) throw orxError(Message::IllegalFunctionCall);
    auto file = std::make_unique<orxScriptFile>();
    std::errc error = file->Open(path, {mode, modeWord >> 4 & 0xf, modeWord >> 8 & 0xf, length});
    if (error == std::errc::no_such_device_or_address && platform::isPipe(path)) return error;
    if (error != std::errc{}) RaiseOpenError(context, error, name);
    slot.file = file.release();
    return {};
}

// The mode word: the mode in its low four bits, the access in the next and the lock clause above them.
void Open(orxContext& context, const ORX_DESCR& nameText, int16_t modeWord, int16_t number, int16_t length) {
    std::string name(orxTextOf(nameText));
    if (name.empty() || !orxIsFileNumber(number)) throw orxError(Message::BadFileNameOrNumber);
    // A pipe can't be written before somebody reads it.
    while (OpenNow(context, name, modeWord, number, length) == std::errc::no_such_device_or_address)
        orxWaitForStream(-1, platform::FileAccess::write);
}

void Close(orxContext& context, int16_t number) {
    if (!orxIsFileNumber(number)) return;
    orxInstance& instance = *context.Instance();
    if (!orxCloseFile(instance, instance.fileSlots[static_cast<std::size_t>(number)]))
        throw orxError(Message::BadFileNameOrNumber);
}

void Reset(orxContext& context) {
    if (!orxCloseAllFiles(*context.Instance())) throw orxError(Message::BadFileNameOrNumber);
}

int16_t FreeFile(orxContext& context) {
    for (int number = 1; orxIsFileNumber(number); number++) {
        if (!context.Instance()->fileSlots[static_cast<std::size_t>(number)].file)
            return static_cast<int16_t>(number);
    }
    return 0;
}

// ---- Positions

int16_t Eof(orxContext& context, int16_t number) {
    orxInstance& instance = *context.Instance();
    int64_t position = 0;
    {
        orxOpenFile file(instance, number);
        if (file->WritesText()) throw orxError(Message::BadFileMode);
        position = file->position;
    }
    orxWaitForInput(instance, number, position);
    return orxOpenFile(instance, number)->IsAtEnd() ? -1 : 0;
}

// -1 when no Long holds the length.
int32_t Lof(orxContext& context, int16_t number) {
    int64_t size = orxOpenFile(*context.Instance(), number)->file.size();
    return size > greatestLong ? -1 : static_cast<int32_t>(size);
}

// Of the unit behind the position, from 0.
int64_t UnitIndex(const orxScriptFile& file) {
    int64_t index = file.position / file.UnitSize();
    if (index >= greatestLong) throw orxError(Message::Overflow);
    return index;
}

int32_t Seek(orxContext& context, int16_t number) {
    return static_cast<int32_t>(UnitIndex(*orxOpenFile(*context.Instance(), number)) + 1);
}

void SetSeek(orxContext& context, int16_t number, int32_t position) {
    orxOpenFile file(*context.Instance(), number);
    if (position <= 0) throw orxError(Message::BadRecordNumber);
    file->position = (position - 1) * file->UnitSize();
}

// Sequential files count blocks of 128 bytes.
int32_t Loc(orxContext& context, int16_t number) {
    constexpr int blockSize = 128;
    orxOpenFile file(*context.Instance(), number);
    bool isSequential = file->mode == orxFileMode::Input || file->WritesText();
    return static_cast<int32_t>(UnitIndex(*file) / (isSequential ? blockSize : 1));
}

// ---- The rest

int16_t FileAttr(orxContext& context, int16_t number, int16_t wanted) {
    enum { modeWanted = 1, handleWanted = 2 };
    orxOpenFile file(*context.Instance(), number);
    if (wanted == handleWanted) return static_cast<int16_t>(file->file.handle());
    if (wanted != modeWanted) throw orxError(Message::IllegalFunctionCall);
    switch (file->mode) {
        case orxFileMode::Input: return 1;
        case orxFileMode::Output: return 2;
        case orxFileMode::Append: return 8;
        default: return 0;
    }
}

void Width(orxContext& context, int16_t width, int16_t number) {
    constexpr int greatestWidth = 256;
    orxOpenFile file(*context.Instance(), number);
    if (width < 0 || width > greatestWidth) throw orxError(Message::IllegalFunctionCall);
    file->width = width;
}

void LockOrUnlock(orxContext& context, int16_t flags, int32_t lastUnit, int32_t firstUnit, int16_t number) {
    constexpr int noFirst = 1, noLast = 2, locks = 4;
    orxOpenFile file(*context.Instance(), number);
    int64_t first = flags & noFirst ? 0 : (firstUnit - int64_t{1}) * file->UnitSize();
    int64_t last = !(flags & noLast)   ? lastUnit * file->UnitSize()
                   : (flags & noFirst) ? greatestLong
                                       : firstUnit * file->UnitSize();
    if (first < 0 || last < first) throw orxError(Message::BadRecordNumber);
    std::errc error =
        flags & locks ? file->file.lock(first, last - first) : file->file.unlock(first, last - first);
    if (error != std::errc{}) throw orxError(Message::PermissionDenied);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Open, Open>,       orxHandler<orxBuiltinId::Close, Close>,
    orxHandler<orxBuiltinId::Reset, Reset>,     orxHandler<orxBuiltinId::FreeFile, FreeFile>,
    orxHandler<orxBuiltinId::Eof, Eof>,         orxHandler<orxBuiltinId::Lof, Lof>,
    orxHandler<orxBuiltinId::Loc, Loc>,         orxHandler<orxBuiltinId::Seek, Seek>,
    orxHandler<orxBuiltinId::SetSeek, SetSeek>, orxHandler<orxBuiltinId::FileAttr, FileAttr>,
    orxHandler<orxBuiltinId::Width, Width>,     orxHandler<orxBuiltinId::FileLock, LockOrUnlock>,
};

}  // namespace
