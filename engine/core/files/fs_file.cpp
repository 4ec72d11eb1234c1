/*
 * Puts a block of 2048 bytes between the callers and the hooks that do the real reading and
 * writing. The first transfer through the block fixes the mode: reading fills it ahead, writing
 * collects in it until more bytes come than fit, or until Flush is called by Seek or Close. Large
 * transfers go past the block when it holds nothing. Any failure sets `failed`, and nothing here
 * clears it.
 */
#include "core/files/fs_file.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "core/errors/error.h"
#include "core/files/file_hooks.h"

static constexpr uint16_t hookFailed = 0xffff;

void orxFsFile::Open(FileHooks& owner, ORX_FILE openedHandle) {
    hooks = &owner;
    handle = openedHandle;
}

// Also called by destructors, so an exception of a hook becomes a failure.
int32_t orxFsFile::Close() {
    // Waiting bytes must go out while the handle is still open. If that fails, the handle is
    // closed all the same, and the result is -1.
    bool isWritten = resultOf([&] { return Flush() ? 0 : -1; }) == 0;
    int32_t closed = resultOf([&] { return hooks->Close(handle); });
    hooks->Forget(*this);
    return isWritten ? closed : -1;
}

uint16_t orxFsFile::Fail() {
    failed = true;
    return 0;
}

uint16_t orxFsFile::ReadDirectly(void* buffer, uint16_t count) {
    uint16_t got = hooks->Read(handle, buffer, count);
    // The failure value has to be tested before the limit is applied, or 0xffff would become
    // `count` and pass for a full read. The limit keeps a hook that reports too much from pushing
    // `done` past the caller's buffer.
    return got == hookFailed ? Fail() : std::min(got, count);
}

uint16_t orxFsFile::Read(void* buffer, uint16_t count) {
    if (mode == Mode::Writing) return Fail();
    auto* to = static_cast<uint8_t*>(buffer);
    uint16_t done = 0;
    while (done < count) {
        uint16_t wanted = count - done;
        if (next == used && wanted >= blockSize) {
            // Whole blocks go straight to the caller. Of 5000 wanted bytes 4096 are asked for
            // here, and the last 904 come through the block.
            uint16_t got = ReadDirectly(to + done, wanted / blockSize * blockSize);
            if (got == 0) break;
            done += got;
            continue;
        }
        if (next == used) {
            mode = Mode::Reading;
            next = 0;
            used = ReadDirectly(block.data(), blockSize);
            // `next` and `used` are both 0 now, so a later Read asks the hook again.
            if (used == 0) break;
        }
        uint16_t taken = std::min<uint16_t>(wanted, used - next);
        std::memcpy(to + done, block.data() + next, taken);
        next += taken;
        done += taken;
    }
    return done;
}

uint16_t orxFsFile::WriteDirectly(const void* bytes, uint16_t count) {
    uint16_t written = hooks->Write(handle, bytes, count);
    // A short write counts as a failure too, even though its bytes are reported as written.
    if (written != count) failed = true;
    return written == hookFailed ? uint16_t{0} : written;
}

uint16_t orxFsFile::Write(const void* bytes, uint16_t count) {
    if (mode == Mode::Reading) return Fail();
    // Whole blocks skip the buffer only as long as nothing went through it. Later they must queue
    // behind the bytes that wait, or the order in the file would change.
    if (mode == Mode::None && count % blockSize == 0)
        return count ? WriteDirectly(bytes, count) : uint16_t{0};
    mode = Mode::Writing;
    const auto* from = static_cast<const uint8_t*>(bytes);
    uint16_t done = 0;
    while (done < count) {
        // A full block stays until another byte comes, so a write that just fills it calls no
        // hook.
        if (used == blockSize && !Flush()) break;
        uint16_t taken = std::min<uint16_t>(count - done, blockSize - used);
        std::memcpy(block.data() + used, from + done, taken);
        used += taken;
        done += taken;
    }
    return done;
}

bool orxFsFile::Flush() {
    if (mode != Mode::Writing) return true;
    // `used` is cleared before the hook runs: after a failure the bytes are dropped and not
    // written a second time.
    uint16_t waiting = std::exchange(used, 0);
    return waiting == 0 || WriteDirectly(block.data(), waiting) == waiting;
}

int32_t orxFsFile::Seek(int32_t offset, int origin) {
    if (origin < 0 || origin > 2 || !Flush()) return -1;
    int64_t wanted = offset;
    // If 100 of 2048 bytes were taken, the hook stands 1948 too far, and a move by 10 becomes
    // -1938. After a flush the difference is 0. It is never negative, so only the lower limit
    // needs a check.
    if (origin == 1) wanted -= used - next;  // the hook has read ahead
    if (wanted < INT32_MIN) return -1;
    int32_t position = hooks->Seek(handle, static_cast<int32_t>(wanted), static_cast<uint16_t>(origin));
    // Only a successful move makes the bytes read ahead useless.
    if (position >= 0) used = next = 0;
    return position;
}
