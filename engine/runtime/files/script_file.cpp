/*
 * Reads and writes one open file at a macro's position, and saves system calls by keeping bytes in
 * memory. Text to be written gathers in held, from heldStart on, and bytes read in advance lie in
 * ahead, from aheadStart on. Held text must reach the file before the file is read or measured,
 * and a write makes ahead invalid. Streams hold no output, but use ahead as a queue for input that
 * can't be read twice. Random files add a record buffer, which the Get and Put methods fill and
 * empty piece by piece.
 */
#include "runtime/files/script_file.h"

#include <algorithm>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/long_wait.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "interp/interpreter.h"
#include "platform/clock.h"

using platform::FileAccess;
using platform::FileCreation;

// A file with LF at the ends of its lines, and nowhere CR LF. One that can't be read counts as a macro's own.
static bool endsLinesPlainly(const platform::SharedFile& file) {
    // Only the first 16 blocks are examined, so a long file is judged by its beginning.
    constexpr int64_t examined = 64 * 1024;
    char block[4096];
    bool hasLineFeed = false, endsWithReturn = false;
    for (int64_t offset = 0; offset < examined; offset += sizeof block) {
        std::string_view text(block, file.Read(offset, block, sizeof block).count);
        // A CR LF can be split between two blocks, with CR as byte 4095 and LF as byte 4096.
        // endsWithReturn carries the CR over to the next round.
        if (text.find("\r\n") != text.npos || (endsWithReturn && text.starts_with('\n'))) return false;
        hasLineFeed |= text.find('\n') != text.npos;
        endsWithReturn = text.ends_with('\r');
        if (text.size() < sizeof block) break;
    }
    return hasLineFeed;
}

// Tries the access that was asked for, or else reading and writing, writing, and reading.
std::errc ScriptFile::Open(const std::string& path, Opening opening) {
    enum { anyAccess, readAccess, writeAccess, bothAccess };
    enum { lockRead = 2, lockWrite = 3, lockBoth = 4 };
    constexpr int usualRecordLength = 512;
    mode = opening.mode;
    if (mode != FileMode::Binary)
        recordLength = static_cast<uint16_t>(opening.recordLength ? opening.recordLength : usualRecordLength);
    // Each flag tells whether others may still do it: lock 3 gives {true, false}, and a lock of
    // none of the three values gives {true, true}.
    platform::SharedFile::Sharing sharing{opening.lock != lockRead && opening.lock != lockBoth,
                                          opening.lock != lockWrite && opening.lock != lockBoth};
    std::errc error{};
    for (int tried : {bothAccess, writeAccess, readAccess}) {
        // A macro that asked for an access gets one try with just that. Otherwise any failure
        // leads to the next access, and the error returned is that of the last try.
        if (opening.access != anyAccess && opening.access != tried) continue;
        access = FileAccess::readWrite;
        if (tried == readAccess) access = FileAccess::read;
        if (tried == writeAccess) access = FileAccess::write;
        FileCreation creation = FileCreation::whenMissing;
        if (mode == FileMode::Output) creation = FileCreation::alwaysEmpty;
        // Comes last, so that opening for reading never creates or empties a file, not even in
        // Output mode.
        if (tried == readAccess) creation = FileCreation::never;
        error = file.Open(path, access, sharing, creation);
        if (error == std::errc{}) break;
    }
    if (error != std::errc{}) return error;
    if (mode == FileMode::Random) record.resize(recordLength);
    if (mode == FileMode::Append) {
        // With lastEnd at the position, the first write already goes through Append in WriteNow.
        position = lastEnd = file.SizeWhenOpened();
        hasPlainLines = !file.IsStream() && endsLinesPlainly(file);
    }
    char first = 0;
    // Some files report size 0 and still deliver bytes, as those under /proc do. Their size can't
    // tell where they end, so IsAtEnd has to read instead.
    isMadeUp = mode == FileMode::Input && !file.IsStream() && file.SizeWhenOpened() == 0 &&
               file.Read(0, &first, 1).count == 1;
    return error;
}

// ---- Pipes and terminals

void waitForStream(int handle, platform::FileAccess access) {
    // One call waits for one such span at most and returns even if the stream still isn't ready,
    // so callers must test again in a loop.
    constexpr int milliseconds = 50;  // between checks for a halt
    CallLocksPause pause;
    auto wait = [&] {
        platform::waitForStream(handle, access, milliseconds);
        letWindowsWork();
    };
    if (Interpreter* run = ThreadBlock::Current().run)
        run->CallHost(wait);
    else
        wait();
    orxThread* thread = orxInstance::CurrentThread();
    if (thread && thread->HasError()) thread->RaiseStoredError();
}

bool ScriptFile::HasInputAt(int64_t offset) {
    constexpr std::size_t blockSize = 4096;
    // Bytes before the position are dropped. With aheadStart 4, position 10 and 20 bytes in ahead,
    // 6 are erased and aheadStart becomes 10. A position before aheadStart gives a negative count
    // and erases nothing.
    int64_t passed = std::min(position - aheadStart, static_cast<int64_t>(ahead.size()));
    if (passed > 0) ahead.erase(0, static_cast<std::size_t>(passed));
    aheadStart += std::max<int64_t>(passed, 0);
    while (!streamEnded && offset >= aheadStart + static_cast<int64_t>(ahead.size())) {
        char block[blockSize];
        platform::SharedFile::Transfer got = file.ReadNext(block, blockSize);
        if (got.error == std::errc::operation_would_block) return false;
        if (got.error != std::errc{}) throw orxError(Message::DiskNotReady);
        // An empty read without an error is the end of the stream. The result is then true
        // although no byte is there, so ReadAt checks again whether the offset lies in ahead.
        streamEnded = got.count == 0;
        ahead.append(block, got.count);
    }
    return true;
}

void ScriptFile::WriteNext(const char* bytes, std::size_t count) {
    while (count > 0) {
        platform::SharedFile::Transfer written = file.WriteNext(bytes, count);
        bool waits = written.error == std::errc::operation_would_block;
        if (written.error == std::errc::no_space_on_device) throw orxError(Message::DiskFull);
        if (written.error != std::errc{} && !waits) throw orxError(Message::DiskNotReady);
        // A stream may take only part of the bytes; the rest goes out in the next round.
        bytes += written.count;
        count -= written.count;
        if (waits) waitForStream(file.Handle(), FileAccess::write);
    }
}

// ---- What waits in memory

static constexpr std::size_t blockSize = 4096;
static constexpr std::size_t mostHeld = 4 * blockSize;

// The run that writes buffered text later. Null: other threads could read the file, so nothing is buffered.
Interpreter* ScriptFile::Holder() const {
    bool isAlone = !file.IsStream() && !isMadeUp && !file.WasOpenedTwice() && !Interpreter::HasOtherThreads();
    return isAlone ? ThreadBlock::Current().run : nullptr;
}

bool ScriptFile::HasAhead(int64_t offset) const {
    // Bytes read in advance count only within the tick in which they were read, so that changes
    // made by other programs are soon seen.
    return offset >= aheadStart && offset < aheadStart + static_cast<int64_t>(ahead.size()) &&
           aheadTick == platform::currentTick();
}

void ScriptFile::WriteNow(int64_t offset, const char* bytes, std::size_t count) {
    // Text at the last known end is appended, and other text overwrites at its offset. With
    // lastEnd 100, 20 bytes at 100 are appended and lastEnd becomes 120; a write at 40 leaves it
    // alone.
    const bool appends = offset == lastEnd;
    platform::SharedFile::Transfer written =
        appends ? file.Append(bytes, count) : file.Write(offset, bytes, count);
    // Done before the errors are raised, since part of the text may have been appended.
    if (appends) lastEnd += static_cast<int64_t>(written.count);
    if (written.error == std::errc::permission_denied) throw orxError(Message::PermissionDenied);
    if (written.count < count) throw orxError(Message::DiskFull);
}

// Buffers text only for a file that is written repeatedly.
bool ScriptFile::BeginToHold(std::size_t count) {
    Interpreter* run = Holder();
    int64_t now = platform::currentTick();
    // The time is noted even when nothing will be held. The first write of a tick goes straight to
    // the file, and a second in the same tick can begin to hold.
    bool wasJustWritten = std::exchange(writtenAt, now) == now;
    // Room for all that may be held is checked in advance, because a full disk would otherwise
    // show only after the macro's write had seemed to succeed.
    if (!run || !wasJustWritten || count > blockSize || !file.HasRoomUntil(position + int64_t{mostHeld}))
        return false;
    heldStart = position;
    run->instance.holdsFiles = true;
    // Set only when it is 0, so it keeps the time of the oldest text held in the instance's files.
    if (!run->instance.heldTextSince) run->instance.heldTextSince = now;
    run->attention = true;
    return true;
}

void ScriptFile::WriteHeld() {
    // An error kept by Flush is raised here once, by the next operation that needs the held text
    // written.
    if (int16_t error = std::exchange(heldError, 0)) throw orxError(error);
    if (held.empty()) return;
    // held is emptied before the write, so that an error from WriteNow doesn't cause the same text
    // to be written again later.
    std::string text = std::exchange(held, {});
    WriteNow(heldStart, text.data(), text.size());
    text.clear();
    held = std::move(text);  // reuses its memory
}

void ScriptFile::Flush() noexcept {
    // The input of a stream must stay in ahead, because it can't be read a second time.
    if (file.IsStream()) return;
    ahead.clear();
    try {
        WriteHeld();
    } catch (const orxError& error) {
        // Kept for the next WriteHeld or for Close, as nothing may be raised here. Another Flush
        // in between raises it inside the try and stores it again, so it isn't lost.
        heldError = error.code;
    }
}

int16_t ScriptFile::Close() {
    // Must come before the file is closed, while held text can still be written. An error from it
    // is returned as the result of closing.
    Flush();
    if (!file.Close()) return Message::BadFileNameOrNumber;
    return std::exchange(heldError, 0);
}

int64_t ScriptFile::Size() {
    // Held text may lie beyond the end of the file on disk and has to count in its size.
    WriteHeld();
    return file.Size();
}

// ---- Bytes

void ScriptFile::Write(const void* bytes, std::size_t count) {
    auto* text = static_cast<const char*>(bytes);
    if (file.IsStream()) {
        WriteNext(text, count);
        position += static_cast<int64_t>(count);
        return;
    }
    // Otherwise a read in the same tick could return bytes from before this write.
    ahead.clear();
    // Held text is one unbroken piece: with heldStart 1000 and 24 bytes held, only a write at 1024
    // continues it.
    bool goesOn = heldStart + static_cast<int64_t>(held.size()) == position;
    // Holder is asked at each write, so held text goes out as soon as buffering is no longer
    // allowed. With 16000 bytes held, 500 more would pass the limit of 16384, so the 16000 are
    // written first and the new text may begin another piece.
    if (!Holder() || heldError || !goesOn || held.size() + count > mostHeld) WriteHeld();
    if (held.empty() && !BeginToHold(count))
        WriteNow(position, text, count);
    else
        held.append(text, count);
    position += static_cast<int64_t>(count);
}

std::size_t ScriptFile::Read(void* buffer, std::size_t count) {
    std::size_t done = 0;
    // ReadAt may deliver less than was asked, for example where ahead ends. With 6 bytes left
    // there and 10 wanted, a second round fetches 4. A round without bytes means the end.
    for (std::size_t got = 1; done < count && got > 0; done += got)
        got = ReadAt(position + static_cast<int64_t>(done), static_cast<char*>(buffer) + done, count - done);
    position += static_cast<int64_t>(done);
    return done;
}

std::size_t ScriptFile::ReadAt(int64_t offset, void* buffer, std::size_t count) {
    if (file.IsStream()) {
        while (!HasInputAt(offset)) waitForStream(file.Handle(), FileAccess::read);
        int64_t start = offset - aheadStart;
        bool isThere = start >= 0 && start < static_cast<int64_t>(ahead.size());
        return isThere ? ahead.copy(static_cast<char*>(buffer), count, static_cast<std::size_t>(start)) : 0;
    }
    auto* to = static_cast<char*>(buffer);
    if (HasAhead(offset)) return ahead.copy(to, count, static_cast<std::size_t>(offset - aheadStart));
    WriteHeld();
    Interpreter* run = count < blockSize ? Holder() : nullptr;
    if (run) {
        ahead.resize(blockSize);
        platform::SharedFile::Transfer block = file.Read(offset, ahead.data(), blockSize);
        // After an error or at the end of the file ahead stays empty, and the direct read below
        // then raises the error or returns 0.
        ahead.resize(block.error == std::errc{} ? block.count : 0);
        aheadStart = offset;
        aheadTick = platform::currentTick();
        // Lets flushHeldFiles visit this file and drop ahead.
        run->instance.holdsFiles = true;
        if (!ahead.empty()) return ahead.copy(to, count);
    }
    platform::SharedFile::Transfer read = file.Read(offset, buffer, count);
    if (read.error == std::errc::permission_denied) throw orxError(Message::PermissionDenied);
    if (read.error != std::errc{}) throw orxError(Message::DiskNotReady);
    return read.count;
}

bool ScriptFile::IsAtEnd() {
    bool hasSize = !file.IsStream() && !isMadeUp, readsText = mode == FileMode::Input;
    // A byte in ahead answers the question without asking for the file's size. It means that the
    // end isn't reached, unless the file is read as text and only end marks follow.
    if (hasSize && HasAhead(position)) {
        bool isMark = ahead[static_cast<std::size_t>(position - aheadStart)] == endOfText;
        return readsText && isMark && HasOnlyEndMarksAt(position);
    }
    if (hasSize && position >= Size()) return true;
    if (readsText) return HasOnlyEndMarksAt(position);
    char next = 0;
    // Reads a byte without moving the position, so the next Read gets it again. On a stream this
    // waits until there is input or the stream ends.
    return !hasSize && ReadAt(position, &next, 1) == 0;
}

bool ScriptFile::HasOnlyEndMarksAt(int64_t offset) {
    // Starts as a mark so that the loop is entered. Two marks and then the end give true; a mark
    // followed by "A" gives false.
    char next = endOfText;
    for (; next == endOfText; offset++)
        if (ReadAt(offset, &next, 1) == 0) return true;
    return false;
}

// ---- Records

void ScriptFile::DropRecord(int16_t error, const char* text) {
    // Cleared before the error is raised, so that the next Get or Put begins a new record and
    // doesn't go on in the failed one.
    hasRecord = false;
    throw orxError(error, text);
}

// Callers pass the one access that rules out their work: GetBytes passes write and PutBytes read.
// Files open for both pass either way.
void ScriptFile::CheckAccess(FileAccess forbidden) {
    bool worksInPlace = mode == FileMode::Binary || mode == FileMode::Random;
    if (!worksInPlace || access == forbidden) DropRecord(54);
}

// The next bytes of the record.
uint8_t* ScriptFile::RecordPart(std::size_t count) {
    // recordPosition never exceeds recordLength, so the difference can't be negative. With length
    // 128 and position 120, 8 bytes fit and 9 raise the error.
    if (count > recordLength - recordPosition) DropRecord(59);
    uint8_t* part = record.data() + recordPosition;
    recordPosition += count;
    return part;
}

void ScriptFile::GetBytes(void* to, std::size_t count) {
    CheckAccess(FileAccess::write);
    auto* bytes = static_cast<uint8_t*>(to);
    auto readWithZeros = [this](uint8_t* buffer, std::size_t size) {
        std::size_t done = Read(buffer, size);
        // What lies past the end of the file reads as zeros: with 10 bytes wanted and 4 left, the
        // last 6 are 0.
        std::fill_n(buffer + done, size - done, uint8_t{0});
    };
    if (mode == FileMode::Binary) return readWithZeros(bytes, count);
    // The first value of a statement reads the whole record, and those after it are copied from
    // memory.
    if (!hasRecord) {
        readWithZeros(record.data(), recordLength);
        hasRecord = true;
        recordPosition = 0;
    }
    std::copy_n(RecordPart(count), count, bytes);
}

void ScriptFile::PutBytes(const void* from, std::size_t count) {
    CheckAccess(FileAccess::read);
    if (mode == FileMode::Binary) return Write(from, count);
    // Must come before RecordPart, which continues from recordPosition. In a Random file values
    // only gather here, so a statement that fails midway writes nothing.
    if (!hasRecord) recordPosition = 0;
    hasRecord = true;
    std::copy_n(static_cast<const uint8_t*>(from), count, RecordPart(count));
}

void ScriptFile::EndPut() {
    hasRecord = false;  // also after an error, so that the next Put begins a record
    // The full length is written even when the values took fewer bytes, so that all records have
    // the same size.
    if (mode == FileMode::Random) Write(record.data(), recordLength);
}
