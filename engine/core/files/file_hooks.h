#pragma once

#include <deque>

#include "core/files/fs_file.h"
#include "core/orx.h"
#include "core/threads/lock.h"

// Every file that an instance reads or writes for itself, a source or a module, goes through these hooks. The
// host may replace them. What macros open under a number doesn't come here.
class FileHooks {
public:
    explicit FileHooks(orxInstance& owner);

    // The size tells whether the hosts's table has the hook for date and time yet.
    ORX_ERROR Install(const ORX_FILE_SYSTEM* hooks, uint16_t size);
    ORX_ERROR Install(const ORX_FILE_SYSTEM_EX* hooks, uint16_t size);
    ORX_ERROR Give(ORX_FILE_SYSTEM* hooks, uint16_t size) const;
    ORX_ERROR Give(ORX_FILE_SYSTEM_EX* hooks, uint16_t size) const;
    bool AreDefault() const;

    ORX_ERROR SearchPath(int16_t flags, const char* directories, const char* name, uint16_t extensionCount,
                         const char* const* extensions, char* result, uint16_t resultSize) const;
    ORX_FILE Open(const char* name, uint16_t mode) const;
    ORX_FILE Create(const char* name, uint16_t attribute, void* argument) const;
    int32_t Close(ORX_FILE file) const;
    int32_t Seek(ORX_FILE file, int32_t offset, uint16_t origin) const;
    uint16_t Read(ORX_FILE file, void* buffer, uint16_t count) const;
    uint16_t Write(ORX_FILE file, const void* bytes, uint16_t count) const;
    uint32_t DateTime(const char* name) const;

    // Null when the file can't be had.
    orxFsFile* OpenFile(const char* name, uint16_t mode);
    orxFsFile* CreateFile(const char* name, uint16_t attribute, void* argument);
    void Forget(orxFsFile& file);  // it is closed

private:
    template <auto plainHook, auto hookWithInstance, typename... Arguments>
    auto Call(Arguments... arguments) const;
    orxFsFile* Keep(ORX_FILE handle);

    enum class Form { Default, Plain, WithInstance };

    orxInstance& instance;
    Form form = Form::Default;
    ORX_FILE_SYSTEM plain;
    ORX_FILE_SYSTEM_EX withInstance;

    // Closed ones are used again, so that a host may close one twice.
    std::deque<orxFsFile> files;
    ReentrantLock filesLock;
};
