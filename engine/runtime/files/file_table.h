#pragma once

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "runtime/files/script_file.h"

// The open files of macros, by their numbers from 1 to 255.

constexpr bool isFileNumber(int number) {
    return number >= 1 && number < orxInstance::fileSlotCount;
}

// The file that is open under a number, locked for this thread. Raises BadFileNameOrNumber when there is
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

// Whether the file is open under any number, also by another name.
bool isOpen(orxInstance& instance, const std::string& path);

// Returns when a pipe or terminal has input at an offset, or has ended. Regular files are ready at once. A
// halt of the thread is raised.
void waitForInput(orxInstance& instance, int number, int64_t offset);

// Returns the error of closing, or 0. The number is free afterwards, unless another macro is waiting for
// input or output of the file.
int16_t closeFile(orxInstance& instance, FileSlot& slot);
int16_t closeAllFiles(orxInstance& instance);  // the first error
