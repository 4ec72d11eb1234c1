#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/shared_file.h"

enum class FileMode : uint8_t { Input = 1, Output, Append, Binary, Random };

class Interpreter;

// Old programs write it behind the text of a file, until a block is full.
inline constexpr char endOfText = 26;

// Waits briefly for a pipe or terminal, without the locks of the running call. A halt of the thread is
// raised.
void waitForStream(int handle, platform::FileAccess access);

// A file that a macro has opened. Errors are raised.
class ScriptFile {
public:
    struct Opening {
        FileMode mode = FileMode::Input;
        int access = 0;  // 1 read, 2 write, 3 both, 0 as much as the file allows
        int lock = 0;    // 2 to 4: others may not read, write, or do either
        int recordLength = 0;
    };

    // Returns std::errc{} for success.
    std::errc Open(const std::string& path, Opening opening);

    ~ScriptFile() { Close(); }
    // Returns the error for the macro, or 0.
    int16_t Close();

    // At the position, which moves on. Read returns fewer bytes at the end of the file.
    void Write(const void* bytes, std::size_t count);
    std::size_t Read(void* buffer, std::size_t count);
    std::size_t ReadAt(int64_t offset, void* buffer, std::size_t count);
    bool IsAtEnd();
    bool HasOnlyEndMarksAt(int64_t offset);  // or nothing
    int64_t Size();

    // Writes buffered text and drops what was read ahead, before others use the file. An error is raised by
    // the next operation.
    void Flush() noexcept;

    // Whether a pipe or terminal has input at the offset, or has ended. Input is kept until the position
    // passes it.
    bool HasInputAt(int64_t offset);

    // For Put # and Get #. Values of a Random file are collected in a record, which EndPut writes. Reading
    // past the end of the file gives zeros. An error drops the record.
    void GetBytes(void* to, std::size_t count);
    void PutBytes(const void* from, std::size_t count);
    void EndGet() { hasRecord = false; }
    void EndPut();
    [[noreturn]] void DropRecord(int16_t error, const char* text = "");

    bool WritesText() const { return mode == FileMode::Output || mode == FileMode::Append; }
    // The bytes that a position counts: a record of a Random file, 1 of others.
    int64_t UnitSize() const { return mode == FileMode::Random ? recordLength : 1; }

    platform::SharedFile file;
    int64_t position = 0;
    FileMode mode = FileMode::Input;
    platform::FileAccess access = platform::FileAccess::read;
    int column = 0;              // characters since the last line end
    int width = 0;               // of lines; 0 is unlimited
    bool hasPlainLines = false;  // the file goes on with LF alone at the ends of lines, as it began
    uint16_t recordLength = 0;   // 0 of a Binary file

private:
    void CheckAccess(platform::FileAccess forbidden);
    uint8_t* RecordPart(std::size_t count);

    void WriteNext(const char* bytes, std::size_t count);
    void WriteNow(int64_t offset, const char* bytes, std::size_t count);
    bool BeginToHold(std::size_t count);
    void WriteHeld();
    Interpreter* Holder() const;
    bool HasAhead(int64_t offset) const;

    bool isMadeUp = false;   // has no size, as those of /proc
    std::string ahead;       // has been read, of a stream or for a while
    int64_t aheadStart = 0;  // its offset
    int64_t aheadTick = 0;   // when that was; a stream's lasts
    std::string held;        // is still to be written
    int64_t heldStart = 0;   // its offset
    int16_t heldError = 0;   // of writing it
    int64_t lastEnd = -1;    // where Append goes on, unless Seek leads elsewhere
    int64_t writtenAt = 0;   // the moment of the last write
    bool streamEnded = false;
    std::vector<uint8_t> record;  // keeps its bytes when the next one begins
    std::size_t recordPosition = 0;
    bool hasRecord = false;
};
