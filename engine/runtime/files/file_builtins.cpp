#include <limits>
#include <memory>

#include "core/errors/error.h"
#include "core/files/held_files.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"
#include "runtime/files/file_names.h"
#include "runtime/files/file_table.h"

// Open, Close and the statements and functions about an open file.

namespace {

constexpr int64_t greatestLong = std::numeric_limits<int32_t>::max();

// ---- Opening and closing

// A file can be open under two numbers if both are for Input, or both for Random or Binary.
bool canShare(FileMode one, FileMode other) {
    auto worksInPlace = [](FileMode mode) { return mode == FileMode::Binary || mode == FileMode::Random; };
    if (one == FileMode::Input) return other == FileMode::Input;
    return worksInPlace(one) && worksInPlace(other);
}

void checkConflicts(orxInstance& instance, const std::string& path, FileMode mode) {
    for (const FileSlot& slot : instance.fileSlots) {
        const ScriptFile* file = slot.file;
        if (file && !canShare(file->mode, mode) && file->file.IsSameAs(path))
            throw orxError(Message::FileAlreadyOpen);
    }
}

[[noreturn]] void raiseOpenError(orxContext& context, std::errc error, std::string_view name) {
    switch (error) {
        case std::errc::no_such_file_or_directory: raiseNotFound(context, name);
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

// Returns no_such_device_or_address for a FIFO without a reader.
std::errc openNow(orxContext& context, const std::string& name, int16_t modeWord, int16_t number,
                  int16_t length) {
    orxInstance& instance = *context.Instance();
    LockGuard guard(instance.fileTableLock);
    FileSlot& slot = instance.fileSlots[static_cast<std::size_t>(number)];
    if (slot.file) throw orxError(Message::FileAlreadyOpen);
    std::string path = plainPath(name);

    int modeNumber = modeWord & 0xf;
    if (modeNumber < int(FileMode::Input) || modeNumber > int(FileMode::Random))
        throw orxError(Message::IllegalFunctionCall);
    auto mode = static_cast<FileMode>(modeNumber);
    checkConflicts(instance, path, mode);
    if (length < 0) throw orxError(Message::IllegalFunctionCall);
    auto file = std::make_unique<ScriptFile>();
    std::errc error = file->Open(path, {mode, modeWord >> 4 & 0xf, modeWord >> 8 & 0xf, length});
    if (error == std::errc::no_such_device_or_address && platform::isPipe(path)) return error;
    if (error != std::errc{}) raiseOpenError(context, error, name);
    slot.file = file.release();
    return {};
}

// The mode word: the mode in its low four bits, the access in the next and the lock clause above them.
void open(orxContext& context, const ORX_DESCR& nameText, int16_t modeWord, int16_t number, int16_t length) {
    std::string name(textOf(nameText));
    if (name.empty()) throw errorBecause(Message::BadFileNameOrNumber, "the name is empty");
    if (!isFileNumber(number)) throw errorBecause(Message::BadFileNameOrNumber, "numbers go from 1 to 255");
    // A FIFO can be opened for writing once it has a reader.
    while (openNow(context, name, modeWord, number, length) == std::errc::no_such_device_or_address)
        waitForStream(-1, platform::FileAccess::write);
}

void close(orxContext& context, int16_t number) {
    if (!isFileNumber(number)) return;
    orxInstance& instance = *context.Instance();
    if (int16_t error = closeFile(instance, instance.fileSlots[static_cast<std::size_t>(number)]))
        throw orxError(error);
}

void reset(orxContext& context) {
    if (int16_t error = closeAllFiles(*context.Instance())) throw orxError(error);
}

int16_t freeFile(orxContext& context) {
    for (int number = 1; isFileNumber(number); number++) {
        if (!context.Instance()->fileSlots[static_cast<std::size_t>(number)].file)
            return static_cast<int16_t>(number);
    }
    return 0;
}

// ---- Positions

int16_t eof(orxContext& context, int16_t number) {
    orxInstance& instance = *context.Instance();
    int64_t position = 0;
    {
        OpenFile file(instance, number);
        if (file->WritesText()) throw orxError(Message::BadFileMode);
        if (!file->file.IsStream()) return file->IsAtEnd() ? -1 : 0;
        position = file->position;
    }
    waitForInput(instance, number, position);
    return OpenFile(instance, number)->IsAtEnd() ? -1 : 0;
}

// -1 when no Long holds the length.
int32_t lof(orxContext& context, int16_t number) {
    int64_t size = OpenFile(*context.Instance(), number)->Size();
    return size > greatestLong ? -1 : static_cast<int32_t>(size);
}

// Of the unit behind the position, from 0.
int64_t unitIndex(const ScriptFile& file) {
    int64_t index = file.position / file.UnitSize();
    if (index >= greatestLong) throw orxError(Message::Overflow);
    return index;
}

int32_t seek(orxContext& context, int16_t number) {
    return static_cast<int32_t>(unitIndex(*OpenFile(*context.Instance(), number)) + 1);
}

void setSeek(orxContext& context, int16_t number, int32_t position) {
    OpenFile file(*context.Instance(), number);
    if (position <= 0) throw orxError(Message::BadRecordNumber);
    file->position = (position - 1) * file->UnitSize();
}

// Sequential files count blocks of 128 bytes.
int32_t loc(orxContext& context, int16_t number) {
    constexpr int blockSize = 128;
    OpenFile file(*context.Instance(), number);
    bool isSequential = file->mode == FileMode::Input || file->WritesText();
    return static_cast<int32_t>(unitIndex(*file) / (isSequential ? blockSize : 1));
}

// ---- The rest

int16_t fileAttr(orxContext& context, int16_t number, int16_t wanted) {
    enum { modeWanted = 1, handleWanted = 2 };
    OpenFile file(*context.Instance(), number);
    if (wanted == handleWanted) return static_cast<int16_t>(file->file.Handle());
    if (wanted != modeWanted) throw orxError(Message::IllegalFunctionCall);
    switch (file->mode) {
        case FileMode::Input: return 1;
        case FileMode::Output: return 2;
        case FileMode::Append: return 8;
        default: return 0;
    }
}

void width(orxContext& context, int16_t width, int16_t number) {
    constexpr int greatestWidth = 256;
    OpenFile file(*context.Instance(), number);
    if (width < 0 || width > greatestWidth) throw orxError(Message::IllegalFunctionCall);
    file->width = width;
}

void lockOrUnlock(orxContext& context, int16_t flags, int32_t lastUnit, int32_t firstUnit, int16_t number) {
    constexpr int noFirst = 1, noLast = 2, locks = 4;
    flushFiles(*context.Instance());
    OpenFile file(*context.Instance(), number);
    int64_t first = flags & noFirst ? 0 : (firstUnit - int64_t{1}) * file->UnitSize();
    int64_t last = !(flags & noLast)   ? lastUnit * file->UnitSize()
                   : (flags & noFirst) ? greatestLong
                                       : firstUnit * file->UnitSize();
    if (first < 0 || last < first) throw orxError(Message::BadRecordNumber);
    std::errc error =
        flags & locks ? file->file.Lock(first, last - first) : file->file.Unlock(first, last - first);
    if (error != std::errc{}) throw orxError(Message::PermissionDenied);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Open, open>,       builtinHandler<BuiltinId::Close, close>,
    builtinHandler<BuiltinId::Reset, reset>,     builtinHandler<BuiltinId::FreeFile, freeFile>,
    builtinHandler<BuiltinId::Eof, eof>,         builtinHandler<BuiltinId::Lof, lof>,
    builtinHandler<BuiltinId::Loc, loc>,         builtinHandler<BuiltinId::Seek, seek>,
    builtinHandler<BuiltinId::SetSeek, setSeek>, builtinHandler<BuiltinId::FileAttr, fileAttr>,
    builtinHandler<BuiltinId::Width, width>,     builtinHandler<BuiltinId::FileLock, lockOrUnlock>,
};

}  // namespace
