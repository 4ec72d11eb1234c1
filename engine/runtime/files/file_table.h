#pragma once

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "runtime/files/script_file.h"

// The files that macros have open, by their numbers from 1 to 255.

constexpr bool isFileNumber(int number) {
    return number >= 1 && number < orxInstance::fileSlotCount;
}

// The file that is open under a number, held against other threads. Raises BadFileNameOrNumber when there is
// none.
class OpenFile {
public:
    OpenFile(orxInstance& instance, int number) : slot(SlotOf(instance, number)), guard(slot.lock) {
        if (!slot.file) throw orxError(Message::BadFileNameOrNumber);
    }

    ScriptFile* operator->() const { return slot.file.load(std::memory_order_relaxed); }
    ScriptFile& operator*() const { return *slot.file; }

private:
    static FileSlot& SlotOf(orxInstance& instance, int number) {
        if (!isFileNumber(number)) throw orxError(Message::BadFileNameOrNumber);
        return instance.fileSlots[static_cast<std::size_t>(number)];
    }

    FileSlot& slot;
    LockGuard guard;
};

// Whether the file is open under any number, by whatever name.
bool isOpen(orxInstance& instance, const std::string& path);

// Returns when a pipe or terminal has something to read at an offset, or is known to have come to its end.
// Other files are ready at once. Halting the thread raises.
void waitForInput(orxInstance& instance, int number, int64_t offset);

// Gives the error of a file that could not be closed well, 0 for none. The number is free in any case, except
// where a macro still writes or reads the file, and lets this one run while it waits.
int16_t closeFile(orxInstance& instance, FileSlot& slot);
int16_t closeAllFiles(orxInstance& instance);  // the first error
