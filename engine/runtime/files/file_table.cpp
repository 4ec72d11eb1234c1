/*
 * Finds, flushes and closes the open files in an instance's slots. A slot's own lock guards work
 * on its file, while fileTableLock guards the pointer in the slot. closeFile takes the slot's lock
 * first and the table's second, and other code must keep that order.
 */
#include "runtime/files/file_table.h"

#include <algorithm>
#include <memory>

#include "core/files/held_files.h"
#include "core/instance/instance_step.h"

bool isOpen(orxInstance& instance, const std::string& path) {
    LockGuard guard(instance.fileTableLock);
    return std::any_of(instance.fileSlots.begin(), instance.fileSlots.end(), [&](const FileSlot& slot) {
        const ScriptFile* file = slot.file;
        return file && file->file.IsSameAs(path);
    });
}

void flushHeldFiles(orxInstance& instance) {
    bool areFlushed = true;
    for (FileSlot& slot : instance.fileSlots) {
        if (!slot.file) continue;
        // A busy slot is skipped, not waited for; holdsFiles then stays set, so that a later call
        // can try again.
        if (!slot.lock.TryEnter()) {
            areFlushed = false;
            continue;
        }
        if (ScriptFile* file = slot.file) file->Flush();
        slot.lock.Leave();
    }
    if (!areFlushed) return;
    instance.holdsFiles = false;
    instance.heldTextSince = 0;
}

int16_t closeFile(orxInstance& instance, FileSlot& slot) {
    // The lock is already this thread's when work on the same file led here; going on would delete
    // the ScriptFile under that work.
    if (slot.lock.IsMine()) return Message::PermissionDenied;
    LockGuard guard(slot.lock);
    std::unique_ptr<ScriptFile> file;
    {
        // isOpen uses the files under this lock, so no pointer may leave its slot without it.
        LockGuard tableGuard(instance.fileTableLock);
        file.reset(slot.file.exchange(nullptr));
    }
    return file ? file->Close() : int16_t{0};
}

// Other threads can use the file while it waits for input.
void waitForInput(orxInstance& instance, int number, int64_t offset) {
    // Looks the number up anew in each round, since the file may have been closed during the wait.
    for (;;) {
        int handle = -1;
        {
            OpenFile file(instance, number);
            if (!file->file.IsStream() || file->HasInputAt(offset)) return;
            handle = file->file.Handle();
        }
        waitForStream(handle, platform::FileAccess::read);
    }
}

int16_t closeAllFiles(orxInstance& instance) {
    int16_t firstError = 0;
    for (FileSlot& slot : instance.fileSlots)
        if (int16_t error = closeFile(instance, slot); !firstError) firstError = error;
    return firstError;
}

static ORX_ERROR closeAtEnd(orxInstance& instance) {
    closeAllFiles(instance);
    return 0;
}
static const InstanceStep resetStep(InstanceMoment::Reset, closeAtEnd);
static const InstanceStep stopStep(InstanceMoment::StopFiles, closeAtEnd);
