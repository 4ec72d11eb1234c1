#include "runtime/files/file_table.h"

#include <algorithm>
#include <memory>

#include "core/instance/instance_step.h"

bool orxIsOpen(orxInstance& instance, const std::string& path) {
    orxLockGuard guard(instance.fileTableLock);
    return std::any_of(instance.fileSlots.begin(), instance.fileSlots.end(), [&](const orxFileSlot& slot) {
        const orxScriptFile* file = slot.file;
        return file && file->file.isSameAs(path);
    });
}

bool orxCloseFile(orxInstance& instance, orxFileSlot& slot) {
    orxLockGuard guard(slot.lock);
    std::unique_ptr<orxScriptFile> file;
    {
        orxLockGuard tableGuard(instance.fileTableLock);
        file.reset(slot.file.exchange(nullptr));
    }
    return !file || file->file.close();
}

// Others can have the file while it has nothing to read.
void orxWaitForInput(orxInstance& instance, int number, int64_t offset) {
    for (;;) {
        int handle = -1;
        {
            orxOpenFile file(instance, number);
            if (!file->file.isStream() || file->HasInputAt(offset)) return;
            handle = file->file.handle();
        }
        orxWaitForStream(handle, platform::FileAccess::read);
    }
}

bool orxCloseAllFiles(orxInstance& instance) {
    bool allClosed = true;
    for (orxFileSlot& slot : instance.fileSlots) allClosed &= orxCloseFile(instance, slot);
    return allClosed;
}

static ORX_ERROR closeAtEnd(orxInstance& instance) {
    orxCloseAllFiles(instance);
    return 0;
}
static const orxInstanceStep stopStep(orxInstanceMoment::StopFiles, closeAtEnd);

ORX_ERROR OrxReset(orxInstance* instance) {
    return closeAtEnd(*instance);
}
