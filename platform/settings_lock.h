#pragma once

namespace platform {

// Whoever changes a file of the configuration folder reads it first, and nobody else may write it in between.
// Other users can't open what is locked, and so they can't lock it either. The folder has to be there.
class SettingsLock {
public:
    SettingsLock();  // waits for its turn
    ~SettingsLock();
    SettingsLock(const SettingsLock&) = delete;
    SettingsLock& operator=(const SettingsLock&) = delete;

private:
    int lock;
};

}  // namespace platform
