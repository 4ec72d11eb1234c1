#include "core/files/file_hooks.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "core/instance/instance.h"
#include "core/instance/instance_step.h"

namespace {

constexpr ORX_FILE_SYSTEM defaultHooks = {OrxSearchPath, OrxOpenFile, OrxCreatFile, OrxCloseFile,
                                          OrxLseekFile,  OrxReadFile, OrxWriteFile, OrxFileDateTime};
constexpr ORX_FILE_SYSTEM_EX defaultHooksEx = {OrxSearchPathEx, OrxOpenFileEx,    OrxCreatFileEx,
                                               OrxCloseFileEx,  OrxLseekFileEx,   OrxReadFileEx,
                                               OrxWriteFileEx,  OrxFileDateTimeEx};

// Hosts built before the hook for date and time existed have a shorter table. The other hooks are needed.
template <typename Table>
bool copyTable(Table& to, const Table* from, uint16_t size) {
    if (!from || (size != sizeof(Table) && size != offsetof(Table, dateTime))) return false;
    Table table{};
    std::memcpy(&table, from, size);
    bool isWhole = table.searchPath && table.open && table.create && table.close && table.seek &&
                   table.read && table.write;
    if (isWhole) to = table;
    return isWhole;
}

InstanceStep start(InstanceMoment::StartFiles, [](orxInstance& instance) {
    instance.fileHooks = new FileHooks(instance);
    return ORX_ERROR{0};
});

InstanceStep stop(InstanceMoment::StopFileHooks, [](orxInstance& instance) {
    delete instance.fileHooks;
    instance.fileHooks = nullptr;
    return ORX_ERROR{0};
});

}  // namespace

FileHooks::FileHooks(orxInstance& owner)
    : instance(owner), plain(defaultHooks), withInstance(defaultHooksEx) {}

ORX_ERROR FileHooks::Install(const ORX_FILE_SYSTEM* hooks, uint16_t size) {
    if (!copyTable(plain, hooks, size)) return Message::BadHookTableSize;
    form = Form::Plain;
    return 0;
}

ORX_ERROR FileHooks::Install(const ORX_FILE_SYSTEM_EX* hooks, uint16_t size) {
    if (!copyTable(withInstance, hooks, size)) return Message::BadHookTableSize;
    form = Form::WithInstance;
    return 0;
}

ORX_ERROR FileHooks::Give(ORX_FILE_SYSTEM* hooks, uint16_t size) const {
    if (size != sizeof(*hooks) || form == Form::WithInstance) return Message::BadHookTableSize;
    *hooks = plain;
    return 0;
}

ORX_ERROR FileHooks::Give(ORX_FILE_SYSTEM_EX* hooks, uint16_t size) const {
    if (size != sizeof(*hooks) || form == Form::Plain) return Message::BadHookTableSize;
    *hooks = withInstance;
    return 0;
}

bool FileHooks::AreDefault() const {
    return form != Form::WithInstance && std::memcmp(&plain, &defaultHooks, sizeof(plain)) == 0;
}

template <auto plainHook, auto hookWithInstance, typename... Arguments>
auto FileHooks::Call(Arguments... arguments) const {
    return form == Form::WithInstance ? (withInstance.*hookWithInstance)(&instance, arguments...)
                                      : (plain.*plainHook)(arguments...);
}

ORX_ERROR FileHooks::SearchPath(int16_t flags, const char* directories, const char* name,
                                uint16_t extensionCount, const char* const* extensions, char* result,
                                uint16_t resultSize) const {
    return Call<&ORX_FILE_SYSTEM::searchPath, &ORX_FILE_SYSTEM_EX::searchPath>(
        flags, directories, name, extensionCount, extensions, result, resultSize);
}

ORX_FILE FileHooks::Open(const char* name, uint16_t mode) const {
    return Call<&ORX_FILE_SYSTEM::open, &ORX_FILE_SYSTEM_EX::open>(name, mode);
}

ORX_FILE FileHooks::Create(const char* name, uint16_t attribute, void* argument) const {
    return Call<&ORX_FILE_SYSTEM::create, &ORX_FILE_SYSTEM_EX::create>(name, attribute, argument);
}

int32_t FileHooks::Close(ORX_FILE file) const {
    return Call<&ORX_FILE_SYSTEM::close, &ORX_FILE_SYSTEM_EX::close>(file);
}

int32_t FileHooks::Seek(ORX_FILE file, int32_t offset, uint16_t origin) const {
    return Call<&ORX_FILE_SYSTEM::seek, &ORX_FILE_SYSTEM_EX::seek>(file, offset, origin);
}

uint16_t FileHooks::Read(ORX_FILE file, void* buffer, uint16_t count) const {
    return Call<&ORX_FILE_SYSTEM::read, &ORX_FILE_SYSTEM_EX::read>(file, buffer, count);
}

uint16_t FileHooks::Write(ORX_FILE file, const void* bytes, uint16_t count) const {
    return Call<&ORX_FILE_SYSTEM::write, &ORX_FILE_SYSTEM_EX::write>(file, bytes, count);
}

uint32_t FileHooks::DateTime(const char* name) const {
    bool hasHook = form == Form::WithInstance ? withInstance.dateTime != nullptr : plain.dateTime != nullptr;
    return hasHook ? Call<&ORX_FILE_SYSTEM::dateTime, &ORX_FILE_SYSTEM_EX::dateTime>(name) : 0;
}

orxFsFile* FileHooks::Keep(ORX_FILE handle) {
    if (handle == ORX_NO_FILE) return nullptr;
    LockGuard guard(filesLock);
    auto free = std::ranges::find_if(files, [](const orxFsFile& file) { return !file.IsOpen(); });
    orxFsFile& file = free == files.end() ? files.emplace_back() : *free;
    file.Open(*this, handle);
    return &file;
}

void FileHooks::Forget(orxFsFile& file) {
    LockGuard guard(filesLock);
    file = {};
}

orxFsFile* FileHooks::OpenFile(const char* name, uint16_t mode) {
    return Keep(Open(name, mode));
}

orxFsFile* FileHooks::CreateFile(const char* name, uint16_t attribute, void* argument) {
    return Keep(Create(name, attribute, argument));
}
