#pragma once

#include <array>
#include <cstdint>

#include "core/orx.h"

class FileHooks;

// A file that is read or written through a buffer. Once it has been read so it can't be written, and the
// other way round.
class orxFsFile {
public:
    void Open(FileHooks& owner, ORX_FILE openedHandle);
    bool IsOpen() const { return hooks; }
    int32_t Close();  // -1 when something could not be written

    int32_t Seek(int32_t offset, int origin);  // 0 start, 1 here, 2 end; gives the new position or -1
    uint16_t Read(void* buffer, uint16_t count);
    uint16_t Write(const void* bytes, uint16_t count);
    bool Failed() const { return failed; }  // at any time; a read that merely came to the end didn't

private:
    static constexpr uint16_t blockSize = 2048;
    enum class Mode { None, Reading, Writing };

    uint16_t Fail();
    uint16_t ReadDirectly(void* buffer, uint16_t count);
    uint16_t WriteDirectly(const void* bytes, uint16_t count);
    bool Flush();

    FileHooks* hooks = nullptr;  // null: closed
    ORX_FILE handle = ORX_NO_FILE;
    Mode mode = Mode::None;
    bool failed = false;

    std::array<uint8_t, blockSize> block;
    uint16_t used = 0;  // bytes of it that were read, or wait to be written
    uint16_t next = 0;  // of the bytes that were read
};
