#include "runtime/files/file_table.h"

#include <algorithm>
#include <memory>

#include "core/instance/instance_step.h"

bool orxIsOpen(orxInstance& instance, const std::string& path) {
    return std::any_of(instance.fileSlots.begin(), instance.fileSlots.end(), [&](orxFileSlot& slot) {
        orxLockGuard guard(slot.lock);
        return slot.file && slot.file->file.isSameAs(path);
    });
}

bool orxCloseFile(orxFileSlot& slot) {
    orxLockGuard guard(slot.lock);
    std::unique_ptr<orxScriptFile> file(std::exchange(slot.file, nullptr));
    return !file || file->file.close();
}

bool orxCloseAllFiles(orxInstance& instance) {
    bool allClosed = true;
    for (orxFileSlot& slot : instance.fileSlots) allClosed &= orxCloseFile(slot);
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
